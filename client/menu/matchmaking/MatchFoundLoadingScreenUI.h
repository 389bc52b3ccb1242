/*
 * A loading screen that fetches its own pictures before it fades in, and removes itself after
 * Disable. The scene supplies the canvas group, bar, portraits and animations through the field
 * table, while the loader, the tween and the leaving flag belong to the object alone. The alpha of
 * the canvas group is both what the fades change and what FullyDisplayed reads.
 */
#pragma once
#include <string>
#include <vector>

#include "client/widgets/Bars.h"
#include "engine/timeline/AnimationPlayer.h"
#include "engine/ui/CanvasElement.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/ui/loaders/AssetsLoader.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

/// Covers the way into a battle and shows who meets: both players and their creatures.
class MatchFoundLoadingScreenUI : public MonoObject, public ILoadingScreenView, public IUpdate {
public:
    /// What shows one player.
    struct UserProfile {
        ENGINE_RECORD(UserProfile) {
            FIELD(Avatar);
            FIELD(Name);
            FIELD(Frame);
        }
        Engine::Ref<Engine::Image> Avatar;
        Engine::Ref<Engine::Text> Name;
        Engine::Ref<Engine::Image> Frame;

        void SetUser(const BattleSetup::SimUser& user, bool isLocalUser, const AssetsLoader& loader);
    };

private:
    ENGINE_CLASS(MatchFoundLoadingScreenUI, MonoObject) {
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_barUI, Engine::Required);
        // From here on nothing is required. Empty lists simply show no portraits and play no
        // animations.
        FIELD(_localUser);
        FIELD(_opponentUser);
        FIELD(_localTeamPortraits);
        FIELD(_opponentTeamPortraits);
        FIELD(_animations);
    }

public:
    Engine::SceneObject* GetSceneObject() override { return &Owner(); }
    void Disable() override;
    // False during either fade, which also holds back the bar.
    bool FullyDisplayed() const override { return _canvasGroup->Alpha() >= 1; }

    void InitialSetup() override;
    void MonoAwake() override { LoadAssets(); }
    void MonoUpdate(float deltaTime) override;
    void MonoDestroy() override;

private:
    void LoadAssets();
    void Show();
    void ShowTeam(const BattleSetup::SimTeam& team, bool isLocal);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<BarUI> _barUI;
    UserProfile _localUser, _opponentUser;
    // Filled from the front; the length of a list limits how many monsters its side can show.
    std::vector<Engine::Ref<Engine::Image>> _localTeamPortraits, _opponentTeamPortraits;
    std::vector<Engine::Ref<Engine::AnimationPlayer>> _animations;

    AssetsLoader _loader;
    Engine::TweenRef _tweener;
    // Set by Disable and not cleared again, so a screen that is leaving stays on its way out.
    bool _isLeaving = false;
};

}  // namespace Ostrels
