// Grids of what can go into the selected slot of the preset that is edited. They stand on what the slot holds, and a
// choice changes the preset.
#pragma once
#include "client/GameCore.h"
#include "client/assets/AssetLoaderComponents.h"
#include "client/menu/cells/MonsterGridElements.h"
#include "client/menu/cells/SkillGridElements.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "framework/ui/navigation/UIContentInterfaces.h"
#include "framework/ui/widgets/BaseGridController.h"

namespace Ostrels {

namespace TrainingCenterGrids {
template <class TRecord>
std::vector<std::any> ListItems(const std::string& category);
/// The player's items of that category, and the offer to empty the slot.
template <>
std::vector<std::any> ListItems<EquipItem>(const std::string& category);
/// One of each skin that fits the edited creature, and its own look.
template <>
std::vector<std::any> ListItems<EquipSkin>(const std::string& category);
/// EquipSkillPtrs: all that the edited creature can learn, and the offer to empty the slot.
std::vector<std::any> ListSkills();

/// Of an accessory every copy stands for itself; all copies of a skin look the same.
inline bool StandsFor(const EquipItem& entry, const UserItem& item) {
    return entry.UserItem->Id == item.Id;
}
inline bool StandsFor(const EquipSkin& entry, const UserItem& item) {
    return entry.UserItem->ItemId == item.ItemId;
}

/// None for an item without a definition.
GridSortKey NameOf(const UserItem& item);
/// Learned skills first, then energy before the other elements, common before rare, and by name.
std::string SortKeyOf(const EquipSkill& skill);
}  // namespace TrainingCenterGrids

/// What the three kinds have in common. TRecord is what the grid lists.
template <class TCell, class TRecord>
class TrainingCenterGridController : public BaseGridController<TCell>, public IUIContent {
    ENGINE_CLASS(TrainingCenterGridController, BaseGridController<TCell>) {
        FIELD(_jumpToSelectedOnStart);
        FIELD(_scrollToSelected);
    }

public:
    void OnUIContentInitialized(const InitializationData&) override {
        TrainingCenterModule& trainingCenter = *GameCore::TrainingCenter();
        _skillSlotListener = trainingCenter.RegisterOnSelectSkillSlot([this](int32_t) { OnSelectItem(); });
        _accessorySlotListener = trainingCenter.RegisterOnSelectAccessorySlot([this](int32_t) { OnSelectItem(); });
        this->SetOnSelectAction([this](TCell& cell) {
            const std::any data = cell.GetData();
            OnSelectGridElement(std::any_cast<TRecord>(&data), cell.Index());
        });
        this->InitializeGrid();
        SelectAtStart();
    }
    void OnUIContentUpdateCustomData(std::any&) override {}
    void OnUIContentWillUpdateCustomData() override {}

protected:
    using Found = std::function<bool(const TRecord&)>;

    /// Null when the cell showed something else.
    virtual void OnSelectGridElement(const TRecord* item, int32_t index) = 0;
    /// Finds what the selected slot holds now, or the offer to empty it.
    virtual Found SearchSelected() = 0;
    virtual void SelectAtStart() = 0;
    bool Filter(const std::any&) override { return true; }
    bool CallSelectedOnSelectedCells() override { return true; }

    bool _jumpToSelectedOnStart = true;
    bool _scrollToSelected = false;

private:
    void OnSelectItem() {
        constexpr float duration = 0.15f;
        if (!_scrollToSelected) return;
        this->template ScrollTo<TRecord>(SearchSelected(), true, duration, Engine::Ease::Linear, GridAlignment::Upper);
    }

    Engine::Subscription _skillSlotListener, _accessorySlotListener;
};

/// Items of one category: EquipItems for a slot, or EquipSkins for the creature itself.
template <class TCell, class TRecord>
class TrainingCenterItemGridController : public TrainingCenterGridController<TCell, TRecord> {
    using Base = TrainingCenterGridController<TCell, TRecord>;
    ENGINE_CLASS(TrainingCenterItemGridController, Base) {}

protected:
    virtual UserItemPtr GetSelectedItem() = 0;
    virtual std::string GetItemCategory() = 0;

    std::optional<std::vector<std::any>> GetGridElements() override {
        return TrainingCenterGrids::ListItems<TRecord>(GetItemCategory());
    }
    GridSortKey Sort(const std::any& item) override {
        const auto* const entry = std::any_cast<TRecord>(&item);
        return entry ? TrainingCenterGrids::NameOf(*entry->UserItem) : GridSortKey("");
    }
    typename Base::Found SearchSelected() override {
        const UserItemPtr selected = GetSelectedItem();
        return [selected = selected ? selected : UserItem::DEFAULT()](const TRecord& entry) {
            return TrainingCenterGrids::StandsFor(entry, *selected);
        };
    }
    void SelectAtStart() override {
        if (this->_jumpToSelectedOnStart && GetSelectedItem()) {
            this->template JumpTo<TRecord>(SearchSelected(), true, GridAlignment::Upper);
        }
    }
};
template <class TCell>
using TrainingCenterEquipItemGridController = TrainingCenterItemGridController<TCell, EquipItem>;
template <class TCell>
using TrainingCenterUserItemGridController = TrainingCenterItemGridController<TCell, EquipSkin>;

/// Skills that the edited creature can learn.
template <class TCell>
class TrainingCenterEquipSkillGridController : public TrainingCenterGridController<TCell, EquipSkillPtr> {
    using Base = TrainingCenterGridController<TCell, EquipSkillPtr>;
    ENGINE_CLASS(TrainingCenterEquipSkillGridController, Base) {}

protected:
    virtual EquipSkillPtr GetSelectedItem() = 0;

    std::optional<std::vector<std::any>> GetGridElements() override { return TrainingCenterGrids::ListSkills(); }
    GridSortKey Sort(const std::any& item) override {
        const auto* const skill = std::any_cast<EquipSkillPtr>(&item);
        return skill && *skill ? TrainingCenterGrids::SortKeyOf(**skill) : "";
    }
    typename Base::Found SearchSelected() override {
        return [selected = GetSelectedItem()](const EquipSkillPtr& skill) {
            return selected && skill->Id == selected->Id && (skill->Learned() || skill->Key.empty());
        };
    }
    void SelectAtStart() override {
        const EquipSkillPtr selected = GetSelectedItem();
        if (!selected || !selected->Learned()) {
            this->SelectGridElement(0, true);
        } else if (this->_jumpToSelectedOnStart) {
            this->template JumpTo<EquipSkillPtr>(SearchSelected(), true, GridAlignment::Middle);
        } else {
            this->template SelectGridElement<EquipSkillPtr>(SearchSelected(), true);
        }
    }
};

/// Puts the chosen skin on the edited preset and on the model beside the grid.
class SkinsGridController : public TrainingCenterUserItemGridController<SelectableSkinGridElement> {
    ENGINE_CLASS(SkinsGridController, TrainingCenterUserItemGridController<SelectableSkinGridElement>) {
        FIELD(_monsterUIModelAssetLoader);
    }

protected:
    GridSortKey Sort(const std::any& item) override;
    void OnSelectGridElement(const EquipSkin* skin, int32_t index) override;
    UserItemPtr GetSelectedItem() override { return GameCore::TrainingCenter()->GetSelectedSkin(); }
    std::string GetItemCategory() override { return "Skins"; }

private:
    Engine::Ref<MonsterUIModelAssetLoaderComponent> _monsterUIModelAssetLoader;
};

}  // namespace Ostrels
