// Pages about the creature and the tamer that the team editor has selected.
#pragma once
#include "client/state/user/UserMonsterPreset.h"
#include "client/state/user/UserTamer.h"
#include "framework/ui/widgets/CollapsibleElement.h"
#include "framework/ui/widgets/Tabs.h"

namespace Ostrels {

class UserMonstersTabsController : public Tabs {
    ENGINE_CLASS(UserMonstersTabsController, Tabs) {}

public:
    void SetCustomData(const UserMonsterPresetPtr& preset);
};

/// Follows the preset of the edited team.
class MyTeamMonsterTabContainer : public UserMonstersTabsController {
    ENGINE_CLASS(MyTeamMonsterTabContainer, UserMonstersTabsController) {}

public:
    void MonoAwake() override;
    void MonoDestroy() override;

private:
    Engine::Subscription _listener;
};

/// Follows the tamer of the edited team.
class MyTeamTamerTabContainer : public Tabs {
    ENGINE_CLASS(MyTeamTamerTabContainer, Tabs) {}

public:
    void MonoAwake() override;
    void MonoDestroy() override;

private:
    Engine::Subscription _listener;
};

class MyTeamTamerCollapsibleElement : public CollapsibleElement {
public:
    enum class ButtonType : int32_t { Info = 0, Skills = 1 };

private:
    ENGINE_CLASS(MyTeamTamerCollapsibleElement, CollapsibleElement) { FIELD(_buttonType); }

public:
    /// What its page is about.
    std::any GetCustomData() override;

private:
    ButtonType _buttonType = ButtonType::Info;
};
constexpr std::pair<const char*, MyTeamTamerCollapsibleElement::ButtonType> TamerButtonTypeNames[] = {
    {"Info", MyTeamTamerCollapsibleElement::ButtonType::Info},
    {"Skills", MyTeamTamerCollapsibleElement::ButtonType::Skills}};
constexpr auto& NamesOf(MyTeamTamerCollapsibleElement::ButtonType) {
    return TamerButtonTypeNames;
}

}  // namespace Ostrels
