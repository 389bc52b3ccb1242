// What the menus tell about the thing that is being chosen.
#pragma once
#include <string>

#include "client/assets/AssetLoaderComponents.h"
#include "client/menu/cells/MonsterGridElements.h"
#include "client/menu/panels/StatPanels.h"
#include "client/state/user/Team.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

class AccessoryInfoUI : public MonoObject {
    ENGINE_CLASS(AccessoryInfoUI, MonoObject) {
        FIELD(_name);
        FIELD(_description);
        FIELD(_icon);
    }

public:
    /// Null resets it.
    void Setup(const AccessoryData* accessoryData);
    void UpdateUI();
    void Reset();

private:
    void UpdatePortrait();

    Engine::Ref<Engine::Text> _name, _description;
    Engine::Ref<Engine::Image> _icon;  // the portrait lies on it
    const AccessoryData* _accessoryData = nullptr;
};

/// Name, description and living model of a creature.
class OstrelInfoUI {
    ENGINE_RECORD(OstrelInfoUI) {
        FIELD(_name);
        FIELD(_description);
        FIELD(_monsterLoader);
    }

public:
    void SetOstrelInfo(const MonsterData& monsterData);
    void UpdateText() const;
    void UpdatePortrait() const;

private:
    Engine::Ref<Engine::Text> _name, _description;
    Engine::Ref<MonsterUIModelAssetLoaderComponent> _monsterLoader;
    const MonsterData* _monsterData = nullptr;
};

/// A creature with its stats. Its screen may be opened with a const MonsterData* or a UserMonsterPresetPtr.
class OstrelInfoController : public MonoObject, public IUIContent {
    ENGINE_CLASS(OstrelInfoController, MonoObject) {
        FIELD(_statsContainer);
        FIELD(_ostrelInfo);
    }

public:
    void UpdateMonster(const MonsterData& monsterData);
    void UpdateMonsterWithPreset(const UserMonsterPresetPtr& preset);

    void OnUIContentInitialized(const InitializationData& initData) override { OnUIContentInit(initData); }
    void OnUIContentUpdateCustomData(std::any& customData) override;
    void OnUIContentWillUpdateCustomData() override {}

protected:
    virtual void OnUIContentInit(const InitializationData&) {}
    virtual void OnUIContentUpdateData(const std::any& /*customData*/) {}

private:
    Engine::Ref<OstrelStatsContainer> _statsContainer;
    OstrelInfoUI _ostrelInfo;
};

/// Also shows the name of the preset, which the player can change here. It is saved with the preset.
class OstrelInfoControllerTrainingCenter : public OstrelInfoController {
    ENGINE_CLASS(OstrelInfoControllerTrainingCenter, OstrelInfoController) {
        FIELD(_presetName);
        FIELD(_editPresetButton);
    }

protected:
    void OnUIContentUpdateData(const std::any& customData) override;

private:
    void UpdatePresetInfo(const UserMonsterPresetPtr& preset);
    void ShowName(const UserMonsterPreset& preset);
    void AskForName(const UserMonsterPresetPtr& preset);

    Engine::Ref<Engine::Text> _presetName;
    Engine::Ref<UIButton> _editPresetButton;
};

/// The skin that a preset wears, or the creature's own look.
class OstrelSkinInfoUI : public MonoObject, public IUIContent {
    ENGINE_CLASS(OstrelSkinInfoUI, MonoObject) {
        FIELD(_name);
        FIELD(_description);
        FIELD(_portrait);
    }

public:
    void UpdatePresetInfo(const UserMonsterPresetPtr& preset);

    void MonoAwake() override;
    void OnUIContentInitialized(const InitializationData&) override {}
    void OnUIContentUpdateCustomData(std::any& customData) override;
    void OnUIContentWillUpdateCustomData() override {}

private:
    Engine::Ref<Engine::Text> _name, _description;
    Engine::Ref<SelectableSkinGridElement> _portrait;
    Engine::Subscription _editListener;
};

/// The tamer of the edited team.
class TamerInfoController : public UIContent {
    ENGINE_CLASS(TamerInfoController, UIContent) {
        FIELD(_name);
        FIELD(_description);
    }

public:
    /// Null changes nothing.
    void OnChangeTamer(const UserTamerPtr& tamer);

    void MonoAwake() override;

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    Engine::Ref<Engine::Text> _name, _description;
    Engine::Subscription _tamerListener;
};

/// The tamer's skill of the edited team.
class TamerSkillController : public UIContent {
    ENGINE_CLASS(TamerSkillController, UIContent) {
        FIELD(_name);
        FIELD(_description);
        FIELD(_portrait);
    }

public:
    /// Null: none.
    void OnChangeTamerSkill(const UserItemPtr& item);

    void MonoAwake() override;

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    Engine::Ref<Engine::Text> _name, _description;
    Engine::Ref<Engine::Image> _portrait;
    Engine::Subscription _skillListener;
};

}  // namespace Ostrels
