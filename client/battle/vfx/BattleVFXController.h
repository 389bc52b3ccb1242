#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/battle/timeline/RepeatedEvents.h"
#include "engine/world/Template.h"
#include "framework/core/modules/MonoModule.h"
#include "simulation/kit/Subscriptions.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

class MonsterView;

/// Floats numbers and texts above creatures, and shows short effects by name.
class BattleVFXController : public MonoModule {
    ENGINE_CLASS(BattleVFXController, MonoModule) {
        FIELD(_damageParticleNeutral, Engine::Required);
        FIELD(_damageParticleSuperEffective, Engine::Required);
        FIELD(_damageParticleSuperNeutral, Engine::Required);
        FIELD(_damageParticleSuperNotVery, Engine::Required);
        FIELD(_damageParticleNeutralNotVery, Engine::Required);
        FIELD(_damageParticleNotVeryEffective, Engine::Required);
        FIELD(_healParticle, Engine::Required);
        FIELD(_spParticle, Engine::Required);
        FIELD(_textParticle, Engine::Required);
        FIELD(_vfx);
    }

public:
    using Template = std::shared_ptr<const Engine::Template>;
    struct NamedVFX {
        ENGINE_RECORD(NamedVFX) {
            FIELD(Name, Engine::Required);
            FIELD(VFX, Engine::Required);
        }

    public:
        std::string Name;
        Template VFX;
    };

    // World units, in front of the creature.
    static constexpr glm::vec3 Z_OFFSET{0, 0, -3};
    /// From the top of the head of creatures in the back, outwards for the own side and mirrored for the other.
    static constexpr glm::vec3 DAMAGE_PARTICLE_OFFSET{-5, -3.5f, -3};
    /// From the middle of creatures in front, away from the messages between both sides.
    static constexpr float FRONT_DAMAGE_OFFSET = -1.5f;
    /// The panels at the upper edge hide what rises from above this, in the back and in front.
    static constexpr float HIGHEST_DAMAGE = 8.5f, HIGHEST_FRONT_DAMAGE = 10;

    /// At a named place of the creature: "center_point", "spine_center". Shows nothing when there is no such place.
    void SpawnTextParticle(const std::string& text, EntityRef monster, std::string_view place);
    void SpawnTextParticle(const std::string& text, glm::vec3 position);
    bool TryGetTemplate(std::string_view name, Template& effect) const;

    void OnModuleCreate() override;
    void Dispose() override;

private:
    template <class E>
    void Listen(void (BattleVFXController::*handler)(const E&));
    void OnModifyMonsterHealth(const EventOnModifyMonsterHealth& event);
    void OnHeal(const EventOnHeal& event);
    void OnRecoverSP(const EventOnRecoverSP& event);
    void OnRemoveSP(const EventOnRemoveSP& event);
    void OnModifySkillsCooldown(const EventOnModifySkillsCooldown& event);
    void OnDisableAccessory(const EventOnDisableAccessory& event);
    void OnShowText(const EventOnShowText& event);
    void OnMonsterVFX(const EventOnMonsterVFX& event);

    const Template& DamageTemplate(AttackEffectiveness effectiveness) const;
    /// In front of the middle of the creature.
    void ShowAtMiddle(const Template& source, EntityRef monster, const std::string& text);
    void Show(const Template& source, const std::string& text, glm::vec3 position);

    Template _damageParticleNeutral, _damageParticleSuperEffective, _damageParticleSuperNeutral,
        _damageParticleSuperNotVery, _damageParticleNeutralNotVery, _damageParticleNotVeryEffective;
    Template _healParticle, _spParticle, _textParticle;
    std::vector<NamedVFX> _vfx;
    std::map<std::string, Template, std::less<>> _vfxDic;
    std::vector<SimKit::Subscription> _subscriptions;
    RepeatedEvents _shown;
};

}  // namespace Ostrels
