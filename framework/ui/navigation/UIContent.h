// The bases of screens. The navigation calls a screen in this order:
//
//     InitialSetup, MonoAwake, MonoStart   as for every component; the player does not see the screen yet
//     IsUIContentLoading                   of an IUILoadable: everything waits while it is true
//     OnUIInitialized                      once; _uiNodeHandler is there from now on
//     OnUIUpdateCustomData                 with what the caller gave along; not called when that was nothing
//     OnFinishLoadingUIContent             the loading screen has gone: _showSequence runs
//     OnUIStartReloadContainer             the screen is shown and its node is opened again with new data, which
//                                          OnUIUpdateCustomData then brings
//     UIBeforeUnload, MonoDestroy          the player leaves: _hideSequence runs, then the object goes
//
// A screen that is only covered hears nothing. Fill it in OnUIInitialized, and what depends on the data in
// OnUIUpdateCustomData; listen with Engine::Subscription members, which end with the screen.
#pragma once
#include <any>
#include <memory>

#include "framework/core/objects/MonoObject.h"
#include "framework/ui/navigation/UIContentInterfaces.h"
#include "framework/ui/navigation/UINodeHandler.h"
#include "framework/ui/sequences/Sequence.h"

namespace Ostrels {

/// What both bases do: show with one sequence, and hide with another before they are destroyed.
class UIScreenBase : public MonoObject, public IUIOnFinishLoading, public IUIBeforeUnloadAction {
    ENGINE_CLASS(UIScreenBase, MonoObject) {
        FIELD(_hideSequence);
        FIELD(_showSequence);
    }

public:
    Sequence* HideSequence() const { return _hideSequence.Get(); }
    Sequence* ShowSequence() const { return _showSequence.Get(); }

    void OnFinishLoadingUIContent() override { SequenceExt::RunNotNull(ShowSequence()); }
    void UIBeforeUnload() override;
    bool UICanUnload() override { return true; }
    bool UIAutoDestroy() override { return !_hideSequence; }

protected:
    /// The screen was just made.
    virtual void OnUIInitialized(const IUIContent::InitializationData& /*initData*/) {}
    /// The screen is shown and about to get new data.
    virtual void OnUIStartReloadContainer() {}

    Engine::Ref<Sequence> _hideSequence, _showSequence;
    /// Shows this screen; null before OnUIInitialized.
    std::shared_ptr<UINodeHandler> _uiNodeHandler;
};

/// Base of a screen or pop-up.
class UIContent : public UIScreenBase, public IUIContent {
    ENGINE_CLASS(UIContent, UIScreenBase) {}

public:
    void OnUIContentInitialized(const InitializationData& initData) override;
    void OnUIContentUpdateCustomData(std::any& customData) override { OnUIUpdateCustomData(customData); }
    void OnUIContentWillUpdateCustomData() override { OnUIStartReloadContainer(); }

protected:
    /// What GoNextNode, GoNext or a way back gave along. The screen may replace it.
    virtual void OnUIUpdateCustomData(std::any& /*customData*/) {}
};

/// Base of a screen that holds others.
class UIContainer : public UIScreenBase, public IUIContainer, public IUIContainerSequences {
    ENGINE_CLASS(UIContainer, UIScreenBase) {
        FIELD(_endContentChangeSequence);
        FIELD(_startContentChangeSequence);
        FIELD(_pivot, Engine::Required);
    }

public:
    Engine::SceneObject* Pivot() override { return _pivot.Get(); }
    Engine::SceneObject* SceneObject() override { return &Owner(); }
    void OnUIContentInitialized(const InitializationData& initData) override;
    void OnUIContentUpdateCustomData(std::any& customData) override { OnUIContentUpdateData(customData); }
    void OnUIContentWillUpdateCustomData() override { OnUIStartReloadContainer(); }
    Sequence* EndChangeContentSequence() override { return _endContentChangeSequence.Get(); }
    Sequence* StartChangeContentSequence() override { return _startContentChangeSequence.Get(); }

protected:
    /// As UIContent's OnUIUpdateCustomData.
    virtual void OnUIContentUpdateData(std::any& /*customData*/) {}

private:
    Engine::Ref<Sequence> _endContentChangeSequence, _startContentChangeSequence;
    Engine::Ref<Engine::SceneObject> _pivot;
};

}  // namespace Ostrels
