/*
 * Keeps running tweens in one list per update phase and advances them with the time of their
 * owner's context. AddTween wraps a tween in a handler and picks the list; the list's Update
 * advances each handler and removes those that have ended, failed or lost their owner.
 */
#include "framework/ui/sequences/TweenManager.h"

#include "engine/world/Component.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/services/Logger.h"

namespace Ostrels {

TweenHandler::TweenHandler(Engine::TweenRef tween, IContextObject* contextObject, TweenList& list)
    : Tween(std::move(tween)),
      ContextObject(contextObject),
      Component(contextObject),
      List(&list),
      Id(static_cast<int32_t>(list.GetId())),
      _ownerIsComponent(static_cast<bool>(Component)) {}

void TweenList::Update(float deltaTime) {
    _tweens.Update([&](const TweenHandler& handler) {
        // Stays false when an exception cuts the call short, so a failing tween is removed instead
        // of failing again in each update.
        bool isRunning = false;
        Guarded([&] { isRunning = UpdateTweenHandler(handler, deltaTime); });
        if (!isRunning) _tweens.Remove(handler);
    });
}

bool TweenList::UpdateTweenHandler(const TweenHandler& handler, float deltaTime) const {
    if (!handler.IsRunning() || handler.IsOwnerGone()) return false;
    const MonoObjects* objects = Core::MonoObjects();
    // A tween without an owner uses the default context. When no context is found, false is
    // returned and the tween is dropped.
    const Context* context = !objects                ? nullptr
                             : handler.ContextObject ? objects->FindContext(*handler.ContextObject)
                                                     : objects->TryGetContext(Context::DefaultContextId);
    if (!context) return false;
    // A list in mode Any keeps the time passed in; the others take that of the context, so tweens
    // in one list can advance by different amounts.
    if (UpdateMode != UpdateMode::Any) {
        deltaTime = UpdateMode == UpdateMode::FixedUpdate ? context->GetFixedDeltaTime() : context->GetDeltaTime();
    }
    try {
        handler.Tween->Advance(deltaTime, Core::Time()->UnscaledDeltaTime());
    } catch (const std::exception& exception) {
        if (handler.ContextObject && !handler.IsOwnerGone()) {
            const auto* component = dynamic_cast<const Engine::Component*>(handler.ContextObject);
            Logger::LogError("TweenManager: Error updating tween for context object: " +
                             (component ? component->Describe() : "") + " - " + exception.what());
        }
        // Passed on after logging, so that Update still sees the failure.
        throw;
    }
    // Asked again because Advance may have ended the tween, which then leaves the list in the same
    // update.
    return handler.IsRunning();
}

TweenManager* TweenManager::Instance() {
    return Core::GetModule<TweenManager>();
}

// Any mode without a list of its own, including Any, ends up in the Update list.
void TweenManager::AddTween(const Engine::TweenRef& tween, UpdateMode updateMode, IContextObject* contextObject) {
    TweenList& list = updateMode == UpdateMode::FixedUpdate        ? FixedUpdate()
                      : updateMode == UpdateMode::LateUpdate       ? LateUpdate()
                      : updateMode == UpdateMode::EndOfFrameUpdate ? EndOfFrameUpdate()
                                                                   : Update();
    TweenHandler handler(tween, contextObject, list);
    tween->Id = handler.Id;
    list.Add(std::move(handler));
}

}  // namespace Ostrels
