#pragma once
#include <glm/vec2.hpp>

#include "engine/drawing/Geometry.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Tells when the screen or the part of it that is clear of notches has changed its size. Areas are in pixels from the
/// lower-left corner.
class ScreenModule : public IModule {
public:
    using SafeAreaEvent = Engine::Event<const Engine::Rect&>;

    /// Null before the application has started.
    static ScreenModule* Instance();

    /// Also raised by the first update.
    SafeAreaEvent OnSafeAreaChanged;
    /// `invoke` tells the subscriber the present area at once.
    Engine::Subscription SubscribeToSafeAreaChanged(const SafeAreaEvent::Listener& action, bool invoke);
    glm::vec2 ScreenSize() const;

    void OnCreate() override {}
    void Dispose() override { OnSafeAreaChanged.RemoveAll(); }
    void ModuleUpdate(float deltaTime) override;

private:
    glm::vec2 _lastSafeArea{0}, _lastScreenSize{0};
};

}  // namespace Ostrels
