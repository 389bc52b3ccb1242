#include "client/state/user/UserInfo.h"

#include "client/api/helpers/RankHelper.h"
#include "client/api/services/AccountServices.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"

namespace Ostrels {

std::string UserInfoContainer::Id() const {
    const std::string id = Read(&UserInfo::Id);
    return id.empty() && Core::Settings() ? Core::App()->SessionInfo().DeviceId : id;
}

std::string UserInfoContainer::DivisionRoman() const {
    return RankHelper::GetDivisionRoman(Division());
}
std::string UserInfoContainer::RankLocalized() const {
    return RankHelper::GetLocalizedRankName(Rank());
}
std::string UserInfoContainer::RankWithDivisionLocalized() const {
    return RankLocalized() + " " + DivisionRoman();
}

JsonNode UserInfoContainer::Serialize() const {
    return MakeObject({{"id", Id()}, {"nickname", _userInfo ? JsonNode(_userInfo->Name) : JsonNode()}});
}

RequestHandlePtr<bool> UserInfoContainer::ChangeName(const std::string& newName) {
    if (newName.empty()) {
        Logger::LogError("New name cannot be null");
        return nullptr;
    }
    const auto request = UserService::ChangeName(newName);
    if (_userInfo) _userInfo->SetName(newName);
    OnUserNameChange.Raise(newName);
    return ReloadOnError(request);
}

RequestHandlePtr<bool> UserInfoContainer::ChangeAvatar(const std::string& newAvatar) {
    const auto request = UserService::ChangeAvatar(newAvatar);
    if (_userInfo) _userInfo->SetAvatar(newAvatar);
    OnUserAvatarChange.Raise(newAvatar);
    return ReloadOnError(request);
}

RequestHandlePtr<bool> UserInfoContainer::ReloadOnError(RequestHandlePtr<bool> request) {
    request->OnError.Add([this](const ResponseHandle&) { InitializeAsync(); });
    return request;
}

Engine::Task<> UserInfoContainer::InternalInitialize(Engine::CancellationToken token) {
    const auto request = UserService::GetUser();
    co_await request->Task;
    _wasRefused = OutcomeOf(*request) == Outcome::Refused;
    if (!BackendService::Tells(request, "user"))
        throw std::runtime_error("Failed to get user info " + request->Message());
    token.ThrowIfCancelled();
    _userInfo = request->Result;
    InvokeActionOnMainThread([this] { OnInitialized.Raise(*_userInfo); });
}

}  // namespace Ostrels
