#pragma once
#include <cstdint>

#include "engine/world/ClassInfo.h"

namespace Ostrels {

/// The nodes of the navigation graph that code opens by itself, in the context "default".
class GameUINodes {
    ENGINE_RECORD(GameUINodes) {
        FIELD(LoginNodeId);
        FIELD(MainMenuNodeId);
        FIELD(BattleSceneNode);
        FIELD(DemoSceneNodeId);
        FIELD(BattleSceneTag);
        FIELD(BattleEndNode);
        FIELD(SurrenderNode);
        FIELD(MatchmakingNodeId);
        FIELD(TeamSelectionNodeId);
        FIELD(CodeSelectionNodeId);
        FIELD(SearchNodeId);
        FIELD(AcceptNodeId);
        FIELD(TeamMemberSelectionNodeId);
        FIELD(SelectGameModeNodeId);
    }

public:
    // Both are scenes.
    int32_t LoginNodeId = 0;
    int32_t MainMenuNodeId = 0;
    int32_t BattleSceneNode = 0;
    int32_t DemoSceneNodeId = 0;
    /// No node: the tag of the scenes that battles are fought in.
    int32_t BattleSceneTag = 0;
    int32_t BattleEndNode = 0;
    int32_t SurrenderNode = 0;
    int32_t MatchmakingNodeId = 0;
    int32_t TeamSelectionNodeId = 0;
    int32_t CodeSelectionNodeId = 0;
    int32_t SearchNodeId = 0;
    int32_t AcceptNodeId = 0;
    int32_t TeamMemberSelectionNodeId = 0;
    int32_t SelectGameModeNodeId = 0;
};

}  // namespace Ostrels
