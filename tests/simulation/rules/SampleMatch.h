/*
 * Loads the shipped game data on first use, builds random two-team matches on it, and gives tests
 * short ways to read a session's verified state.
 */
#pragma once
#include "simulation/kit/Session.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/setup/BattleContent.h"
#include "simulation/rules/setup/BattleSetup.h"

// Matches of the shipped content.
namespace Ostrels {

inline const BattleContent& Content() {
    // Runs once per process; if loading throws, the next call tries again.
    static const auto content = [] {
        auto loaded = std::make_unique<BattleContent>();
        std::string problem;
        if (!loaded->TryLoad(CONTENT_DIR "/gamedata.json", problem)) throw std::runtime_error(problem);
        return loaded;
    }();
    return *content;
}

// Two random teams. The first users are people, with the ids "0" and "1", the others bots.
inline std::unique_ptr<BattleContext> MakeContext(int seed, int humans = 0) {
    RandomGenerator random{static_cast<uint32_t>(seed)};
    const auto setup = std::make_shared<BattleSetup>();
    setup->MatchType = "quickplay";
    // The flags mark bots: humans = 1 gives false for the first user and true for the second.
    setup->PopulateWithRandomPlayers(Content().GameData(), {{"0", "Ada", humans < 1}, {"1", "Ben", humans < 2}},
                                     &random);
    RuntimeConfig config;
    config.Seed = seed;
    config.BattleSetup = setup;
    config.TimelineSpeed = 2;
    return Content().CreateContext(config, humans);
}

inline SimFrame& FrameOf(Session& session) {
    // The cast is unchecked, so the session must run on SimFrame.
    return static_cast<SimFrame&>(session.VerifiedFrame());
}
inline bool IsOver(Session& session) {
    const BattleState* state = FrameOf(session).GetSingleton<BattleState>();
    // Before the state exists, the match counts as not over.
    return state && state->Phase == BattlePhase::End;
}

}  // namespace Ostrels
