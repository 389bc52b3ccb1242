#pragma once
#include <string>
#include <vector>

#include "framework/core/assets/NamedIds.h"
#include "framework/services/ConfigurationsManager.h"

namespace Ostrels {

/// A configuration that maps ids to names. Each table of the game is a class of its own, found by its type:
///
///     class ItemTypes : public DictionaryTableAsset { ENGINE_CLASS(ItemTypes, DictionaryTableAsset) {} };
class DictionaryTableAsset : public IConfigurationInitializer {
    ENGINE_RECORD(DictionaryTableAsset) { FIELD(_collection); }

public:
    const std::vector<NamedIds::Item>& List() const { return _collection.List(); }
    bool TryGetValue(int32_t id, std::string& name) const { return _collection.TryGetName(id, name); }

    void OnInitialize() override { _collection.Init(); }

protected:
    DictionaryTableAsset() = default;
    explicit DictionaryTableAsset(NamedIds collection) : _collection(std::move(collection)) {}

private:
    NamedIds _collection;
};

}  // namespace Ostrels
