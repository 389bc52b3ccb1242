/*
 * Declares a panel that can get its mission directly through SetMission or packed in the std::any
 * of OnUIUpdateCustomData.
 */
#pragma once
#include "client/state/user/Mission.h"
#include "engine/ui/Text.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// Explains a mission. Takes a MissionPtr.
class MissionInfoUI : public UIContent {
    ENGINE_CLASS(MissionInfoUI, UIContent) {
        // The only label not marked Required, so code that writes to it has to allow for an unset
        // one.
        FIELD(_title);
        FIELD(_missionName, Engine::Required);
        FIELD(_missionLongDescription, Engine::Required);
        FIELD(_exp, Engine::Required);
    }

public:
    void SetMission(const MissionPtr& mission);

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    Engine::Ref<Engine::Text> _title, _missionName, _missionLongDescription, _exp;
    MissionPtr _mission;
};

}  // namespace Ostrels
