#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/drawing/Sprite.h"
#include "engine/world/AssetCatalogue.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/core/routines/Routines.h"
#include "framework/ui/sequences/Sequence.h"

namespace Ostrels {

/// Loads one asset at a time for a widget that shows one thing and swaps it. What is shown stays loaded until its
/// successor has arrived.
class SingleAssetLoader : public IContextObject {
public:
    enum class State : int32_t { None = 0, Loading = 1 };
    enum class CompleteLoadState : int32_t {
        Loaded = 0,
        AlreadyLoaded = 1,  // it is the one that is held
        Error = 2           // with no asset
    };
    template <class T>
    using Callback = std::function<void(std::shared_ptr<const T> asset, CompleteLoadState state)>;

    SingleAssetLoader() = default;
    ~SingleAssetLoader() override { Dispose(); }
    SingleAssetLoader(const SingleAssetLoader&) = delete;
    SingleAssetLoader& operator=(const SingleAssetLoader&) = delete;

    /// A second caller for an address that is still loading hears nothing. The callback of a load that another one
    /// overtakes never comes.
    template <class T>
    void LoadAsset(const std::string& address, Callback<T> callback) {
        LoadAny(address, typeid(T), [callback = std::move(callback)](const Engine::AssetValue& asset, auto state) {
            if (callback) callback(asset.As<T>(), state);
        });
    }
    bool IsLoading() const { return _state == State::Loading; }
    /// Lets go of everything, also of what is shown.
    void CancelLoading();
    void Dispose();

    /// Runs when a load starts while something is shown; the swap waits for its end.
    void SetStartLoadingSequence(Sequence* sequence) { _startLoadingSequence = sequence; }
    /// Runs when a load has ended, and is cut short by the next one.
    void SetFinishLoadingSequence(Sequence* sequence) { _finishLoadingSequence = sequence; }

    /// Makes it known to the framework; the first load does it.
    void Initialize();
    std::string GetInitialContextId() override { return "default"; }

protected:
    using AnyCallback = std::function<void(const Engine::AssetValue& asset, CompleteLoadState state)>;
    /// typeid(void) takes any type.
    void LoadAny(const std::string& address, std::type_index type, AnyCallback callback);

private:
    Enumerator CheckOperationStatus(Engine::AssetHandle handle, AnyCallback callback);
    void ReleaseOldest(size_t count);

    Engine::Ref<Sequence> _startLoadingSequence, _finishLoadingSequence;
    std::vector<Engine::AssetHandle> _operationHandles;  // oldest first
    State _state = State::None;
    RoutineRef _loadRoutineRef;
    int _loadNumber = 0;
    bool _initialized = false;
    std::optional<std::string> _lastAddressLoaded;
};

/// Shows one sprite of an atlas, whose sprites have their names in the catalogue as "atlas[sprite]".
class AtlasAssetLoader : public SingleAssetLoader {
public:
    void LoadAtlasSprite(const std::string& atlasAddress, const std::string& spriteName,
                         Callback<Engine::Sprite> callback);
};

}  // namespace Ostrels
