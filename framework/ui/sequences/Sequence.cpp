/*
 * Runs transitions and passes on their end. Run marks a sequence as running and calls OnRun;
 * Finish clears the mark, calls OnFinish and then the subscribers, each for this one time.
 * SequenceList builds on this: its sequential mode chains the members by subscribing each to the
 * end of the one before, and its update finishes the list when no member is active.
 */
#include "framework/ui/sequences/Sequence.h"

#include <algorithm>

#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

using PlainCallback = void (*)(Sequence&, Engine::Object*);

/// The function behind a callback that is nothing more; null for one with a state of its own.
PlainCallback PlainFunctionOf(const Sequence::FinishCallback& callback) {
    // The target matches only a stored pointer of exactly this type, so lambdas give null and are
    // not checked for duplicates.
    const auto* function = callback.target<PlainCallback>();
    return function ? *function : nullptr;
}

void RunContext(Sequence&, Engine::Object* next) {
    static_cast<Sequence*>(next)->Run();
}

}  // namespace

void Sequence::Run() {
    if (_running) return;
    _running = true;
    OnRun();
}

void Sequence::Finish() {
    if (!_running) return;
    // Cleared first, so a nested Finish returns at once and a callback may run the sequence again.
    _running = false;
    OnFinish();
    // The list is emptied before the calls; a callback that subscribes again waits for the next
    // finish and does not disturb this loop.
    for (const FinishAction& action : std::exchange(_onFinishActions, {})) {
        // HasContext tells a context that has been destroyed from one that was null from the
        // start.
        if (action.HasContext && !action.Context) continue;
        Guarded([&] { action.Callback(*this, action.Context.Get()); }, this);
    }
}

void Sequence::SubscribeToOnFinish(Engine::Object* context, FinishCallback callback) {
    const PlainCallback function = PlainFunctionOf(callback);
    const bool isKnown = function && std::ranges::any_of(_onFinishActions, [function](const FinishAction& action) {
                             return PlainFunctionOf(action.Callback) == function;
                         });
    if (!isKnown) _onFinishActions.push_back({std::move(callback), context, context != nullptr});
}

void SequenceExt::RunNotNull(Sequence* sequence) {
    if (sequence) sequence->Run();
}
void SequenceExt::FinishNotNull(Sequence* sequence) {
    if (sequence) sequence->Finish();
}
bool SequenceExt::IsFinishNotNull(const Sequence* sequence) {
    return !IsActiveNotNull(sequence);
}
bool SequenceExt::IsActiveNotNull(const Sequence* sequence) {
    return sequence && sequence->IsActive();
}
void SequenceExt::SubscribeToOnFinishNotNull(Sequence* sequence, Engine::Object* context,
                                             Sequence::FinishCallback callback) {
    if (sequence) sequence->SubscribeToOnFinish(context, std::move(callback));
}

void SequenceList::OnRun() {
    // An empty list remains active until MonoUpdate, where no member is active, and ends there.
    if (_sequences.empty()) return;
    if (_mode == Mode::Simultaneous) {
        for (const auto& sequence : _sequences) SequenceExt::RunNotNull(sequence.Get());
        return;
    }
    SequenceExt::RunNotNull(_sequences.front().Get());
    for (size_t i = 0; i + 1 < _sequences.size(); i++) {
        Sequence* const next = _sequences[i + 1].Get();
        if (next) SequenceExt::SubscribeToOnFinishNotNull(_sequences[i].Get(), next, &RunContext);
    }
}

// In order: each one that ends starts the next, which then ends in its turn.
void SequenceList::OnFinish() {
    for (const auto& sequence : _sequences) SequenceExt::FinishNotNull(sequence.Get());
}

void SequenceList::MonoUpdate(float) {
    const auto isActive = [](const auto& sequence) { return SequenceExt::IsActiveNotNull(sequence.Get()); };
    if (IsActive() && std::ranges::none_of(_sequences, isActive)) Finish();
}

}  // namespace Ostrels
