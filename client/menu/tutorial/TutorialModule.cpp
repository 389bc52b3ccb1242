/*
 * Keeps the player's config from the backend and answers from it which tutorials are completed.
 * Marking one goes to the backend first and reaches the local copy after it was accepted.
 */
#include "client/menu/tutorial/TutorialModule.h"

#include "client/api/services/AccountServices.h"

namespace Ostrels {

namespace {

constexpr const char* Completed = "completed";

}  // namespace

Engine::Task<> TutorialModule::LoadForPlayer(Engine::CancellationToken token) {
    const auto request = UserService::GetConfig();
    co_await request->Task;
    // A cancelled load throws here, before the config is replaced or OnInitialized raised.
    token.ThrowIfCancelled();
    // After an error a default config stands in, and OnInitialized is raised all the same.
    _userConfig = request->HasError() ? UserConfig() : request->Result;
    InvokeActionOnMainThread([this] { OnInitialized.Raise(*this); });
}

bool TutorialModule::IsTutorialCompleted(const std::string& tutorialName) const {
    const JsonNode* const entry = _userConfig.GetConfigJson(tutorialName);
    return entry && entry->GetBool(Completed);
}

Engine::Task<bool> TutorialModule::MarkTutorialCompleted(std::string tutorialName) {
    // Holds on to the task for callers that drop the returned one, as TutorialController does.
    return _marking = Mark(std::move(tutorialName));
}

Engine::Task<bool> TutorialModule::Mark(std::string tutorialName) {
    const JsonNode data = MakeObject({{Completed, true}});
    const auto request = UserService::UpdateConfig(tutorialName, data);
    co_await request->Task;
    if (request->HasError() || !request->Result) co_return false;
    _userConfig.Metadata.insert_or_assign(std::move(tutorialName), data);
    co_return true;
}

}  // namespace Ostrels
