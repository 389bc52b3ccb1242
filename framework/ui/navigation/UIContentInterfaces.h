// What the components of a screen may implement to take part in the navigation. UIContent and UIContainer implement
// most of it; derive from them unless the screen must be something else.
#pragma once
#include <any>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Engine {
class SceneObject;
}

namespace Ostrels {

class Sequence;
class UINodeHandler;

/// How far a screen has come.
enum class LoadingState {
    Unloaded = 0,
    Unloading = 1,
    Loading = 2,
    Loaded = 3,
    Instantiating = 4,
    InstanceCreated = 5
};

class IUIContent {
public:
    struct InitializationData {
        /// The container around the screen, or the screen itself.
        Engine::SceneObject* Container = nullptr;
        /// What the screen lies in, there.
        Engine::SceneObject* Pivot = nullptr;
        std::shared_ptr<UINodeHandler> NodeHandler;
    };

    virtual ~IUIContent() = default;
    /// Once, when the screen has been made.
    virtual void OnUIContentInitialized(const InitializationData& initData) = 0;
    /// What the caller of the navigation gave along. The screen may replace it.
    virtual void OnUIContentUpdateCustomData(std::any& customData) = 0;
    /// New data is on its way to the screen, which is shown already.
    virtual void OnUIContentWillUpdateCustomData() = 0;
};

class ISceneObjectProvider {
public:
    virtual ~ISceneObjectProvider() = default;
    virtual Engine::SceneObject* SceneObject() = 0;
};

/// A screen that other screens are placed in.
class IUIContainer : public ISceneObjectProvider, public IUIContent {
public:
    virtual Engine::SceneObject* Pivot() = 0;
};

/// Played around a change of what a container holds; either may be null.
class IUIContainerSequences {
public:
    virtual ~IUIContainerSequences() = default;
    virtual Sequence* EndChangeContentSequence() = 0;
    virtual Sequence* StartChangeContentSequence() = 0;
    /// Asked with the state of the screen that is about to come.
    virtual bool CanExecuteStartSequence(LoadingState state) { return state < LoadingState::InstanceCreated; }
};

/// Holds its screen back while it has something to load.
class IUILoadable {
public:
    virtual ~IUILoadable() = default;
    virtual bool IsUIContentLoading() = 0;
};

class IUIOnFinishLoading {
public:
    virtual ~IUIOnFinishLoading() = default;
    /// Everything is in place: show it.
    virtual void OnFinishLoadingUIContent() = 0;
};

class IUIBeforeUnloadAction {
public:
    virtual ~IUIBeforeUnloadAction() = default;
    virtual void UIBeforeUnload() = 0;
    /// The navigation waits with the rest until this is true.
    virtual bool UICanUnload() = 0;
    /// Whether the navigation destroys the screen, which else does so itself.
    virtual bool UIAutoDestroy() = 0;
};

/// A screen with machines of its own, one for each context, over the nodes inside its node.
class IUIMachineState {
public:
    struct MachineStateInfo {
        std::vector<std::string> Contexts;
        std::vector<int32_t> Players;
    };

    virtual ~IUIMachineState() = default;
    virtual MachineStateInfo GetUIMachineStateInfo() = 0;
};

}  // namespace Ostrels
