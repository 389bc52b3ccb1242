// Cells that show what a team consists of besides its creatures, and the team itself.
#pragma once
#include "client/state/user/Team.h"
#include "framework/ui/widgets/SelectableUIElement.h"

namespace Ostrels {

/// Takes a UserTamerPtr or the UserItemPtr of a tamer.
class SelectableTamerGridElement : public SelectableUIElement {
    ENGINE_CLASS(SelectableTamerGridElement, SelectableUIElement) { FIELD(_name); }

public:
    UserTamerPtr Data;
    UserItemPtr UserItem;

    void UpdatePortrait(const UserTamer& tamerData);

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    Engine::Ref<Engine::Text> _name;
};

/// Takes a UserItemPtr.
class SelectableTamerSkillGridElement : public SelectableUIElement {
    ENGINE_CLASS(SelectableTamerSkillGridElement, SelectableUIElement) { FIELD(_description); }

public:
    const TamerSkillData* Data = nullptr;
    UserItemPtr UserItem;

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    Engine::Ref<Engine::Text> _description;
};

/// Takes a TeamPtr, and follows changes of that team.
class SelectableTeamGridElement : public SelectableUIElement {
    ENGINE_CLASS(SelectableTeamGridElement, SelectableUIElement) {}

public:
    TeamPtr TeamData;

    void MonoOnEnable() override;
    void MonoOnDisable() override { _teamListener.Disconnect(); }

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    void ShowTeam();

    Engine::Subscription _teamListener;
};

}  // namespace Ostrels
