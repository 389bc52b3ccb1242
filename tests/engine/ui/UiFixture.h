#pragma once
#include <gtest/gtest.h>

#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Inspector.h"
#include "engine/world/World.h"

namespace Engine {

/// A world with the toolkit and the game's content, on a screen of the reference size.
class UiFixture : public testing::Test {
protected:
    explicit UiFixture(std::vector<std::filesystem::path> folders = {CONTENT_DIR})
        : world({.DataFolder = {}, .ContentFolders = std::move(folders)}), player(world) {
        // Reading fonts takes a while; one set serves all tests.
        static const auto fonts = std::make_shared<Fonts>();
        InstallUserInterface(world, fonts);
    }

    SceneObject& Open(std::string_view json) {
        SceneObject* const object = world.Instantiate(world.Assets().ParseTemplate("test", json));
        if (!object) throw std::runtime_error("the template is broken");
        world.RunFrame();
        return *object;
    }
    /// The first object of that name, wherever it is.
    SceneObject& Named(std::string_view name) {
        const auto find = [name](const auto& objects, const auto& self) -> SceneObject* {
            for (SceneObject* object : objects) {
                if (object->Name() == name) return object;
                if (SceneObject* const found = self(object->Children(), self)) return found;
            }
            return nullptr;
        };
        SceneObject* const found = find(world.Roots(), find);
        if (!found) throw std::runtime_error("there is no " + std::string(name));
        return *found;
    }
    template <class T>
    T& Get(std::string_view name) {
        return *Named(name).Get<T>();
    }
    std::string PathOf(std::string_view name) { return Named(name).Path(); }
    void Touch(TouchPhase phase, glm::vec2 pixel) {
        world.Input.FeedTouch(0, phase, pixel);
        world.RunFrame();
    }

    World world;
    Inspector player;
};

}  // namespace Engine
