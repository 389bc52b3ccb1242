#include "simulation/data/DataTypeClasses.h"

#include <atomic>

#include "simulation/battle/abilities/AbilityClasses.h"
#include "simulation/data/AbilityData.h"

namespace Ostrels {
namespace {

std::atomic<const DataTypeClasses*> instance{nullptr};

void AddGameDataClasses(DataTypeClasses& classes) {
    classes.Add<AbilitiesData>();
    classes.Add<AbilityTargetsData>();
    classes.Add<ConditionalsData>();
}

}  // namespace

const DataTypeClasses* DataTypeClasses::Instance() {
    return instance;
}

bool DataTypeClasses::Initialize(const std::vector<Source>& further) {
    if (instance) return instance == this;
    instance = this;
    try {
        AddGameDataClasses(*this);
        AddAbilityClasses(*this);
        for (const Source add : further) add(*this);
    } catch (const std::exception& error) {
        SimKit::Log::Exception(error.what());
        _fragments.clear();
        _items.clear();
        return false;
    }
    return true;
}

void DataTypeClasses::Dispose() {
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

}  // namespace Ostrels
