/*
 * Swaps one asset for another: LoadAny starts a load and a routine that waits for it, while older
 * handles stay in _operationHandles. Once the asset is there, the routine waits for the start
 * sequence, releases the older handles, runs the finish sequence and calls back. A new request
 * kills the routine of the one before it. _state, _lastAddressLoaded and the list of handles must
 * therefore change together.
 */
#include "client/assets/SingleAssetLoader.h"

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/services/Logger.h"
#include "framework/ui/loaders/AssetBundleUtils.h"

namespace Ostrels {

namespace {
constexpr size_t HeldWhileLoading = 2;  // besides the one that loads
}

void SingleAssetLoader::LoadAny(const std::string& address, std::type_index type, AnyCallback callback) {
    if (address == _lastAddressLoaded) {
        if (_state == State::Loading) return;
        const Engine::AssetValue held =
            _operationHandles.empty() ? Engine::AssetValue() : _operationHandles.back().Result();
        callback(held, CompleteLoadState::AlreadyLoaded);
        return;
    }
    // With three handles held, 3 - 2 = 1 is released and the new one makes three again, so a quick
    // run of requests cannot pile them up.
    if (_operationHandles.size() > HeldWhileLoading) ReleaseOldest(_operationHandles.size() - HeldWhileLoading);
    Initialize();
    const Engine::AssetHandle handle = Core::World()->Assets().Load(address, type);
    _operationHandles.push_back(handle);
    _lastAddressLoaded = address;
    ++_loadNumber;
    // _state still tells of the previous load here. A request that overtakes another does not
    // start the sequence again, and a first load has nothing to hide.
    if (_state == State::None && _operationHandles.size() > 1) SequenceExt::RunNotNull(_startLoadingSequence.Get());
    SequenceExt::FinishNotNull(_finishLoadingSequence.Get());
    _state = State::Loading;
    _loadRoutineRef.Kill();
    _loadRoutineRef = ContextObjectUtils::AddRoutine(
        Context::DefaultContextId, 0, CheckOperationStatus(handle, std::move(callback)), UpdateMode::Any);
}

// Both parameters are taken by value, because the coroutine must own them across its pauses.
Enumerator SingleAssetLoader::CheckOperationStatus(Engine::AssetHandle handle, AnyCallback callback) {
    while (handle.IsValid() && !handle.IsDone()) co_yield NextStep;
    if (handle.IsValid() && !handle.Succeeded()) {
        Logger::LogError("Failed to load asset with address: " + _lastAddressLoaded.value_or(""));
        SequenceExt::RunNotNull(_finishLoadingSequence.Get());
        _state = State::None;
        // Drops the failed handles but keeps those that succeeded, so what is shown stays loaded.
        std::erase_if(_operationHandles, [](const Engine::AssetHandle& held) {
            return !held.IsValid() || (held.IsDone() && !held.Succeeded());
        });
        handle.Release();
        // Whoever asks for it again from the callback gets a new try.
        _lastAddressLoaded.reset();
        callback({}, CompleteLoadState::Error);
        co_return;
    }
    while (SequenceExt::IsActiveNotNull(_startLoadingSequence.Get())) co_yield NextStep;
    // Keeps only the newest handle. The list is not empty here, since CancelLoading and Dispose
    // kill the routine before they clear it; with an empty list the subtraction would wrap.
    ReleaseOldest(_operationHandles.size() - 1);
    SequenceExt::RunNotNull(_finishLoadingSequence.Get());
    if (!handle.IsValid()) {
        _state = State::None;
        callback({}, CompleteLoadState::Error);
        co_return;
    }
    // If the callback of load 5 starts load 6, the numbers differ and the state stays Loading.
    const int load = _loadNumber;
    callback(handle.Result(), CompleteLoadState::Loaded);
    // The callback may have started the next one.
    if (load == _loadNumber) _state = State::None;
}

void SingleAssetLoader::ReleaseOldest(size_t count) {
    const auto end = _operationHandles.begin() + static_cast<std::ptrdiff_t>(count);
    const std::vector<Engine::AssetHandle> released(_operationHandles.begin(), end);
    _operationHandles.erase(_operationHandles.begin(), end);
    AssetBundleUtils::Dispose(released);
}

void SingleAssetLoader::CancelLoading() {
    if (_state == State::None) return;
    _loadRoutineRef.Kill();
    ReleaseOldest(_operationHandles.size());
    _lastAddressLoaded.reset();
    _state = State::None;
}

void SingleAssetLoader::Initialize() {
    if (_initialized || !Core::MonoObjects()) return;
    _initialized = true;
    Core::MonoObjects()->AddObject(*this);
}

void SingleAssetLoader::Dispose() {
    _loadRoutineRef.Kill();
    // The exchange clears the flag as it reads it, so the destructor's call after an explicit
    // Dispose does not remove the object twice.
    if (std::exchange(_initialized, false) && Core::MonoObjects()) Core::MonoObjects()->RemoveObject(*this);
    _lastAddressLoaded.reset();
    _state = State::None;
    ReleaseOldest(_operationHandles.size());
}

void AtlasAssetLoader::LoadAtlasSprite(const std::string& atlasAddress, const std::string& spriteName,
                                       Callback<Engine::Sprite> callback) {
    // Atlas "items" and sprite "coin" make the address "items[coin]".
    LoadAsset<Engine::Sprite>(
        atlasAddress + "[" + spriteName + "]", [=](std::shared_ptr<const Engine::Sprite> sprite, auto state) {
            if (state == CompleteLoadState::Error)
                Logger::LogError("Failed to load sprite " + spriteName + " from atlas " + atlasAddress);
            if (callback) callback(std::move(sprite), state);
        });
}

}  // namespace Ostrels
