/*
 * Declares a Sequence that tweens the alpha of a CanvasGroup; InitialSetup finds the group that
 * OnRun uses, so it has to come first.
 */
#pragma once
#include <memory>

#include "engine/tween/Tween.h"
#include "engine/ui/CanvasElement.h"
#include "framework/ui/sequences/Sequence.h"

namespace Ostrels {

/// Fades everything below a group.
class CanvasGroupFadeSequence : public Sequence {
    ENGINE_CLASS(CanvasGroupFadeSequence, Sequence) {
        FIELD(_duration);
        FIELD(_finalAlpha);
        FIELD(_canvasGroup);
        FIELD(_setInitialAlpha);
        FIELD(_initialAlpha);
    }

public:
    void InitialSetup() override;

protected:
    void OnRun() override;
    void OnFinish() override;

private:
    float _duration = 0.25f;
    float _finalAlpha = 1;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;  // by default the one on the same object
    bool _setInitialAlpha = false;
    // Used only when _setInitialAlpha is true.
    float _initialAlpha = 0;
    // Made anew by each run and kept so that OnFinish can kill it.
    std::shared_ptr<Engine::Sequence> _sequence;
};

}  // namespace Ostrels
