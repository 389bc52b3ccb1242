#pragma once
#include <functional>
#include <string>
#include <vector>

#include "client/state/DataInitializer.h"
#include "client/state/user/Team.h"

namespace Ostrels {

/// The player's teams, and the copy of one that the team screens edit. Edits never touch the stored team until the copy
/// is handed to UpdateTeam or CreateTeam.
class Teams : public DataInitializer {
public:
    /// With the backend's new team. It comes into the list with the next load.
    Engine::Event<const TeamPtr&> OnTeamCreated;
    Engine::Event<Teams&> OnTeamsInitialized;
    Engine::Event<const TeamPtr&> OnTeamUpdated;
    // Around the request of an update, which may fail.
    Engine::Event<> OnTeamRequestStarted;
    Engine::Event<> OnTeamRequestCompleted;

    const std::vector<TeamPtr>& List() const { return _teamsById.List(); }
    bool TryGetTeam(const std::string& teamId, TeamPtr& team) const { return _teamsById.TryGet(teamId, team); }
    /// By name.
    static void SortList(std::vector<TeamPtr>& list);

    // A failure shows the backend's message and loads the teams anew.
    RequestHandlePtr<TeamPtr> CreateTeam(const TeamPtr& teamToCreate);
    /// The change shows at once.
    RequestHandlePtr<TeamPtr> UpdateTeam(const TeamPtr& teamToUpdate);

    // --- The copy that is edited. Everything selected is null at the start and after a reset. ---
    void SetSelectedTeam(const TeamPtr& team);
    /// The preset of that creature, which becomes the selected one; null, and nothing else changes, when the team has
    /// none.
    UserMonsterPresetPtr SetSelectedMonster(const MonsterData* monster);
    /// Takes the place of the selected preset in the team.
    void SetSelectedPreset(const UserMonsterPresetPtr& preset);
    void SetSelectedTamer(const UserTamerPtr& tamer);
    void SetSelectedSkill(const UserItemPtr& item);
    void SwapMonsters(const MonsterData& first, const MonsterData& second);
    void ResetSelectedTeam() { _selected.Reset(); }

    const TeamPtr& GetSelectedTeam() const { return _selected.Team; }
    const MonsterData* GetSelectedMonster() const { return _selected.Monster; }
    const UserMonsterPresetPtr& GetSelectedPreset() const { return _selected.Preset; }
    const UserTamerPtr& GetSelectedTamer() const { return _selected.Tamer; }
    const UserItemPtr& GetSelectedSkill() const { return _selected.Skill; }

    // Listeners of the selection, which end with what they give.
    template <class T>
    using Listener = std::function<void(const T&)>;
    Engine::Subscription RegisterOnUpdateTeam(Listener<TeamPtr> listener) {
        return _selected.OnTeam.Subscribe(std::move(listener));
    }
    Engine::Subscription RegisterOnChangePreset(Listener<UserMonsterPresetPtr> listener) {
        return _selected.OnPreset.Subscribe(std::move(listener));
    }
    Engine::Subscription RegisterOnChangeTamer(Listener<UserTamerPtr> listener) {
        return _selected.OnTamer.Subscribe(std::move(listener));
    }
    Engine::Subscription RegisterOnChangeSkill(Listener<UserItemPtr> listener) {
        return _selected.OnSkill.Subscribe(std::move(listener));
    }

private:
    struct EditTeamData {
        TeamPtr Team;
        UserMonsterPresetPtr Preset;
        const MonsterData* Monster = nullptr;
        UserTamerPtr Tamer;
        UserItemPtr Skill;
        Engine::Event<const TeamPtr&> OnTeam;
        Engine::Event<const UserMonsterPresetPtr&> OnPreset;
        Engine::Event<const UserTamerPtr&> OnTamer;
        Engine::Event<const UserItemPtr&> OnSkill;

        /// Only those who follow the skill stay and hear of it.
        void Reset();
    };

    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;
    void SetTeams(const std::vector<TeamPtr>& teams);

    RecordsById<Team> _teamsById;
    EditTeamData _selected;
};

}  // namespace Ostrels
