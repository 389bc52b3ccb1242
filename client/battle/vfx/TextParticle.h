#pragma once
#include <string>

#include "engine/stage/SpriteRenderer.h"
#include "engine/stage/WorldText.h"
#include "engine/tween/Tween.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// A text that rises, fades and takes itself away.
class TextParticle : public MonoObject {
    ENGINE_CLASS(TextParticle, MonoObject) {
        FIELD(_text, Engine::Required);
        FIELD(_duration);
        FIELD(_moveDistance);
        FIELD(_background);
    }

public:
    void Initialize(const std::string& text, glm::vec3 position);
    /// With a plus sign when it is one.
    void Initialize(int32_t amount, glm::vec3 position) { Initialize(WithSign(amount), position); }
    static std::string WithSign(int32_t amount) { return (amount > 0 ? "+" : "") + std::to_string(amount); }

    void MonoDestroy() override {
        if (_sequence) _sequence->Kill();
    }

private:
    float DistanceIntoPicture() const;

    Engine::Ref<Engine::WorldText> _text;
    float _duration = 1;      // seconds
    float _moveDistance = 4;  // world units
    Engine::Ref<Engine::SpriteRenderer> _background;
    std::shared_ptr<Engine::Sequence> _sequence;
};

}  // namespace Ostrels
