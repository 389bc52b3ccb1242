#include "client/menu/grids/ItemGrids.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "engine/text/Characters.h"

namespace Ostrels {

std::vector<std::any> ItemGrids::ListItems(const std::string& category) {
    const UserItems::ItemList& items = GameCore::User()->Items().GetItemsByCategory(category);
    return std::vector<std::any>(items.begin(), items.end());
}

std::string ItemGrids::NameOf(const std::any& item) {
    const auto* const owned = std::any_cast<UserItemPtr>(&item);
    return owned ? (*owned)->Name() : "";
}

std::optional<std::vector<std::any>> TeamsGridController::GetGridElements() {
    const std::vector<TeamPtr>& teams = GameCore::User()->Teams().List();
    return std::vector<std::any>(teams.begin(), teams.end());
}

GridSortKey TeamsGridController::Sort(const std::any& item) {
    const auto* const team = std::any_cast<TeamPtr>(&item);
    return int64_t{team ? (*team)->Order : 0};
}

namespace {

const MonsterData* ReadMonster(const std::any& item) {
    const auto* const monster = std::any_cast<const MonsterData*>(&item);
    return monster ? *monster : nullptr;
}

std::string NameOf(const MonsterData* monster) {
    return monster ? MonsterDataExt::GetName(*monster) : "";
}

}  // namespace

void OstrelsGridController::MonoAwake() {
    BaseGridController::MonoAwake();
    if (InitializesOnAwake()) SelectGridElement(0);
    if (!_inputField) return;
    _inputField->OnValueChanged.Add([self = Engine::Ref<OstrelsGridController>(this)](const std::string& text) {
        if (!self) return;
        self->Search(text);
    });
}

void OstrelsGridController::Search(const std::string& text) {
    const auto* const selected = GetSelectedElement<const MonsterData*>();
    const MonsterData* const chosen = selected ? *selected : nullptr;
    _searchText = Engine::Characters::ForSearch(text);
    InitializeGrid();
    // The choice stays with its creature while that is found, or goes to the first.
    const int32_t place = Grid().GetGridElementIndex<const MonsterData*>(
        [chosen](const MonsterData* const& monster) { return monster == chosen; });
    SelectGridElement(std::max(place, 0), true);
}

std::optional<std::vector<std::any>> OstrelsGridController::GetGridElements() {
    std::vector<std::any> elements;
    const GameDataModule* const data = GameCore::GameData();
    const MonstersData* const monsters = data && _dataSource == Source::GameData ? data->Monsters() : nullptr;
    if (!monsters) return elements;
    for (const auto& monster : monsters->Items()) elements.emplace_back(static_cast<const MonsterData*>(monster.get()));
    return elements;
}

GridSortKey OstrelsGridController::Sort(const std::any& item) {
    return NameOf(ReadMonster(item));
}

bool OstrelsGridController::Filter(const std::any& item) {
    const MonsterData* const monster = ReadMonster(item);
    if (monster && !(monster->Enabled() && monster->IsEnabled)) return false;
    return _searchText.empty() || Engine::Characters::ForSearch(NameOf(monster)).find(_searchText) != std::string::npos;
}

}  // namespace Ostrels
