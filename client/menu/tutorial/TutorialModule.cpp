#include "client/menu/tutorial/TutorialModule.h"

#include "client/api/services/AccountServices.h"
#include "client/state/session/OnlineSession.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"

namespace Ostrels {

namespace {

constexpr const char* Completed = "completed";

}  // namespace

std::vector<ModuleType> TutorialModule::GetDependencies() {
    return {typeid(User)};
}

void TutorialModule::OnDependenciesReady() {
    // Another player may sign in later, and has done other tutorials.
    _userListener = GameCore::User()->OnInitialized.Subscribe([this](User&) {
        if (GameCore::User()->Info().Id() != _userId) InitializeAsync();
    });
    if (GameCore::OnlineSession()->IsUserLogged()) {
        InitializeAsync();
    } else {
        _isLoading = false;
    }
}

Engine::Task<> TutorialModule::InternalInitialize(Engine::CancellationToken token) {
    _isLoading = true;
    _userId = GameCore::User()->Info().Id();
    const auto request = UserService::GetConfig();
    co_await request->Task;
    _isLoading = false;
    token.ThrowIfCancelled();
    _userConfig = request->HasError() ? UserConfig() : request->Result;
    InvokeActionOnMainThread([this] { OnInitialized.Raise(*this); });
}

bool TutorialModule::IsTutorialCompleted(const std::string& tutorialName) const {
    const JsonNode* const entry = _userConfig.GetConfigJson(tutorialName);
    return entry && entry->GetBool(Completed);
}

Engine::Task<bool> TutorialModule::MarkTutorialCompleted(std::string tutorialName) {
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

void TutorialModule::Dispose() {
    _userListener.Disconnect();
    DataInitializer::Dispose();
}

}  // namespace Ostrels
