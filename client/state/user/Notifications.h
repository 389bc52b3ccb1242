#pragma once
#include <any>
#include <map>
#include <string>
#include <vector>

#include "client/api/AnswerRecord.h"
#include "client/state/DataInitializer.h"
#include "engine/world/Event.h"

namespace Ostrels {

class SocketIOResponse;

enum class NotificationType : int32_t { None = 0 };

namespace NotificationExt {
// No kind of notification has a name of its own yet.
NotificationType GetNotificationType(const std::string& name);
std::string GetName(NotificationType type);
}  // namespace NotificationExt

/// A message that the backend pushes to the player.
class Notification : public AnswerRecord<Notification> {
public:
    int32_t Id = 0;
    DateTime CreatedAt;
    NotificationType Type = NotificationType::None;
    JsonNode Metadata{JsonNode::Kind::Object};

    /// Done with it, here and on the backend.
    void Read() const;
    /// Done with it here.
    void Clean() const;

    void SetData(std::any data) { _data = std::move(data); }
    template <class T>
    bool TryGetData(T& data) const {
        const T* found = std::any_cast<T>(&_data);
        if (found) data = *found;
        return found != nullptr;
    }

    void Deserialize(const JsonNode& json);

private:
    friend class AnswerRecord<Notification>;
    std::any _data;

    static constexpr std::tuple Fields{AnswerField{"id", &Notification::Id},
                                       AnswerField{"created_at", &Notification::CreatedAt}};
};

/// Something made of a notification.
class NotificationData {
public:
    explicit NotificationData(Ostrels::Notification notification) : _notification(std::move(notification)) {}
    virtual ~NotificationData() = default;

    const Ostrels::Notification& Notification() const { return _notification; }
    void Read() const { _notification.Read(); }
    void Clean() const { _notification.Clean(); }

private:
    Ostrels::Notification _notification;
};

/// The notifications that have come since the start. The backend's older ones are not fetched.
class Notifications : public DataInitializer {
public:
    Engine::Event<const Notification&> OnNotificationAdded;

    Notifications();
    void Dispose() override;

    void AddNotification(const Notification& notification);
    /// In the order in which they came; null when there is none.
    const std::vector<Notification>* TryGetNotificationsOfType(NotificationType type) const;
    /// Drops the latest one with that id.
    void CleanNotification(const Notification& notification);
    /// Drops it and tells the backend.
    void ReadNotification(const Notification& notification);

private:
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;
    void OnUserNotification(const SocketIOResponse& response);

    std::map<NotificationType, std::vector<Notification>> _notificationsByKey;
    Engine::Subscription _listener;
};

}  // namespace Ostrels
