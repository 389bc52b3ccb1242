// The grids from which the menus let the player choose.
#pragma once
#include "client/menu/cells/AccessoryGridElements.h"
#include "client/menu/cells/MonsterGridElements.h"
#include "client/menu/cells/SkillGridElements.h"
#include "client/menu/cells/TamerGridElements.h"
#include "engine/ui/InputField.h"
#include "framework/ui/widgets/BaseGridController.h"

namespace Ostrels {

namespace ItemGrids {
/// The player's items of one category, each a UserItemPtr.
std::vector<std::any> ListItems(const std::string& category);
std::string NameOf(const std::any& item);
}  // namespace ItemGrids

/// The player's items of one category, by name.
template <class TCell>
class ItemGridController : public BaseGridController<TCell> {
    ENGINE_CLASS(ItemGridController, BaseGridController<TCell>) {}

protected:
    virtual std::string GetItemCategory() const = 0;
    std::optional<std::vector<std::any>> GetGridElements() override { return ItemGrids::ListItems(GetItemCategory()); }
    GridSortKey Sort(const std::any& item) override { return ItemGrids::NameOf(item); }
    bool Filter(const std::any&) override { return true; }
};

class AccessoriesGridController : public ItemGridController<SelectableAccessoryGridElement> {
    ENGINE_CLASS(AccessoriesGridController, ItemGridController<SelectableAccessoryGridElement>) {}
    std::string GetItemCategory() const override { return "Accessories"; }
};
class SkillsGridController : public ItemGridController<SelectableSkillGridElement> {
    ENGINE_CLASS(SkillsGridController, ItemGridController<SelectableSkillGridElement>) {}
    std::string GetItemCategory() const override { return "Skills"; }
};
class TamersGridController : public ItemGridController<SelectableTamerGridElement> {
    ENGINE_CLASS(TamersGridController, ItemGridController<SelectableTamerGridElement>) {}
    std::string GetItemCategory() const override { return "Tamers"; }
};
class TamerSkillsGridController : public ItemGridController<SelectableTamerSkillGridElement> {
    ENGINE_CLASS(TamerSkillsGridController, ItemGridController<SelectableTamerSkillGridElement>) {}
    std::string GetItemCategory() const override { return "TamerSkills"; }
};

/// The player's teams in their order, each a TeamPtr.
class TeamsGridController : public BaseGridController<SelectableTeamGridElement> {
    ENGINE_CLASS(TeamsGridController, BaseGridController<SelectableTeamGridElement>) {}

protected:
    std::optional<std::vector<std::any>> GetGridElements() override;
    GridSortKey Sort(const std::any& item) override;
    bool Filter(const std::any&) override { return true; }
};

/// Creatures by name, each a const MonsterData*. A search box may narrow them down.
class OstrelsGridController : public BaseGridController<SelectableMonsterGridElement> {
public:
    /// Where the creatures come from: without the game data a subclass lists them.
    enum class Source : int32_t { None = 0, GameData = 1, TrainingCenter = 2 };

private:
    ENGINE_CLASS(OstrelsGridController, BaseGridController<SelectableMonsterGridElement>) {
        FIELD(_inputField);
        FIELD(_dataSource);
    }

public:
    void MonoAwake() override;

protected:
    std::optional<std::vector<std::any>> GetGridElements() override;
    GridSortKey Sort(const std::any& item) override;
    bool Filter(const std::any& item) override;
    bool CallSelectedOnSelectedCells() override { return true; }

private:
    void Search(const std::string& text);

    Engine::Ref<Engine::InputField> _inputField;
    Source _dataSource = Source::GameData;
    std::string _searchText;
};
constexpr std::pair<const char*, OstrelsGridController::Source> OstrelSourceNames[] = {
    {"None", OstrelsGridController::Source::None},
    {"GameData", OstrelsGridController::Source::GameData},
    {"TrainingCenter", OstrelsGridController::Source::TrainingCenter}};
constexpr auto& NamesOf(OstrelsGridController::Source) {
    return OstrelSourceNames;
}

}  // namespace Ostrels
