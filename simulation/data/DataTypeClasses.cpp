/*
 * Fills and serves the registry that turns class names from the game data into new objects.
 * Initialize publishes the registry through one shared pointer, then adds the classes listed here,
 * the ability classes and the further sources, in that order. CreateFragments and CreateItem
 * afterwards only call the stored factory functions, and Dispose withdraws the pointer and empties
 * both tables.
 */
#include "simulation/data/DataTypeClasses.h"

#include <atomic>

#include "simulation/data/ContentData.h"
#include "simulation/data/RulesData.h"
#include "simulation/rules/abilities/AbilityClasses.h"

namespace Ostrels {
namespace {

std::atomic<const DataTypeClasses*> instance{nullptr};

// The fold over the comma operator runs from left to right, so the order of the template arguments
// is the order in which the fragments are kept.
template <class... Classes>
void AddAll(DataTypeClasses& classes) {
    (classes.Add<Classes>(), ...);
}

void AddGameDataClasses(DataTypeClasses& classes) {
    AddAll<AbilitiesData, AbilityTargetsData, AccessoriesData, BattleConfigurationsData, BoostConfigurationsData,
           ConditionalsData, DamageConfigurationsData, ElementalAffinitiesData, ElementsData, EmotesData, MonstersData,
           MonstersLearnSetData, OstrelsLockedData, PracticeBattleBotsData, PracticeBattleBotsPresetsData,
           QueueConfigurationsData, ScenariosData, SkillsData, SkillTargetsData, StagesData, StatusesData,
           TamerSkillsData, TamersData, TraitsData>(classes);
    AddAll<AccessoryData, BattleConfigurationData, BoostConfigurationData, DamageConfigurationData,
           ElementalAffinityData, ElementData, EmoteData, MonsterData, MonsterLearnSetData, OstrelLockedData,
           PracticeBattleBotData, PracticeBattleBotsPresetData, QueueConfigurationData, ScenarioData, SkillData,
           SkillTargetData, StageData, Condition, Volatile, TamerSkillData, TamerData, TraitData>(classes);
}

}  // namespace

const DataTypeClasses* DataTypeClasses::Instance() {
    return instance;
}

bool DataTypeClasses::Initialize(const std::vector<Source>& further) {
    // One registry is in use at a time. A repeated call on that one adds nothing, as adding the
    // same classes again would throw for their names.
    if (instance) return instance == this;
    instance = this;
    try {
        AddGameDataClasses(*this);
        AddAbilityClasses(*this);
        for (const Source add : further) add(*this);
    } catch (const std::exception& error) {
        SimKit::Log::Exception(error.what());
        // Add throws at a name that is taken; what was added before it goes too, so that no
        // half-filled registry remains.
        _fragments.clear();
        _items.clear();
        return false;
    }
    return true;
}

void DataTypeClasses::Dispose() {
    // The destructor comes here as well: a registry that is not in use must not withdraw the one
    // that is.
    if (instance != this) return;
    instance = nullptr;
    _fragments.clear();
    _items.clear();
}

std::vector<std::unique_ptr<IGameDataFragment>> DataTypeClasses::CreateFragments() const {
    std::vector<std::unique_ptr<IGameDataFragment>> fragments;
    for (const Fragment& fragment : _fragments) fragments.push_back(fragment.Create());
    return fragments;
}

std::unique_ptr<GameDataFragmentItem> DataTypeClasses::CreateItem(std::string_view className) const {
    const auto found = _items.find(className);
    return found == _items.end() ? nullptr : found->second();
}

std::vector<std::string_view> DataTypeClasses::ItemClassNames() const {
    std::vector<std::string_view> names;
    for (const auto& [name, create] : _items) names.push_back(name);
    return names;
}

}  // namespace Ostrels
