#pragma once
#include <any>
#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/Event.h"
#include "engine/world/Object.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/core/routines/Routines.h"
#include "framework/ui/navigation/UIContentInterfaces.h"
#include "framework/ui/navigation/UIGraphData.h"
#include "framework/ui/scenes/SceneManager.h"

namespace Engine {
class SceneObject;
}

namespace Ostrels {

class UIStateMachine;

/// One entry of a navigation history: brings its node to the screen and takes it away again. It lasts as long as the
/// history, its own work or its screen needs it.
class UINodeHandler final : public Engine::Object,
                            public IContextObject,
                            public ISceneLoadListener,
                            public std::enable_shared_from_this<UINodeHandler> {
public:
    using Pointer = std::shared_ptr<UINodeHandler>;

    std::set<int32_t> Tags;
    /// Given by the machine to the screens of a nested one.
    Engine::Ref<UINodeHandler> Parent;
    /// The player has left this node by going back.
    Engine::Event<> OnGoBack;

    /// Starts to load at once.
    static Pointer Create(const UINodeData& node, const std::any& customData, UIStateMachine& machine,
                          UINodeHandler* parent);
    UINodeHandler(const UINodeData& node, UIStateMachine& machine);
    ~UINodeHandler() override;

    const UINodeData& Node() const { return _data; }
    LoadingState State() const { return _loadingState; }
    /// The screen; null while it does not exist.
    Engine::SceneObject* Instance() const { return _instance.Get(); }
    /// On its way to the screen.
    bool IsLoading() const {
        return _loadingState >= LoadingState::Loading && _loadingState < LoadingState::InstanceCreated;
    }

    /// Also for a screen that is shown, which then gets the new data.
    void Load(const std::any& customData);
    /// Without force the screen may take its time to hide.
    void Unload(bool force);
    void GoBack() { OnGoBack.Raise(); }

    Pointer FindParent() const;
    bool HasAsParentOnAnyLevel(const UINodeHandler& handler) const;
    /// Null without a screen or when it has none.
    IUIContainerSequences* ContainerSequences() const;

    void OnSceneLoadComplete() override { _loadingState = LoadingState::InstanceCreated; }
    void OnSceneLoadCancelled() override { UnloadWithDescendants(); }
    void OnSceneUnloaded() override { UnloadWithDescendants(); }

    std::string GetInitialContextId() override { return _contextId; }

private:
    const std::vector<Pointer>& History() const;
    bool IsAnySceneLoading() const;
    bool IsAnyParentOrPreviousSiblingLoading() const;
    bool IsLastLoadingHandler() const;
    bool IsAnyStateMachineLoading() const;
    /// What the screen is placed in; null when it stands for itself.
    IUIContainer* ParentContainer(const Pointer& parent) const;

    void StartLoading();
    void OnTemplateLoaded(const Engine::AssetHandle& handle);
    void Instantiate(bool force);
    void CancelInstantiate();
    // The routines keep the handler alive until they end.
    Enumerator InstantiateRoutine(Pointer self);
    void CreateInstance(const Pointer& parent);
    void CreateStateMachines();
    void InitializeContainer(const Pointer& parent, bool onLoadingScene, bool justCreated);
    Enumerator InitializeRoutine(Pointer self, Pointer parent, bool onLoadingScene, bool justCreated,
                                 bool updatedCustomData);
    void InitializeContent(const Pointer& parent, bool justCreated, bool updatedCustomData);
    void ConnectBackArrows();
    /// Lets the container play its part first.
    void ShowAfter(IUIContainerSequences& parentSequences);
    Enumerator UnloadRoutine(Pointer self);
    Enumerator InternalUnload(Pointer self, bool force);
    void UnloadNow();
    void UnloadWithDescendants();
    void DestroyInstance();
    template <class T>
    T* OnInstance() const;

    const UINodeData& _data;
    Engine::AssetHandle _loadHandler;
    LoadingState _loadingState = LoadingState::Unloaded;
    Engine::Ref<Engine::SceneObject> _instance;
    RoutineRef _unloadRef, _instanceRef, _initializeContainerRef;
    LoadingState _previousUnloadState = LoadingState::Unloaded;
    std::any _customData;
    Pointer _parentHandler;
    std::vector<std::shared_ptr<UIStateMachine>> _stateMachines;
    std::string _contextId;
    Engine::Ref<UIStateMachine> _stateMachine;
    bool _updateCustomData = false;
};

}  // namespace Ostrels
