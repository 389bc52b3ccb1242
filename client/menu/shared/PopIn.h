#pragma once
#include "client/widgets/Fades.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

/// The panel of a pop-up springs to its size when it appears.
class PopIn : public MonoObject {
    ENGINE_CLASS(PopIn, MonoObject) {
        FIELD(_scale);
        FIELD(_duration);
    }

public:
    void MonoAwake() override {
        Owner().SetLocalScale({_scale, _scale, 1});
        TweenExt::Run(ScaleTo(&Owner(), 1, _duration)->SetEase(Engine::Ease::OutBack), this, UpdateMode::Any);
    }

private:
    float _scale = 0.92f;  // to begin with
    float _duration = 0.24f;
};

}  // namespace Ostrels
