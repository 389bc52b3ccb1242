#pragma once
#include <memory>
#include <string>
#include <system_error>

#include "client/Links.h"
#include "common/json/JsonNode.h"
#include "framework/core/modules/Core.h"
#include "framework/services/Logger.h"
#include "framework/services/http/HttpRequests.h"

namespace Ostrels {

/// Posts log records to one more log service, with settings from the remote configuration. Whoever feeds it makes it.
class Papertrail {
public:
    enum class SendMethod { Https = 0, Udp = 1 };

    /// Needs the remote configuration.
    Papertrail();
    ~Papertrail();

    bool Initialized() const { return _initialized; }
    SendMethod Method() const { return _sendMethod; }

    static std::string Base64Encode(const std::string& text);
    Common::JsonNode GetHeaders() const;
    /// Null when nothing was sent; the log tells why. Datagrams are not sent yet.
    template <class T>
    RequestHandlePtr<T> PostAsync(const Common::JsonNode& body, int retries) {
        if (_sendMethod == SendMethod::Udp) {
            Logger::LogWarning("UDP not implemented yet!");
            return nullptr;
        }
        const std::string url = _httpsUrl + _singleLogEndpoint;
        WebAddress address;
        if (!WebAddress::TryRead(url, address) || !address.IsSafeForSecrets()) {
            Logger::LogError("The log service's token is only sent over https");
            return nullptr;
        }
        RequestHandlePtr<T> handle;
        Guarded([&] { handle = Core::HttpRequests()->PostAsync<T>(url, body, GetHeaders(), false, retries); });
        return handle;
    }

    /// For whoever sends a datagram: logs why it did not leave.
    static void OnEndSend(const std::error_code& result);

private:
    struct UdpClient;

    void Initialize();

    SendMethod _sendMethod = SendMethod::Https;
    std::string _udpUrl;
    int _udpPort = 0;
    std::string _httpsUrl;
    std::string _singleLogEndpoint;
    std::string _bulkLogEndpoint;
    std::string _token;
    std::string _auth;
    bool _initialized = false;
    /// Connected to the service; null when no host is set.
    std::unique_ptr<UdpClient> _udpClient;
};

}  // namespace Ostrels
