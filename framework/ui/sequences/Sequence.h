// Authored transitions: the show, hide and change animations of screens.
#pragma once
#include <functional>
#include <utility>
#include <vector>

#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Starts, ends, and tells who waits for the end.
class ISequence {
public:
    virtual ~ISequence() = default;
    /// Does nothing while it runs.
    virtual void Run() = 0;
    /// Ends it at once; does nothing while it stands still.
    virtual void Finish() = 0;
    virtual bool IsActive() const = 0;
};

/// Base of the transitions that templates name. A subclass does its work in OnRun and calls Finish when it is over.
class Sequence : public MonoObject, public ISequence {
    ENGINE_CLASS(Sequence, MonoObject) {}

public:
    /// Gets the sequence that finished and the object given with the subscription.
    using FinishCallback = std::function<void(Sequence& sequence, Engine::Object* context)>;

    void Run() override;
    void Finish() override;
    bool IsActive() const override { return _running; }

    /// For the next finish only. A plain function counts once, with its first context. When the context object has been
    /// destroyed by then, the callback is dropped.
    void SubscribeToOnFinish(Engine::Object* context, FinishCallback callback);

    void MonoAwake() override { OnSequenceAwake(); }

protected:
    virtual void OnRun() = 0;
    virtual void OnFinish() {}
    virtual void OnSequenceAwake() {}

private:
    struct FinishAction {
        FinishCallback Callback;
        Engine::Ref<Engine::Object> Context;
        bool HasContext;
    };

    bool _running = false;
    std::vector<FinishAction> _onFinishActions;
};

/// The same for a sequence that an author may have left out.
namespace SequenceExt {

void RunNotNull(Sequence* sequence);
void FinishNotNull(Sequence* sequence);
/// True without a sequence.
bool IsFinishNotNull(const Sequence* sequence);
/// False without a sequence.
bool IsActiveNotNull(const Sequence* sequence);
void SubscribeToOnFinishNotNull(Sequence* sequence, Engine::Object* context, Sequence::FinishCallback callback);

}  // namespace SequenceExt

/// Several sequences as one, side by side or one after the other.
class SequenceList : public Sequence, public IUpdate {
public:
    enum class Mode { Simultaneous = 0, Sequential = 1 };

private:
    ENGINE_CLASS(SequenceList, Sequence) {
        FIELD(_sequences);
        FIELD(_mode);
    }

public:
    void MonoUpdate(float deltaTime) override;

protected:
    void OnRun() override;
    void OnFinish() override;

private:
    std::vector<Engine::Ref<Sequence>> _sequences;
    Mode _mode = Mode::Simultaneous;
};
constexpr std::pair<const char*, SequenceList::Mode> SequenceModeNames[] = {
    {"Simultaneous", SequenceList::Mode::Simultaneous}, {"Sequential", SequenceList::Mode::Sequential}};
constexpr auto& NamesOf(SequenceList::Mode) {
    return SequenceModeNames;
}

}  // namespace Ostrels
