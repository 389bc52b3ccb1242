#pragma once
#include <set>
#include <string>
#include <vector>

#include "client/battle/creatures/MonsterIcons.h"
#include "engine/stage/SpriteRenderer.h"

namespace Ostrels {

class BattleMonsterSelector;
class SkillAsset;

/// A mark on the ground, or several that belong together, that glows up and pulses.
class TargetPreviewView : public MonoObject, public IUpdate {
    ENGINE_CLASS(TargetPreviewView, MonoObject) { FIELD(_sprites, Engine::Required); }

public:
    // Both tell whether that changed anything.
    bool Show();
    bool Hide();
    void InitialSetup() override;
    void MonoUpdate(float deltaTime) override;
    void MonoDestroy() override;

private:
    void FadeTo(float alpha, std::function<void()> onComplete);
    void SetAlpha(float alpha);
    void SetVisible(bool visible);

    std::vector<Engine::Ref<Engine::SpriteRenderer>> _sprites;
    Engine::TweenRef _tween;
    bool _active = false;
    bool _pulses = false;
    float _initialLerp = 0;  // how far the pulse has grown
};

/// Marks where the skill in the player's hand can go, and where a queued one will.
class TargetingController : public MonoObject, public ISimulationViewUpdate {
    ENGINE_CLASS(TargetingController, MonoObject) {
        FIELD(_targetPreviews);
        FIELD(_targetSelected);
    }

public:
    /// "team_local", "team_remote" and "all" show together; of "monsters_local", "monsters_remote" and "all_other" each
    /// belongs to one slot.
    struct Group {
        ENGINE_RECORD(Group) {
            FIELD(Name);
            FIELD(Views);
        }
        std::string Name;
        std::vector<Engine::Ref<TargetPreviewView>> Views;
    };

    std::string SimulationRunnerId() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;
    void MonoStart() override;
    void DisableAllPreviews();

private:
    using Views = std::vector<TargetPreviewView*>;

    void UpdatePreviews(SimFrame& frame, const BattleMonsterSelector& selector);
    void MarkPointed(SimFrame& frame, const BattleMonsterSelector& selector);
    void MarkChosen(SimFrame& frame, const BattleMonsterSelector& selector);
    void SetCamera(bool isTargeting);
    static Views Find(const std::vector<Group>& groups, SimFrame& frame, const SkillAsset& skill,
                      std::span<const uint8_t> slots, int32_t selectedSlotIndex);

    std::vector<Group> _targetPreviews, _targetSelected;
    const SkillAsset* _lastSelectedSkill = nullptr;  // only compared
    std::set<TargetPreviewView*> _showTransform;     // scratch
    bool _skipUpdate = false;                        // the player's input has not reached the frame yet
    bool _isTargeting = false;
    Engine::Subscription _inputListener;
};

}  // namespace Ostrels
