#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "client/api/services/MatchServices.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

class RichPresenceClient;

/// Shows on the player's chat profile what they are doing. Does nothing unless the remote configuration names our
/// application there, and nothing on machines without that program.
class DiscordModule : public IModule {
public:
    using QueueType = MatchmakingService::QueueType;

    static DiscordModule* Instance();

    DiscordModule();
    ~DiscordModule() override;

    void SetMainMenuActivity();
    /// By the value of the room's queue type.
    void SetSearchingForMatch(QueueType queue);
    /// By the type in the match's description, "ranked".
    void SetInMatch(std::string_view matchType);
    /// `withProfile` adds the player's name and rating. Empty images stand for the game's own.
    void UpdateActivity(const std::string& details, const std::string& state, bool withProfile,
                        const std::string& customImage = {}, const std::string& customImageText = {});

    void OnCreate() override {}
    void Dispose() override;
    void ModuleUpdate(float deltaTime) override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    /// From then on it follows the battles by itself.
    void OnCoreReady() override;
    bool CanUpdateWhileCoreInitialize() override { return true; }

private:
    void InitializeDiscord(uint64_t clientId);

    std::unique_ptr<RichPresenceClient> _client;
    Engine::Subscription _startListener, _exitListener;
};

}  // namespace Ostrels
