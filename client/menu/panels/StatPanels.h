// Stats of a creature, of a preset with its accessories, and what an accessory would do to them.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "client/assets/SingleAssetLoader.h"
#include "client/state/user/UserItem.h"
#include "client/state/user/UserMonsterPreset.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

class AccessoryData;

constexpr std::pair<const char*, StatType> StatTypeNames[] = {
    {"None", StatType::None},   {"Attack", StatType::Attack}, {"Defense", StatType::Defense},
    {"Speed", StatType::Speed}, {"HP", StatType::HP},         {"SP", StatType::SP}};
constexpr auto& NamesOf(StatType) {
    return StatTypeNames;
}

/// One line of a panel: icons, title and value.
class BaseStatUI : public UIContent {
    ENGINE_CLASS(BaseStatUI, UIContent) {
        FIELD(_icon);
        FIELD(_icon2);
        FIELD(_title);
        FIELD(_value);
        FIELD(_stat);
    }

public:
    /// Shows the value in place of the second icon.
    void UpdateText(const std::string& value);
    void HideText();
    void UpdateTile(const std::string& title);
    // An icon without a sprite is not seen.
    void UpdateFirstIcon(const Engine::SpriteRef& sprite) { ShowIcon(_icon, sprite); }
    void UpdateSecondIcon(const Engine::SpriteRef& sprite) { ShowIcon(_icon2, sprite); }
    void Reset();

    /// What an accessory does to the selected preset of the training center: the stat's base with it, and what comes on
    /// top.
    void GetAccessoryStat(const AccessoryData& accessory, int32_t& modifiedValue, int32_t& newBaseValue) const;

protected:
    StatType _stat = StatType::None;

private:
    static void ShowIcon(const Engine::Ref<Engine::Image>& icon, const Engine::SpriteRef& sprite);

    Engine::Ref<Engine::Image> _icon, _icon2;
    Engine::Ref<Engine::Text> _title, _value;
};

/// A stat, or the elements of a creature. What it was given stays; an item goes before a preset, and that before a
/// creature.
class GeneralStatsUI : public BaseStatUI {
    ENGINE_CLASS(GeneralStatsUI, BaseStatUI) {
        FIELD(_isStat);
        FIELD(_firstIconStartLoadSequence);
        FIELD(_firsIconFinishLoadSequence);
        FIELD(_secondIconStartLoadSequence);
        FIELD(_secondIconFinishLoadSequence);
        FIELD(_bar);
    }

public:
    void Setup(const MonsterData* monsterData);
    /// Null resets it.
    void Setup(const UserMonsterPresetPtr& preset);
    void Setup(const UserItemPtr& item, StatType statType);
    /// Shows what it has.
    void Initialize();

    int32_t GetStat(const MonsterData& monsterData) const;
    int32_t GetStat(const UserMonsterPreset& preset) const;
    std::string GetStatString(const UserMonsterPreset& preset) const;

    void MonoDestroy() override;

private:
    void UpdateStatIcon();
    void UpdateStat();
    void UpdateElements();
    void ShowStat(const std::string& text, std::optional<int32_t> length = {});
    void LoadIcon(AtlasAssetLoader& loader, const std::string& name,
                  void (BaseStatUI::*show)(const Engine::SpriteRef&));

    bool _isStat = true;
    Engine::Ref<Sequence> _firstIconStartLoadSequence, _firsIconFinishLoadSequence;
    Engine::Ref<Sequence> _secondIconStartLoadSequence, _secondIconFinishLoadSequence;
    Engine::Ref<Engine::Slider> _bar;  // shows the value
    const MonsterData* _monsterData = nullptr;
    UserMonsterPresetPtr _preset;
    UserItemPtr _item;
    AtlasAssetLoader _firstIconLoader, _secondIconLoader;
};

/// What an accessory does to each stat.
class AccessoryStatsUI : public MonoObject {
    ENGINE_CLASS(AccessoryStatsUI, MonoObject) {
        FIELD(_accessoriesStatsContainer, Engine::Required);
        FIELD(_accessoriesStats);
    }

public:
    void UpdateStats(const UserItemPtr& item, const AccessoryData& accessoryData);
    void ShowStats(bool show) { _accessoriesStatsContainer->SetActive(show); }

private:
    Engine::Ref<Engine::SceneObject> _accessoriesStatsContainer;
    std::vector<Engine::Ref<GeneralStatsUI>>
        _accessoriesStats;  // for attack, defence, speed, HP and SP, as far as it goes
};

/// All stats of a creature or a preset. As part of a screen it shows what the screen was opened with, and follows the
/// edits of a preset.
class OstrelStatsContainer : public UIContent {
    ENGINE_CLASS(OstrelStatsContainer, UIContent) { FIELD(_stats); }

public:
    void UpdateMonster(const MonsterData* monster);
    void UpdateMonster(const std::string& ostrelKey);
    void UpdatePreset(const UserMonsterPresetPtr& preset);
    void UpdateStats();
    void Reset();

    void MonoAwake() override;

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    std::vector<Engine::Ref<GeneralStatsUI>> _stats;
    const MonsterData* _monster = nullptr;
    UserMonsterPresetPtr _preset;
    Engine::Subscription _editListener;
};

}  // namespace Ostrels
