/*
 * Fills the stat lines of creatures, presets and accessories. OstrelStatsContainer holds either a
 * creature or a preset and passes it to each of its rows; AccessoryStatsUI gives its rows an item
 * and one stat each. A GeneralStatsUI row then shows either one stat or the elements, depending on
 * _isStat, and writes through the small setters of BaseStatUI, which put up with unset widgets.
 * Icons arrive through loader callbacks, apart from the text.
 */
#include "client/menu/panels/StatPanels.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/TextColors.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"

namespace Ostrels {
namespace {

// Only the sign of the change picks the colour; the text is never altered to show its size, and a
// change of 0 leaves it plain.
std::string Coloured(const std::string& text, int32_t change) {
    if (change == 0) return text;
    return TextColors::GetTextWitColorAndPercentageSize(text, change > 0 ? "stat_positive" : "stat_negative", 100, {});
}

}  // namespace

// --- One line ---

void BaseStatUI::ShowIcon(const Engine::Ref<Engine::Image>& icon, const Engine::SpriteRef& sprite) {
    if (!icon) return;
    icon->SetSprite(sprite);
    // A null sprite switches the image off, and the next real one switches it on again.
    icon->SetEnabled(sprite != nullptr);
}

void BaseStatUI::UpdateText(const std::string& value) {
    // Text and second icon exclude each other here, so a second icon has to be set after this call
    // or it is lost.
    UpdateSecondIcon(nullptr);
    if (!_value) return;
    _value->SetEnabled(true);
    _value->SetText(value);
}

void BaseStatUI::HideText() {
    if (_value) _value->SetEnabled(false);
}

void BaseStatUI::UpdateTile(const std::string& title) {
    if (_title) _title->SetText(title);
}

// Clears the icons and the value but leaves the title standing.
void BaseStatUI::Reset() {
    UpdateFirstIcon(nullptr);
    UpdateSecondIcon(nullptr);
    if (_value) _value->SetText("");
}

// Reckons with the preset selected in the training center, or with a base of 0 if there is none.
// The order counts: the accessory first gives a new base, and the modifier is worked out from that
// new base and not from the creature's own.
void BaseStatUI::GetAccessoryStat(const AccessoryData& accessory, int32_t& modifiedValue, int32_t& newBaseValue) const {
    const auto* const trainingCenter = GameCore::TrainingCenter();
    const UserMonsterPresetPtr preset = trainingCenter ? trainingCenter->GetSelectedPreset() : nullptr;
    const int32_t base = preset ? MonsterDataExt::GetStat(preset->Monster(), _stat) : 0;
    newBaseValue = AccessoryExt::GetBaseStat(accessory, base, _stat);
    modifiedValue = AccessoryExt::GetStatModifier(accessory, newBaseValue, _stat);
}

// --- A stat or the elements ---

void GeneralStatsUI::Setup(const MonsterData* monsterData) {
    _monsterData = monsterData;
    _preset = nullptr;
    Initialize();
}

void GeneralStatsUI::Setup(const UserMonsterPresetPtr& preset) {
    _preset = preset;
    // The creature is stored besides the preset because UpdateElements reads only _monsterData.
    _monsterData = preset ? &preset->Monster() : nullptr;
    preset ? Initialize() : Reset();
}

void GeneralStatsUI::Setup(const UserItemPtr& item, StatType statType) {
    _item = item;
    // Has to be set before Initialize, which picks the icon, the title and the value by it.
    _stat = statType;
    _monsterData = nullptr;
    _preset = nullptr;
    Initialize();
}

void GeneralStatsUI::MonoDestroy() {
    _firstIconLoader.Dispose();
    _secondIconLoader.Dispose();
}

void GeneralStatsUI::Initialize() {
    if (!_isStat) return UpdateElements();
    UpdateStatIcon();
    UpdateStat();
}

// The member pointer lets one function serve both icons. After an error the icon stays as it was.
// The callback holds a bare this and must not run once the component is gone; MonoDestroy disposes
// of both loaders.
void GeneralStatsUI::LoadIcon(AtlasAssetLoader& loader, const std::string& name,
                              void (BaseStatUI::*show)(const Engine::SpriteRef&)) {
    loader.LoadAtlasSprite("GeneralAtlas", name, [this, show](const Engine::SpriteRef& sprite, auto state) {
        if (state != SingleAssetLoader::CompleteLoadState::Error) (this->*show)(sprite);
    });
}

void GeneralStatsUI::UpdateStatIcon() {
    LoadIcon(_firstIconLoader, "general_stats_" + std::string(GetKey(_stat)) + "_icon", &BaseStatUI::UpdateFirstIcon);
}

int32_t GeneralStatsUI::GetStat(const MonsterData& monsterData) const {
    return MonsterDataExt::GetStat(monsterData, _stat);
}

int32_t GeneralStatsUI::GetStat(const UserMonsterPreset& preset) const {
    int32_t base = 0, modifier = 0;
    // The call demands both out values, but only the returned total is used here.
    return preset.GetStatWithAccessories(_stat, base, modifier);
}

std::string GeneralStatsUI::GetStatString(const UserMonsterPreset& preset) const {
    int32_t base = 0, modifier = 0;
    const int32_t sum = preset.GetStatWithAccessories(_stat, base, modifier);
    // Shows the total and colours it by the modifier: a total of 120 with a modifier of 20 reads
    // "120" in the positive colour.
    return Coloured(std::to_string(sum), modifier);
}

void GeneralStatsUI::ShowStat(const std::string& text, std::optional<int32_t> length) {
    UpdateTile(LocalizationKeys::GetStatTranslation(_stat));
    UpdateText(text);
    // An accessory passes no length, as it shows a change and not a total, so the bar keeps its
    // value.
    if (_bar && length) _bar->SetValue(static_cast<float>(*length));
}

void GeneralStatsUI::UpdateStat() {
    const AccessoryData* accessory = nullptr;
    // The first source that fits wins: an accessory item, then the preset, then the bare creature.
    if (_item && UserItemExtensions::TryGetAccessoryData(*_item, accessory)) {
        int32_t change = 0, base = 0;
        GetAccessoryStat(*accessory, change, base);
        // Only the plus sign needs adding, since to_string writes the minus: 15 gives "+15", -5
        // gives "-5" and 0 gives an uncoloured "0".
        ShowStat(Coloured((change > 0 ? "+" : "") + std::to_string(change), change));
    } else if (_preset) {
        ShowStat(GetStatString(*_preset), GetStat(*_preset));
    } else if (_monsterData) {
        ShowStat(std::to_string(GetStat(*_monsterData)), GetStat(*_monsterData));
    }
}

void GeneralStatsUI::UpdateElements() {
    if (!_monsterData || _monsterData->Elements.empty()) return Reset();
    UpdateTile(LocalizationKeys::GetStatTranslation("elements"));
    _firstIconLoader.SetStartLoadingSequence(_firstIconStartLoadSequence.Get());
    _firstIconLoader.SetFinishLoadingSequence(_firsIconFinishLoadSequence.Get());
    _secondIconLoader.SetStartLoadingSequence(_secondIconStartLoadSequence.Get());
    _secondIconLoader.SetFinishLoadingSequence(_secondIconFinishLoadSequence.Get());
    // Must come before the icons are loaded, because UpdateText also removes the second icon.
    UpdateText("");
    const auto iconOf = [](const std::string& element) { return "general_" + element + "_icon"; };
    const std::vector<std::string>& elements = _monsterData->Elements;
    LoadIcon(_firstIconLoader, iconOf(elements.front()), &BaseStatUI::UpdateFirstIcon);
    // A creature with a single element shows its icon twice; elements after the second are not
    // shown.
    LoadIcon(_secondIconLoader, iconOf(elements.size() > 1 ? elements[1] : elements[0]), &BaseStatUI::UpdateSecondIcon);
}

// --- Several lines ---

void AccessoryStatsUI::UpdateStats(const UserItemPtr& item, const AccessoryData&) {
    constexpr StatType stats[] = {StatType::Attack, StatType::Defense, StatType::Speed, StatType::HP, StatType::SP};
    // Rows and stats are paired by position, and the shorter list sets the limit: three rows show
    // Attack, Defense and Speed.
    const size_t count = std::min(std::size(stats), _accessoriesStats.size());
    for (size_t i = 0; i < count; ++i) {
        _accessoriesStats[i]->Setup(item, stats[i]);
        _accessoriesStats[i]->Owner().SetActive(true);
    }
    ShowStats(count > 0);
}

void OstrelStatsContainer::MonoAwake() {
    auto* const trainingCenter = GameCore::TrainingCenter();
    if (!trainingCenter) return;
    _editListener = trainingCenter->RegisterOnUpdatePreset([this](const UserMonsterPresetPtr& preset) {
        // Compares pointers, so only an update of the very preset shown here refreshes the rows.
        if (preset && preset == _preset) UpdateStats();
    });
}

void OstrelStatsContainer::OnUIUpdateCustomData(std::any& customData) {
    // Data of a type that neither cast below knows leaves the rows cleared.
    Reset();
    if (const auto* const monster = std::any_cast<const MonsterData*>(&customData)) UpdateMonster(*monster);
    if (const auto* const preset = std::any_cast<UserMonsterPresetPtr>(&customData)) UpdatePreset(*preset);
}

void OstrelStatsContainer::UpdateMonster(const MonsterData* monster) {
    _monster = monster;
    // Only one source may be set at a time: UpdateStats prefers the preset, so a leftover one
    // would hide the new creature.
    _preset = nullptr;
    UpdateStats();
}
void OstrelStatsContainer::UpdateMonster(const std::string& ostrelKey) {
    UpdateMonster(GameDataModule::FindItem<MonstersData>(ostrelKey));
}
void OstrelStatsContainer::UpdatePreset(const UserMonsterPresetPtr& preset) {
    _preset = preset;
    _monster = nullptr;
    UpdateStats();
}

void OstrelStatsContainer::UpdateStats() {
    for (const auto& row : _stats) _preset ? row->Setup(_preset) : row->Setup(_monster);
}

void OstrelStatsContainer::Reset() {
    _monster = nullptr;
    _preset = nullptr;
    for (const auto& row : _stats) row->Reset();
}

}  // namespace Ostrels
