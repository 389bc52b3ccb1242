#pragma once
#include "engine/stage/SpriteRenderer.h"
#include "framework/core/modules/MonoModule.h"

namespace Ostrels {

/// A veil that darkens everything behind the action.
class BattleBlackOverlay : public MonoModule {
    ENGINE_CLASS(BattleBlackOverlay, MonoModule) {
        FIELD(_overlay, Engine::Required);
        FIELD(_initialAlpha);
    }

public:
    /// A share of its full opacity. At 0 it is switched off.
    void SetAlpha(float factor) {
        _alphaFactor = factor;
        if (!_overlay) return;
        _overlay->SetAlpha(_initialAlpha * factor);
        if (factor >= 0) _overlay->Owner().SetActive(factor > 0);
    }
    float GetAlpha() const { return _alphaFactor; }

private:
    Engine::Ref<Engine::SpriteRenderer> _overlay;
    float _initialAlpha = 1;
    float _alphaFactor = 0;
};

}  // namespace Ostrels
