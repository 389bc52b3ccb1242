#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "client/assets/AssetLoaderComponents.h"
#include "client/state/user/UserMonsterPreset.h"
#include "framework/core/routines/Routines.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/Tabs.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// Edits the preset that it is opened with, a UserMonsterPresetPtr, on its tabs, and saves it. Whoever leaves without
/// saving leaves the preset as it was.
class TrainingCenterEditPresetScreen : public UIContent {
    ENGINE_CLASS(TrainingCenterEditPresetScreen, UIContent) {
        FIELD(_cancelButton, Engine::Required);
        FIELD(_saveButton, Engine::Required);
        FIELD(_loadingContainer, Engine::Required);
        FIELD(_tabs);
    }

public:
    enum class PopUpType : int32_t { None = 0, ConfirmExit = 1, IncompletePreset = 2, Error = 3 };

    void UIBeforeUnload() override;
    void MonoDestroy() override;

protected:
    void OnUIInitialized(const InitializationData& initData) override;
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    using Action = std::function<void()>;

    void Initialize(const UserMonsterPresetPtr& monsterPreset);
    void TakeBackEdits();
    void OnSave();
    void OnCancel();
    static void ShowPopup(PopUpType type, Action onConfirm, Action onCancel);
    void Update();
    void Create();
    void SetBusy(bool isBusy);
    Enumerator LeaveAfterReload(std::string reason);

    Engine::Ref<UIButton> _cancelButton, _saveButton;
    Engine::Ref<Engine::SceneObject> _loadingContainer;
    std::vector<Engine::Ref<Tabs>> _tabs;
    UserMonsterPresetPtr _preset;
    std::optional<UserMonsterPreset> _opened;  // the preset as it was; nothing once it has been saved
};

/// The living model of a creature or a preset; it follows the edits of a preset.
class OstrelTabPortrait : public MonoObject, public IUIContent {
    ENGINE_CLASS(OstrelTabPortrait, MonoObject) { FIELD(_monsterUIModelAssetLoader, Engine::Required); }

public:
    void MonoAwake() override;
    void OnUIContentInitialized(const InitializationData&) override {}
    void OnUIContentUpdateCustomData(std::any& customData) override;
    void OnUIContentWillUpdateCustomData() override {}

private:
    Engine::Ref<MonsterUIModelAssetLoaderComponent> _monsterUIModelAssetLoader;
    UserMonsterPresetPtr _preset;
    Engine::Subscription _editListener;
};

}  // namespace Ostrels
