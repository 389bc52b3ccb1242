// The pieces of a skill card that show one thing of the skill each.
#pragma once
#include <string>
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/CanvasElement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

class AbilityData;
class SkillData;

/// On the template of an ability's icon: shows which status or stat it is about.
class AbilityIconUI : public MonoObject {
    ENGINE_CLASS(AbilityIconUI, MonoObject) { FIELD(_image, Engine::Required); }

public:
    void Initialize(const AbilityData* ability);

private:
    Engine::Ref<Engine::Image> _image;
};

/// The place of an ability's icon.
class SkillCardAbilityIconInstance : public MonoObject {
    ENGINE_CLASS(SkillCardAbilityIconInstance, MonoObject) { FIELD(_container, Engine::Required); }

public:
    /// Null: none.
    void SetAbility(const AbilityData* ability);
    void Show() { _container->SetActive(true); }
    void Hide() { _container->SetActive(false); }

private:
    void SetEmpty();
    Engine::Ref<Engine::SceneObject> _container;
};

/// What an ability does, in words; opens out of a line.
class SkillCardAbilityDescription : public MonoObject {
    ENGINE_CLASS(SkillCardAbilityDescription, MonoObject) {
        FIELD(_icon);
        FIELD(_abilityNameText);
        FIELD(_abilityText);
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_animPivot, Engine::Required);
        FIELD(_animDuration);
    }

public:
    static constexpr float OwnDuration = -1;

    void SetAbility(const AbilityData* ability);
    void Show(float animDuration) { Open(true, animDuration); }
    void Hide(float animDuration) { Open(false, animDuration); }

private:
    void Open(bool open, float animDuration);

    Engine::Ref<SkillCardAbilityIconInstance> _icon;
    Engine::Ref<Engine::Text> _abilityNameText, _abilityText;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::SceneObject> _animPivot;
    float _animDuration = 0.2f;
    bool _hasAbility = false, _isShowing = false;
    Engine::TweenRef _sequence;
};

/// How many turns the skill must rest after its use.
class SkillCardCooldownController : public MonoObject {
    ENGINE_CLASS(SkillCardCooldownController, MonoObject) {
        FIELD(_cooldownContainer, Engine::Required);
        FIELD(_cooldownLight, Engine::Required);
        FIELD(_cooldownText, Engine::Required);
        FIELD(_cooldownLightSprites);
    }

public:
    struct CooldownSprite {
        ENGINE_RECORD(CooldownSprite) {
            FIELD(Cooldown);
            FIELD(Container);
            FIELD(Light);
        }
        int32_t Cooldown = 0;
        Engine::SpriteRef Container, Light;
    };
    void SetCooldown(int32_t cooldown);
    void SetCooldownContainer(int32_t cooldown);

private:
    const CooldownSprite* Find(int32_t cooldown) const;

    Engine::Ref<Engine::Image> _cooldownContainer, _cooldownLight;
    Engine::Ref<Engine::Text> _cooldownText;
    std::vector<CooldownSprite> _cooldownLightSprites;
};

class SkillCardDescription : public MonoObject {
    ENGINE_CLASS(SkillCardDescription, MonoObject) { FIELD(_cardText, Engine::Required); }

public:
    /// Null: none.
    void SetDescription(const SkillData* skill);

private:
    Engine::Ref<Engine::Text> _cardText;
};

/// The frame of an element. Its borders are as thick on small cards as on big ones.
class SkillCardFrame : public MonoObject {
    ENGINE_CLASS(SkillCardFrame, MonoObject) {
        FIELD(_originalWidth);
        FIELD(_images);
        FIELD(_cooldownFrame);
    }

public:
    void SetCooldown(bool cooldown);
    void MonoStart() override;

private:
    float _originalWidth = 0;
    std::vector<Engine::Ref<Engine::Image>> _images;
    Engine::Ref<Engine::Image> _cooldownFrame;
};

class SkillCardRank : public MonoObject {
    ENGINE_CLASS(SkillCardRank, MonoObject) {
        FIELD(_rankSprites);
        FIELD(_rankImage, Engine::Required);
    }

public:
    struct RankSprite {
        ENGINE_RECORD(RankSprite) {
            FIELD(Rank);
            FIELD(Sprite);
        }
        std::string Rank;
        Engine::SpriteRef Sprite;
    };
    void SetRank(const std::string& rank);

private:
    std::vector<RankSprite> _rankSprites;
    Engine::Ref<Engine::Image> _rankImage;
};

}  // namespace Ostrels
