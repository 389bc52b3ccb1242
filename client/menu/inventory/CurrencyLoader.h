#pragma once
#include <string>

#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Keeps the icon of one item in a container.
class CurrencyLoader {
public:
    ~CurrencyLoader() { Dispose(); }
    void SetItem(const std::string& id, Engine::SceneObject* container);
    void Dispose();

private:
    Engine::Ref<Engine::SceneObject> _instance;
};

/// Shows the icon of a currency that its author chose.
class CurrencyLoaderComponent : public MonoObject {
    ENGINE_CLASS(CurrencyLoaderComponent, MonoObject) {
        FIELD(_container, Engine::Required);
        FIELD(_itemKey, Engine::Required);
    }

public:
    void SetItem(int32_t key);

    void MonoAwake() override { SetItem(_itemKey); }
    void MonoDestroy() override { _currencyLoader.Dispose(); }

private:
    Engine::Ref<Engine::SceneObject> _container;
    int32_t _itemKey = 0;  // of the configuration ItemKeys
    CurrencyLoader _currencyLoader;
};

}  // namespace Ostrels
