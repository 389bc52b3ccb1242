// Cells that show a creature or a skin by its portrait.
#pragma once
#include "client/menu/grids/EquipRecords.h"
#include "framework/ui/widgets/SelectableUIElement.h"

namespace Ostrels {

class MonsterData;
class UserMonsterPreset;

/// Takes a const MonsterData* or a UserMonsterPresetPtr. A creature without a preset shows a lock; it can be looked at
/// all the same.
class SelectableMonsterGridElement : public SelectableUIElement {
    ENGINE_CLASS(SelectableMonsterGridElement, SelectableUIElement) {
        FIELD(_lockImage);
        FIELD(_name);
        FIELD(_elements);
    }

public:
    const MonsterData* Data = nullptr;

    void UpdateMonsterPortrait(const MonsterData& monsterData);
    void UpdateMonsterPortrait(const UserMonsterPreset& preset);

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    void ShowPortraitOf(const std::string& assetId, const MonsterData& monster);
    void ShowLock();

    Engine::Ref<Engine::SceneObject> _lockImage;
    Engine::Ref<Engine::Text> _name;                    // always there, unlike the text that stands in for a portrait
    std::vector<Engine::Ref<Engine::Image>> _elements;  // of the creature, in order
};

/// Takes an EquipSkin, a UserItemPtr or a UserMonsterPresetPtr.
class SelectableSkinGridElement : public SelectableUIElement {
    ENGINE_CLASS(SelectableSkinGridElement, SelectableUIElement) { FIELD(_name); }

public:
    /// An EquipSkin.
    std::any GetData() override { return _equipSkin; }

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    void ShowPortraitOf(const std::string& assetId);
    void ShowSkin(const UserItem& skin);

    Engine::Ref<Engine::Text> _name;
    EquipSkin _equipSkin;
};

}  // namespace Ostrels
