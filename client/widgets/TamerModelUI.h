/*
 * Plays animations by name on a skeleton graphic, and quietly does nothing while the model is
 * missing or not valid.
 */
#pragma once
#include <string_view>

#include "engine/skeleton/SkeletonGraphic.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// A tamer who moves on a screen.
class TamerModelUI : public MonoObject {
    ENGINE_CLASS(TamerModelUI, MonoObject) { FIELD(_model, Engine::Required); }

public:
    Engine::SkeletonGraphic* Model() const { return _model.Get(); }
    void PlayAttack() { PlayAnimation("attack", false, 0); }
    /// From `animStart` seconds on.
    void PlayAnimation(std::string_view name, bool loop, float animStart) {
        if (!_model || !_model->IsValid()) return;
        // Track 0 holds one current animation, so a new one takes the place of the last. The start
        // time needs an entry to be set on.
        if (const Engine::TrackEntryRef entry = _model->State().Set(0, name, loop)) entry->AnimationStart = animStart;
    }

private:
    Engine::Ref<Engine::SkeletonGraphic> _model;
};

}  // namespace Ostrels
