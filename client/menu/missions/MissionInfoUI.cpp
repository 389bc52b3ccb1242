/*
 * Fills the mission detail screen from the mission that arrives as custom data when the screen is
 * opened.
 */
#include "client/menu/missions/MissionInfoUI.h"

#include "client/state/gamedata/Extensions.h"

namespace Ostrels {

void MissionInfoUI::OnUIUpdateCustomData(std::any& customData) {
    // The pointer form of any_cast gives null for another type instead of throwing. A null mission
    // is skipped too, as SetMission dereferences it.
    if (const auto* mission = std::any_cast<MissionPtr>(&customData); mission && *mission) SetMission(*mission);
}

void MissionInfoUI::SetMission(const MissionPtr& mission) {
    _mission = mission;
    _missionName->SetText(MissionsExt::GetName(*mission));
    _missionLongDescription->SetText(MissionsExt::GetLongDescription(*mission));
    _exp->SetText(std::to_string(mission->Exp));
}

}  // namespace Ostrels
