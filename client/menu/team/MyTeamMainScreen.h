/*
 * Declares the team screen, whose widgets are bound to the scene as fields. Initialize runs when
 * the UI is initialized and again from Reload, while OnSelectTeam and EditTeam answer the player.
 * The chosen team and the subscriptions outlast a reload.
 */
#pragma once
#include "client/menu/grids/ItemGrids.h"
#include "client/menu/team/MyTeamUIModels.h"
#include "client/widgets/HideSequence.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// The player's teams; the chosen one stands there alive.
class MyTeamMainScreen : public UIContent {
    ENGINE_CLASS(MyTeamMainScreen, UIContent) {
        FIELD(_teamsGridController, Engine::Required);
        FIELD(_myTeamUIModels, Engine::Required);
        FIELD(_teamsGridHideSequence, Engine::Required);
        FIELD(_editScreenTag, Engine::Required);
        FIELD(_editButton, Engine::Required);
        // Optional, like the empty state: both are tested for null before use.
        FIELD(_teamName);
        FIELD(_emptyState);
    }

public:
    // The grid starts hidden, so that Initialize can slide it in.
    void InitialSetup() override { _teamsGridHideSequence->SetOnHidePosition(); }
    void MonoAwake() override;

protected:
    void OnUIInitialized(const InitializationData&) override { Initialize(); }
    void OnUIStartReloadContainer() override;

private:
    void Initialize();
    /// The teams have changed.
    void Reload();
    void OnSelectTeam(const SelectableTeamGridElement& selectedTeam);
    void EditTeam();

    Engine::Ref<TeamsGridController> _teamsGridController;
    Engine::Ref<MyTeamUIModels> _myTeamUIModels;
    Engine::Ref<Ostrels::HideSequence> _teamsGridHideSequence;
    int32_t _editScreenTag = 0;
    Engine::Ref<UIButton> _editButton;
    Engine::Ref<Engine::Text> _teamName;
    Engine::Ref<Engine::SceneObject> _emptyState;

    // Kept over reloads, so that its Id finds the same team again; null when the chosen cell has
    // none.
    TeamPtr _selectedTeam;
    // Set by the first Initialize and not cleared afterwards; Reload does nothing before that.
    bool _initialized = false;
    Engine::Subscription _updateListener, _createListener, _loadListener, _presetListener;
};

}  // namespace Ostrels
