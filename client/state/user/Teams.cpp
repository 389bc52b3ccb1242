#include "client/state/user/Teams.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/api/services/AccountServices.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "engine/world/World.h"
#include "framework/services/App.h"

namespace Ostrels {

Engine::Task<> Teams::InternalInitialize(Engine::CancellationToken token) {
    // Teams are made of what these two hold.
    const DataInitializer& trainingCenter = *GameCore::TrainingCenter();
    const DataInitializer& items = GameCore::User()->Items();
    while (!trainingCenter.Initialized() || !items.Initialized()) {
        co_await Core::World()->Tasks().NextFrame();
        token.ThrowIfCancelled();
        if (trainingCenter.IntitError() || items.IntitError()) {
            throw std::runtime_error("Failed to initialize teams, training center or items failed to initialize");
        }
    }
    const auto request = TeamsService::GetTeams();
    co_await request->Task;
    if (!BackendService::Tells(request, "teams")) throw std::runtime_error("Failed to get teams " + request->Message());
    token.ThrowIfCancelled();
    SetTeams(request->Result);
    InvokeActionOnMainThread([this] { OnTeamsInitialized.Raise(*this); });
}

void Teams::SetTeams(const std::vector<TeamPtr>& teams) {
    _teamsById.Clear();
    for (const TeamPtr& team : teams) {
        team->InitializeTamer();
        team->InitializeSkill();
        if (!_teamsById.Add(team->Id, team)) Logger::LogError("Team with the same id: " + team->Id + " exists");
    }
}

namespace {

void TellFailure(RequestHandle<TeamPtr>& request) {
    request.OnError.Add(
        [](const ResponseHandle& response) { Core::App()->ShowErrorPopup(BackendService::ErrorTextOf(response)); });
}

}  // namespace

void Teams::SortList(std::vector<TeamPtr>& list) {
    std::ranges::stable_sort(list, {}, [](const TeamPtr& team) -> const std::string& { return team->Name; });
}

RequestHandlePtr<TeamPtr> Teams::CreateTeam(const TeamPtr& teamToCreate) {
    const RequestHandlePtr<TeamPtr> request = TeamsService::Create(*teamToCreate);
    request->OnComplete.Add([this](const RequestHandle<TeamPtr>& answer) {
        if (!answer.HasError()) OnTeamCreated.Raise(answer.Result);
    });
    TellFailure(*request);
    return request;
}

RequestHandlePtr<TeamPtr> Teams::UpdateTeam(const TeamPtr& teamToUpdate) {
    OnTeamRequestStarted.Raise();
    const RequestHandlePtr<TeamPtr> request = TeamsService::UpdateTeam(*teamToUpdate);
    _teamsById.Set(teamToUpdate->Id, teamToUpdate);
    OnTeamUpdated.Raise(teamToUpdate);
    request->OnComplete.Add([this](const RequestHandle<TeamPtr>&) { OnTeamRequestCompleted.Raise(); });
    TellFailure(*request);
    return request;
}

void Teams::SetSelectedTeam(const TeamPtr& team) {
    const TeamPtr copy = team->MakeCopy();
    _selected.Team = copy;
    _selected.OnTeam.Raise(copy);
    const std::vector<UserMonsterPresetPtr>& presets = copy->Presets();
    SetSelectedMonster(presets.empty() ? nullptr : &presets.front()->Monster());
    SetSelectedTamer(copy->GetTamer());
    SetSelectedSkill(copy->GetSkill());
}

UserMonsterPresetPtr Teams::SetSelectedMonster(const MonsterData* monster) {
    _selected.Monster = monster;
    UserMonsterPresetPtr preset;
    if (!monster || !_selected.Team || !_selected.Team->TryGetPreset(*monster, preset)) return nullptr;
    _selected.Preset = preset;
    _selected.OnPreset.Raise(preset);
    return preset;
}

void Teams::SetSelectedPreset(const UserMonsterPresetPtr& preset) {
    const UserMonsterPresetPtr old = _selected.Preset;
    if (old && preset && _selected.Team && old->Id != preset->Id) {
        Logger::Log("Replacing preset '" + old->Id + "' with '" + preset->Id + "' '" + old->Monster().Id() +
                    "' with '" + preset->Monster().Id() + "'");
        _selected.Team->ReplacePreset(*old, *preset);
    }
    _selected.Preset = preset;
    _selected.OnPreset.Raise(preset);
}

void Teams::SetSelectedTamer(const UserTamerPtr& tamer) {
    _selected.Tamer = tamer;
    _selected.OnTamer.Raise(tamer);
    if (_selected.Team && tamer) _selected.Team->ReplaceTamer(tamer->Id);
}

void Teams::SetSelectedSkill(const UserItemPtr& item) {
    _selected.Skill = item;
    _selected.OnSkill.Raise(item);
    if (_selected.Team && item) _selected.Team->ReplaceSkill(item->Id);
}

void Teams::SwapMonsters(const MonsterData& first, const MonsterData& second) {
    if (_selected.Team) _selected.Team->SwapMonsters(first.Id(), second.Id());
}

void Teams::EditTeamData::Reset() {
    Team = nullptr;
    Preset = nullptr;
    Monster = nullptr;
    Tamer = nullptr;
    Skill = nullptr;
    OnTeam.RemoveAll();
    OnPreset.RemoveAll();
    OnTamer.RemoveAll();
    OnSkill.Raise(nullptr);
}

}  // namespace Ostrels
