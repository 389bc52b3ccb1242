#pragma once
#include <gtest/gtest.h>

#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Inspector.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/ui/camera/CameraManager.h"
#include "framework/ui/input/InputModule.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/widgets/ScreenModule.h"
#include "framework/ui/widgets/WidgetClasses.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {

/// The framework with its widgets, on a screen of 1920 by 1080 and without a window.
class WidgetFixture : public testing::Test {
protected:
    explicit WidgetFixture(const std::function<void(Engine::World&)>& prepare = [](Engine::World&) {})
        : application([&prepare](Engine::World& world) {
              // Reading fonts takes a while; one set serves all tests.
              static const auto fonts = std::make_shared<Engine::Fonts>();
              Engine::InstallUserInterface(world, fonts);
              AddWidgetClasses(world.Classes());
              prepare(world);
          }) {
        // Groups of buttons are all that is needed of it; there is no graph that it could load.
        Core::Modules()->AddModule(std::make_unique<UINavigation>(), true);
        world.RunFrames(2);
    }

    Engine::SceneObject& Open(std::string_view json) {
        Engine::SceneObject* const object = world.Instantiate(world.Assets().ParseTemplate("test", json));
        if (!object) throw std::runtime_error("broken template: " + application.Log.Messages.back().Text);
        world.RunFrames(2);
        return *object;
    }
    /// The first object of that name, wherever it is.
    Engine::SceneObject& Named(std::string_view name) {
        const auto find = [name](const auto& objects, const auto& self) -> Engine::SceneObject* {
            for (Engine::SceneObject* object : objects) {
                if (object->Name() == name) return object;
                if (Engine::SceneObject* const found = self(object->Children(), self)) return found;
            }
            return nullptr;
        };
        Engine::SceneObject* const found = find(world.Roots(), find);
        if (!found) throw std::runtime_error("there is no " + std::string(name));
        return *found;
    }
    template <class T>
    T& Get(std::string_view name) {
        return *Named(name).template Get<T>();
    }
    glm::vec2 PixelOf(std::string_view name) { return glm::vec2(Named(name).Position()); }
    void Touch(int32_t finger, Engine::TouchPhase phase, glm::vec2 pixel) {
        world.Input.FeedTouch(finger, phase, pixel);
        world.RunFrame();
    }
    void Tap(std::string_view name) {
        Touch(0, Engine::TouchPhase::Began, PixelOf(name));
        Touch(0, Engine::TouchPhase::Ended, PixelOf(name));
    }
    /// Runs a frame with that in the middle of it.
    void InFrame(std::function<void()> action) {
        ContextObjectUtils::AddRoutine("", 0, std::move(action), UpdateMode::Update);
        world.RunFrame();
    }
    /// Frames of a tenth of a second.
    void Wait(int tenths) { world.RunFrames(tenths, 0.1f); }

    TestApplication<InputModule, ScreenModule, CameraManager> application;
    Engine::World& world = application.World;
};

}  // namespace Ostrels
