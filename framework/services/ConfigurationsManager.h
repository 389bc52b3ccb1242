#pragma once
#include <memory>
#include <typeindex>
#include <unordered_map>

#include "framework/core/IModule.h"

namespace Ostrels {

/// A configuration that prepares itself when it is registered.
class IConfigurationInitializer {
public:
    virtual ~IConfigurationInitializer() = default;
    virtual void OnInitialize() = 0;
};

/// Finds local configurations by their exact type. Of two of one type the first counts.
class ConfigurationsManager : public IModule {
public:
    template <class T>
    void AddConfiguration(std::shared_ptr<T> configuration) {
        if constexpr (std::is_base_of_v<IConfigurationInitializer, T>) configuration->OnInitialize();
        _configurations.emplace(typeid(T), std::move(configuration));
    }
    template <class T>
    bool TryGetConfiguration(std::shared_ptr<const T>& configuration) const {
        const auto found = _configurations.find(typeid(T));
        configuration = found == _configurations.end() ? nullptr : std::static_pointer_cast<const T>(found->second);
        return configuration != nullptr;
    }

    void OnCreate() override {}
    void Dispose() override { _configurations.clear(); }

private:
    std::unordered_map<std::type_index, std::shared_ptr<const void>> _configurations;
};

}  // namespace Ostrels
