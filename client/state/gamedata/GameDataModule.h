/*
 * Owns the parsed game data and hands out const pointers into it. OnCreate raises the loading
 * flag, OnDependenciesReady starts the Load coroutine, and only a successful build lowers the flag
 * again. The named accessors go through Fragment, which picks a fragment of the one GameData by
 * its type. FindItem is the static way in for code that has no module at hand, and it also insists
 * that loading has finished.
 */
#pragma once
#include <future>
#include <string>

#include "client/state/gamedata/ClientFragments.h"
#include "client/state/gamedata/ItemPackages.h"
#include "engine/world/Tasks.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/IModule.h"
#include "simulation/data/ContentData.h"
#include "simulation/data/GameData.h"
#include "simulation/data/RulesData.h"
#include "simulation/kit/Asset.h"

namespace Ostrels {

/// Fetches the game-data document at the start and gives everybody its fragments, which are there and never change once
/// the module has finished loading.
class GameDataModule : public IModule {
public:
    // Online fetches the document from the address in the remote config, Offline parses the
    // configuration named "gameData".
    enum class DataMode : int32_t { Online = 0, Offline = 1 };

    // Inside a destructor the call resolves to this class's own Dispose. It waits for a running
    // build before the members that the build reads are destroyed.
    ~GameDataModule() override { Dispose(); }

    /// Null until a document has been obtained.
    const GameData* Data() const { return _data.get(); }
    // Empty until the remote config has been read; offline mode does not set it.
    const std::string& Version() const { return _version; }
    DataMode Mode() const { return _mode; }
    /// The timelines and animations that battles run on, as they were when the game data came.
    const std::shared_ptr<const SimKit::AssetDatabase>& AuthoredAssets() const { return _authoredAssets; }
    // Both halves are needed: before OnCreate the flag is down but there is no data, and during
    // the build there is data but the flag is still up.
    bool IsLoaded() const { return !_isLoading && _data; }

    // Null for a fragment that does not exist.
    const AbilitiesData* Abilities() const { return Fragment<AbilitiesData>(); }
    const MonstersData* Monsters() const { return Fragment<MonstersData>(); }
    const SkillsData* Skills() const { return Fragment<SkillsData>(); }
    const AccessoriesData* Accessories() const { return Fragment<AccessoriesData>(); }
    const MonstersLearnSetData* MonstersLearnSet() const { return Fragment<MonstersLearnSetData>(); }
    const EmotesData* Emotes() const { return Fragment<EmotesData>(); }
    // The type is qualified because the method of the same name hides it within the class.
    const Ostrels::ConditionalsData* ConditionalsData() const { return Fragment<Ostrels::ConditionalsData>(); }
    const ElementsData* Elements() const { return Fragment<ElementsData>(); }
    const TamersData* Tamers() const { return Fragment<TamersData>(); }
    const TamerSkillsData* TamersSkills() const { return Fragment<TamerSkillsData>(); }
    const StatusesData* Statuses() const { return Fragment<StatusesData>(); }
    const PracticeBattleBotsData* PracticeBattleBots() const { return Fragment<PracticeBattleBotsData>(); }
    const PracticeBattleBotsPresetsData* PracticeBattleBotsPresets() const {
        return Fragment<PracticeBattleBotsPresetsData>();
    }
    const ScenariosData* Scenarios() const { return Fragment<ScenariosData>(); }
    const StagesData* Stages() const { return Fragment<StagesData>(); }
    const ItemsData* Items() const { return Fragment<ItemsData>(); }
    const ItemPackagesData* ItemsPackages() const { return Fragment<ItemPackagesData>(); }
    const ItemGroupsData* ItemGroups() const { return Fragment<ItemGroupsData>(); }
    const AssetsData* Assets() const { return Fragment<AssetsData>(); }
    const MissionConfigsData* MissionConfigs() const { return Fragment<MissionConfigsData>(); }
    const LinksData* Links() const { return Fragment<LinksData>(); }
    const RaritiesConversionData* RaritiesConversion() const { return Fragment<RaritiesConversionData>(); }
    const GachasData* Gachas() const { return Fragment<GachasData>(); }
    // Two different fragments: this one is MonstersSkinsData, while SkinsData is reached through
    // SkinsInfo.
    const MonstersSkinsData* Skins() const { return Fragment<MonstersSkinsData>(); }
    const SkinsData* SkinsInfo() const { return Fragment<SkinsData>(); }
    const CarouselsData* Carousels() const { return Fragment<CarouselsData>(); }
    const SimServerData* SimServer() const { return Fragment<SimServerData>(); }

    // Null until Load has created the data. While the build is still running it already asks the
    // unfinished data, so a caller that may come early has to check IsLoaded first.
    template <class T>
    const T* Fragment() const {
        return _data ? _data->GetDataFragment<T>() : nullptr;
    }

    /// The item with that id in the running game; null while it has no game data or is loading it.
    template <class T>
    static const typename T::Item* FindItem(std::string_view id) {
        // The module may be absent altogether, which gives null, too. The check of IsLoaded keeps
        // callers away from data that is still being built.
        const auto* module = Core::GetModule<GameDataModule>();
        return module && module->IsLoaded() ? module->_data->FindItem<T>(id) : nullptr;
    }

    // Raised this early so that the module counts as loading while it still waits for its
    // dependencies, not only from the start of Load.
    void OnCreate() override { _isLoading = true; }
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    // The task is kept in a member, so it lasts beyond this call until Dispose resets it.
    void OnDependenciesReady() override { _load = Load(); }
    bool IsModuleLoading() override { return _isLoading; }

private:
    Engine::Task<> Load();
    Engine::Task<SharedJson> GetRemoteGameData();
    SharedJson GetLocalGameData() const;
    void CompareTimelines(const std::string& fingerprint) const;

    // The pointers that the accessors give out lead into this object and must not be used after
    // the module is gone.
    std::unique_ptr<GameData> _data;
    // Starts as an empty database instead of null, so it can be dereferenced before Load has run.
    std::shared_ptr<const SimKit::AssetDatabase> _authoredAssets = std::make_shared<SimKit::AssetDatabase>();
    DataTypeClasses _dataTypeClasses;
    // Valid from the start of the build until Load takes its result.
    std::future<bool> _building;
    // Stays true after a failed load, so IsModuleLoading goes on reporting true.
    bool _isLoading = false;
    std::string _version;
    DataMode _mode = DataMode::Online;
    Engine::Task<> _load;
};

}  // namespace Ostrels
