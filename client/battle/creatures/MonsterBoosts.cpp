/*
 * Shows a creature's raised and lowered stats as badges that follow containers in the scene.
 * Events mark the stats that the playing turn is changing and show a text; the view update then
 * reads the creature's state and creates, shows, hides or removes a badge per stat. While the
 * battle waits, badges go by the amounts alone; otherwise by the marks in _controlledByBattleStep.
 */
#include "client/battle/creatures/MonsterBoosts.h"

#include "client/LocalizationKeys.h"
#include "client/battle/view/BattleState.h"
#include "engine/world/World.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

namespace {

// The order is shared: the same index picks the container and, in UpdateStat, the badge template.
constexpr std::array Stats{StatType::Attack, StatType::Defense, StatType::Speed};

}  // namespace

// --- A badge ---

void MonsterBoost::Initialize(glm::vec3 position, bool flipped) {
    Owner().SetPosition(position);
    // Remembered as the target too, so that following the same place starts no tween.
    _targetPosition = position;
    _isFlipped = flipped;
}

void MonsterBoost::UpdateContent(int16_t amount) {
    if (std::exchange(_previousValue, amount) == amount) return;
    // Negative numbers bring their own sign: 2 becomes "+2" and -1 stays "-1".
    _amountText->SetText((amount > 0 ? "+" : "") + std::to_string(amount));
    _icon->SetSprite(amount < 0 ? _negativeBoost : _positiveBoost);
}

void MonsterBoost::FollowPosition(glm::vec3 position) {
    const glm::vec3 difference = position - _targetPosition;
    // Measured against the last target and not the present place, so a running tween is not
    // restarted on each update. Differences under 0.00001 count as none.
    if (glm::dot(difference, difference) < 1e-10f) return;
    _targetPosition = position;
    if (_positionTween) _positionTween->Kill();
    _positionTween = TweenExt::Run(Engine::Tween::Position(&Owner(), position, _animDuration), this, UpdateMode::Any);
}

void MonsterBoost::ShowBoost() {
    if (!std::exchange(_isActive, true)) ChangeTo({1, {_isFlipped ? -1 : 1, 1, 1}});
}

void MonsterBoost::HideBoost(bool force, std::function<void()> onComplete) {
    // Without force, a badge that is already hidden does nothing and onComplete is dropped;
    // whoever relies on the callback has to force.
    if (std::exchange(_isActive, false) || force) ChangeTo({0, glm::vec3(0)}, std::move(onComplete));
}

void MonsterBoost::MonoDestroy() {
    // The tween moves this badge's own object, so it has to end with it.
    if (_positionTween) _positionTween->Kill();
    MonsterIcon::MonoDestroy();
}

// --- All of a creature ---

void MonsterBoostsController::MonoAwake() {
    Listen<EventOnBoost>([this](const EventOnBoost& event) {
        if (event.MonsterRef == _entityRef) OnBoost(event.BoostData.Stat, event.BoostData.Amount);
    });
    Listen<EventOnBoostAddFinish>([this](const EventOnBoostAddFinish& event) {
        if (event.MonsterRef == _entityRef) _controlledByBattleStep.erase(event.BoostData.Stat);
    });
    Listen<EventOnBoostsRemoved>([this](const EventOnBoostsRemoved& event) {
        if (event.MonsterRef != _entityRef) return;
        _controlledByBattleStep.clear();
        ShowText(LocalizationKeys::GetBattleMessageTranslation("boosts_removed"), "center_point");
    });
}

void MonsterBoostsController::OnBoost(StatType stat, int amount) {
    // The mark lets UpdateStat show this badge while the turn plays, until the boost's finish
    // event or the next waiting phase clears it.
    _controlledByBattleStep.insert(stat);
    const std::string name = LocalizationKeys::GetTranslation("Stats/" + std::string(GetKey(stat)), true);
    ShowText(name + (amount > 0 ? " +" : " ") + std::to_string(amount), "center_point");
}

void MonsterBoostsController::OnSimulationUpdateView(SimFrame& /*frame*/, float /*deltaTime*/) {
    const BattleMonsterState* monster = FindState();
    if (!monster) {
        // Without a state for the creature, its badges go at once, with no hiding animation.
        for (const auto& [stat, badge] : std::exchange(_instancedBoosts, {}))
            if (badge) badge->Owner().Destroy();
        return;
    }
    if (IsWaiting()) _controlledByBattleStep.clear();
    // Slot 0 uses the left containers, and any other slot the right ones.
    const auto& containers = monster->BattleSlotIndex == 0 ? _leftContainers : _rightContainers;
    for (size_t i = 0; i < std::min(Stats.size(), containers.size()); ++i) {
        Engine::SceneObject* const container = containers[i].Get();
        if (!container) continue;
        const bool isActive = UpdateStat(i, *monster, *container);
        container->SetActive(isActive);
        // Looked up again after UpdateStat, which may have created the badge or taken it out of
        // the map.
        if (const auto badge = _instancedBoosts.find(Stats[i]);
            isActive && IsWaiting() && badge != _instancedBoosts.end() && badge->second)
            badge->second->ShowBoost();
    }
}

// Brings one stat's badge up to date and tells whether its container should be active, which takes
// an amount other than 0 and a living creature.
bool MonsterBoostsController::UpdateStat(size_t index, const BattleMonsterState& monster,
                                         Engine::SceneObject& container) {
    const StatType stat = Stats[index];
    const auto level = monster.Boosts.find(stat);
    const int16_t amount = level == monster.Boosts.end() ? int16_t{0} : level->second;
    const bool isActive = amount != 0 && monster.Alive;
    // This inserts an empty entry when there is none, so users of the map have to check the
    // reference. The badge is a copy of it and stays usable after the erase below.
    Engine::Ref<MonsterBoost> badge = _instancedBoosts[stat];
    if (!badge) {
        if (!isActive) return false;
        const Engine::Prototype<MonsterBoost>* const templates[] = {&_attackBoostTemplate, &_defenseBoostTemplate,
                                                                    &_speedBoostTemplate};
        badge = GetWorld().Instantiate(*templates[index], &Owner());
        if (!badge) return isActive;
        _instancedBoosts[stat] = badge;
        const auto* model = Owner().GetInParents<MonsterModel>();
        badge->Initialize(container.Position(), model && model->IsFlipped());
        badge->ShowBoost();
    }
    if (!IsWaiting()) {
        _controlledByBattleStep.contains(stat) ? badge->ShowBoost() : badge->HideBoost(false);
    } else if (!isActive) {
        // Taken out first, so that a boost that returns gets a new badge while the old one is
        // still hiding. The hiding is forced because the badge may be hidden already, and its
        // object would then not be destroyed.
        _instancedBoosts.erase(stat);
        badge->HideBoost(true, [badge] {
            if (badge) badge->Owner().Destroy();
        });
    }
    badge->UpdateContent(amount);
    badge->FollowPosition(container.Position());
    return isActive;
}

}  // namespace Ostrels
