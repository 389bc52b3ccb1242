// What shows a creature's element, fainting and condition next to its picture.
#pragma once
#include <string>
#include <vector>

#include "client/widgets/GrayScaleEffect.h"
#include "engine/ui/Image.h"
#include "engine/world/AssetCatalogue.h"

namespace Ostrels {

class MonsterElementUI : public MonoObject {
    ENGINE_CLASS(MonsterElementUI, MonoObject) {
        FIELD(_elementSprite, Engine::Required);
        FIELD(_address);
    }

public:
    /// "default" and an empty one show nothing.
    void Initialize(const std::string& element);
    void MonoDestroy() override;

private:
    Engine::Ref<Engine::Image> _elementSprite;
    std::string _address = "TopBarAtlas[battle_hud_portrait_";
    Engine::AssetHandle _handle;
};

/// Grey and crossed out, once a creature has fainted.
class MonsterPortraitFaintUI : public MonoObject {
    ENGINE_CLASS(MonsterPortraitFaintUI, MonoObject) {
        FIELD(_grayScaleEffect, Engine::Required);
        FIELD(_onImages);
    }

public:
    void Initialize();
    void Activate(float duration) { Set(true, duration); }
    void Deactivate(float duration) { Set(false, duration); }
    GrayScaleEffect& Effect() const { return *_grayScaleEffect; }
    void MonoDestroy() override;

private:
    void Set(bool active, float duration);

    Engine::Ref<GrayScaleEffect> _grayScaleEffect;
    std::vector<Engine::Ref<Engine::Image>> _onImages;
    Engine::TweenRef _sequence;
    bool _active = false;
    bool _initialized = false;
};

}  // namespace Ostrels
