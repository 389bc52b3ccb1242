// The bases of screens.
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
