#include "client/state/user/Notifications.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/api/services/AccountServices.h"
#include "client/api/sources/SocketModule.h"
#include "client/state/user/User.h"

namespace Ostrels {

NotificationType NotificationExt::GetNotificationType(const std::string&) {
    return NotificationType::None;
}
std::string NotificationExt::GetName(NotificationType) {
    return "";
}

void Notification::Deserialize(const JsonNode& json) {
    ReadFields(json);
    Type = NotificationExt::GetNotificationType(json.GetText("key"));
    const JsonNode* metadata = json.Find("metadata");
    Metadata = metadata && metadata->IsObject() ? *metadata : JsonNode(JsonNode::Kind::Object);
}

void Notification::Read() const {
    GameCore::User()->Notifications().ReadNotification(*this);
}
void Notification::Clean() const {
    GameCore::User()->Notifications().CleanNotification(*this);
}

Notifications::Notifications() {
    if (SocketModule* socket = GameCore::Socket()) {
        _listener = socket->Events().OnUserNotification.Subscribe(
            [this](const SocketIOResponse& response) { OnUserNotification(response); });
    }
}

void Notifications::Dispose() {
    DataInitializer::Dispose();
    _listener.Disconnect();
}

void Notifications::OnUserNotification(const SocketIOResponse& response) {
    Guarded([&] {
        const auto notification = response.GetValue<Notification>();
        AddNotification(notification);
        OnNotificationAdded.Raise(notification);
    });
}

void Notifications::AddNotification(const Notification& notification) {
    _notificationsByKey[notification.Type].push_back(notification);
}

const std::vector<Notification>* Notifications::TryGetNotificationsOfType(NotificationType type) const {
    const auto found = _notificationsByKey.find(type);
    return found == _notificationsByKey.end() ? nullptr : &found->second;
}

void Notifications::CleanNotification(const Notification& notification) {
    const auto found = _notificationsByKey.find(notification.Type);
    if (found == _notificationsByKey.end()) return;
    std::vector<Notification>& list = found->second;
    const auto last = std::find_if(list.rbegin(), list.rend(),
                                   [id = notification.Id](const Notification& entry) { return entry.Id == id; });
    if (last != list.rend()) list.erase(std::next(last).base());
}

void Notifications::ReadNotification(const Notification& notification) {
    // The reference may lead into the list.
    const int32_t id = notification.Id;
    CleanNotification(notification);
    const auto request = NotificationService::ReadNotification(id);
    request->OnError.Add([this](const ResponseHandle&) { InitializeAsync(); });
}

Engine::Task<> Notifications::InternalInitialize(Engine::CancellationToken) {
    Logger::LogWarning("Notifications feature disabled");
    co_return;
}

}  // namespace Ostrels
