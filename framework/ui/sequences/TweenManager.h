// Runs tweens with the clock of whoever they belong to:
//
//     TweenExt::Run(Engine::Tween::Scale(&Owner(), {1.2f, 1.2f, 1}, 0.1f), this, UpdateMode::Any);
#pragma once
#include <cstdint>
#include <functional>
#include <memory>

#include "engine/tween/Tween.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/UpdatableGroup.h"

namespace Ostrels {

class TweenList;

/// A tween under management.
struct TweenHandler {
    Engine::TweenRef Tween;
    IContextObject* ContextObject = nullptr;
    /// Tells when a component is gone; empty for owners that are no engine objects.
    Engine::Ref<IContextObject> Component;
    TweenList* List = nullptr;
    int32_t Id = 0;

    TweenHandler(Engine::TweenRef tween, IContextObject* contextObject, TweenList& list);
    /// Leaves the tween as it is.
    void Kill() {}
    /// The tween is still this handler's and has not ended.
    bool IsRunning() const { return Tween->Id == Id && Tween->IsActive() && !Tween->IsComplete(); }
    bool IsOwnerGone() const { return _ownerIsComponent && !Component; }

    bool operator==(const TweenHandler& other) const { return Id == other.Id; }
    struct Hash {
        size_t operator()(const TweenHandler& handler) const { return std::hash<int32_t>()(handler.Id); }
    };

private:
    bool _ownerIsComponent = false;
};

/// The tweens of one phase.
class TweenList : public SharedIdUpdatable {
public:
    void Add(TweenHandler handler) { _tweens.Add(std::move(handler)); }
    void Clear() override { _tweens.Clear(); }
    void Update(float deltaTime);
    size_t Count() const { return _tweens.Count(); }

private:
    /// False when the tween has ended, or lost its owner: then it stays where it is.
    bool UpdateTweenHandler(const TweenHandler& handler, float deltaTime) const;

    UpdatableList<TweenHandler, TweenHandler::Hash> _tweens;
};

class TweenManager : public IModule, public UpdatableGroup<TweenList, TweenHandler, TweenHandler::Hash> {
public:
    static TweenManager* Instance();

    /// From now on only the manager advances the tween. Without an owner it follows game time.
    void AddTween(const Engine::TweenRef& tween, UpdateMode updateMode, IContextObject* contextObject);

    void OnCreate() override { Init(); }
    void Dispose() override { Clear(); }
    void ModuleUpdate(float deltaTime) override { Update().Update(deltaTime); }
    void ModuleFixedUpdate(float deltaTime) override { FixedUpdate().Update(deltaTime); }
    void ModuleLateUpdate(float deltaTime) override { LateUpdate().Update(deltaTime); }
    void ModuleEndOfFrameUpdate(float deltaTime) override { EndOfFrameUpdate().Update(deltaTime); }
};

namespace TweenExt {

/// Starts a tween that stands still with its owner's context and stops when the owner is destroyed; no callback comes
/// then. Kill the last one before you start the next on the same value.
template <class T>
std::shared_ptr<T> Run(std::shared_ptr<T> tween, IContextObject* contextObject, UpdateMode updateMode) {
    if (TweenManager* manager = TweenManager::Instance()) manager->AddTween(tween, updateMode, contextObject);
    return tween;
}

}  // namespace TweenExt

}  // namespace Ostrels
