#pragma once
#include "client/widgets/Fades.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

/// Opens a screen: it fades in while what it holds rises to its place. Goes on the object around the panels, since
/// panels may move by themselves.
class SlideIn : public MonoObject {
    ENGINE_CLASS(SlideIn, MonoObject) {
        FIELD(_group);
        FIELD(_from);
        FIELD(_duration);
    }

public:
    void MonoAwake() override {
        if (_group) {
            _group->SetAlpha(0);
            TweenExt::Run(FadeTo(_group.Get(), 1, 0.2f), this, UpdateMode::Any);
        }
        const glm::vec2 place = Owner().AnchoredPosition();
        Owner().SetAnchoredPosition(place + _from);
        const auto slide = Engine::Tween::AnchoredPosition(&Owner(), place, _duration);
        TweenExt::Run(slide->SetEase(Engine::Ease::OutCubic), this, UpdateMode::Any);
    }

private:
    Engine::Ref<Engine::CanvasGroup> _group;  // what fades in
    glm::vec2 _from{0, -40};
    float _duration = 0.28f;
};

}  // namespace Ostrels
