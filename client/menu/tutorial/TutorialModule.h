#pragma once
#include <string>
#include <vector>

#include "client/state/PlayerDataModule.h"
#include "client/state/user/UserConfig.h"
#include "engine/world/Event.h"

namespace Ostrels {

/// Knows from the player's account which tutorials are done, so that none comes again on another device.
class TutorialModule : public PlayerDataModule {
public:
    Engine::Event<TutorialModule&> OnInitialized;

    bool IsTutorialCompleted(const std::string& tutorialName) const;
    /// Yields false, and nothing changes, when the backend did not take it.
    Engine::Task<bool> MarkTutorialCompleted(std::string tutorialName);

private:
    Engine::Task<bool> Mark(std::string tutorialName);
    Engine::Task<> LoadForPlayer(Engine::CancellationToken token) override;

    UserConfig _userConfig;
    Engine::Task<bool> _marking;
};

}  // namespace Ostrels
