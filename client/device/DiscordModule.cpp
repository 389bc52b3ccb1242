/*
 * Turns what the player is doing into activity descriptions for a RichPresenceClient. The client
 * is made once the remote configuration yields a valid application number; without it,
 * UpdateActivity() and ModuleUpdate() do nothing. The setters for menu, search and match all end
 * in UpdateActivity(), which leaves the activity with the client, and ModuleUpdate() gives the
 * client the time to send it. Battle events switch between match and menu.
 */
#include "client/device/DiscordModule.h"

#include <charconv>

#include "client/GameCore.h"
#include "client/api/AnswerRecord.h"
#include "client/device/RichPresenceClient.h"
#include "client/match/session/BattleSimulation.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {

DiscordModule* DiscordModule::Instance() {
    return Core::GetModule<DiscordModule>();
}

// Defined here because the header merely declares RichPresenceClient, and the unique_ptr needs the
// complete type to delete it.
DiscordModule::DiscordModule() = default;
DiscordModule::~DiscordModule() = default;

std::vector<ModuleType> DiscordModule::GetDependencies() {
    return {typeid(RemoteConfig)};
}

void DiscordModule::OnDependenciesReady() {
    const auto* const settings = Core::RemoteConfig()->Value()->Data.Find("Discord");
    const std::string id = settings ? settings->GetText("ClientId") : "";
    uint64_t clientId = 0;
    // The whole text must be a number that fits 64 bits. from_chars stops at the first foreign
    // character, so "123abc" leaves `end` short of the text's end and is refused, as is a number
    // that overflows.
    const auto [end, error] = std::from_chars(id.data(), id.data() + id.size(), clientId);
    if (id.empty() || error != std::errc() || end != id.data() + id.size()) return;
    InitializeDiscord(clientId);
}

void DiscordModule::InitializeDiscord(uint64_t clientId) {
    _client = std::make_unique<RichPresenceClient>(clientId);
    SetMainMenuActivity();
}

// Needs the client from OnDependenciesReady(); one made after this call would not follow the
// battles.
void DiscordModule::OnCoreReady() {
    BattleSimulation* const battle = GameCore::BattleSimulation();
    if (!_client || !battle) return;
    _startListener = battle->OnGameStartEvent.Subscribe([this, battle] {
        if (battle->Setup()) SetInMatch(battle->Setup()->MatchType);
    });
    _exitListener = battle->OnBattleExit.Subscribe([this] { SetMainMenuActivity(); });
}

// The listeners go first, as their handlers capture this module.
void DiscordModule::Dispose() {
    _startListener.Disconnect();
    _exitListener.Disconnect();
    _client.reset();
}

void DiscordModule::ModuleUpdate(float deltaTime) {
    if (_client) _client->Update(deltaTime);
}

void DiscordModule::SetMainMenuActivity() {
    UpdateActivity("Main Menu", "Gearing up... or maybe not.", false);
}

// None leaves the present activity as it is. A type without a label of its own falls through to
// "Quickplay".
void DiscordModule::SetSearchingForMatch(QueueType queue) {
    if (queue == QueueType::None) return;
    const bool isCompetitive = queue == QueueType::QuickPlay || queue == QueueType::Ranked;
    const char* const state = isCompetitive                  ? "Competitive"
                              : queue == QueueType::Private  ? "Private"
                              : queue == QueueType::Practice ? "Practice"
                                                             : "Quickplay";
    UpdateActivity("Searching for match...", state, true);
}

// Compares the text with regard to case: "ranked" gives "Competitive Match", while "Ranked" would
// fall through to "Quickplay Match".
void DiscordModule::SetInMatch(std::string_view matchType) {
    const bool isCompetitive = matchType == "quickplay" || matchType == "ranked";
    const char* const state = isCompetitive             ? "Competitive Match"
                              : matchType == "private"  ? "Private Match"
                              : matchType == "practice" ? "Practice Match"
                                                        : "Quickplay Match";
    UpdateActivity("In the Arena", state, true);
}

void DiscordModule::UpdateActivity(const std::string& details, const std::string& state, bool withProfile,
                                   const std::string& customImage, const std::string& customImageText) {
    if (!_client) return;
    const auto build = Core::BuildSettings();
    Common::JsonNode assets =
        MakeObject({{"large_image", customImage.empty() ? "base_icon" : customImage},
                    {"large_text", customImageText.empty() && build ? build->ProductName() : customImageText}});
    const User* const user = GameCore::User();
    // Without a user who has a name, the activity goes out with no small image. Name and rating
    // are read at this moment, so a later change shows with the next call.
    if (withProfile && user && !user->Info().Name().empty()) {
        assets.Add("small_image", "tamer_sr");
        assets.Add("small_text", user->Info().Name() + " (" + std::to_string(user->Info().Score()) + " MMR)");
    }
    // 0: playing.
    _client->UpdateRichPresence(
        MakeObject({{"type", 0}, {"details", details}, {"state", state}, {"assets", std::move(assets)}}),
        [](bool succeeded) {
            if (!succeeded) Logger::LogWarning("Failed to update rich presence");
        });
}

}  // namespace Ostrels
