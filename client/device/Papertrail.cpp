/*
 * Reads the settings of a log service from the remote configuration and prepares what sending
 * needs: the method, the authorization value and, if a host is set, a UDP socket. All of this
 * happens in the constructor, so the remote configuration must be there before. The posting itself
 * is a template in the header and takes its headers from GetHeaders().
 */
#include "client/device/Papertrail.h"

#include <openssl/evp.h>

#include <algorithm>
#include <boost/asio/connect.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>
#include <cctype>

#include "framework/services/RemoteConfig.h"
#include "framework/services/logs/Credentials.h"

namespace Ostrels {

namespace {

Papertrail::SendMethod ReadSendMethod(std::string name) {
    // Through unsigned char, since tolower is undefined for negative values.
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
    if (name == "udp") return Papertrail::SendMethod::Udp;
    if (name != "https") Logger::LogError("Failed to parse Papertrail send method. Defaulting to HTTPS.");
    return Papertrail::SendMethod::Https;
}

}  // namespace

// The socket refers to the context, so the context must be declared before it.
struct Papertrail::UdpClient {
    boost::asio::io_context Context;
    boost::asio::ip::udp::socket Socket{Context};

    UdpClient(const std::string& host, int port) {
        // Connecting a UDP socket merely fixes its peer and sends nothing. Throws when the host
        // can't be resolved.
        boost::asio::connect(Socket, boost::asio::ip::udp::resolver(Context).resolve(host, std::to_string(port)));
    }
};

Papertrail::Papertrail() {
    const Common::JsonNode* section = Core::RemoteConfig()->Value()->Data.Find("Papertrail");
    // A missing section becomes an empty node, so the reads below need no check of their own.
    const Common::JsonNode settings = section ? *section : Common::JsonNode();
    _udpUrl = settings.GetText("udpUrl");
    _udpPort = settings.GetInt("udpPort");
    _httpsUrl = settings.GetText("httpsUrl");
    _singleLogEndpoint = settings.GetText("singleEndpoint");
    _bulkLogEndpoint = settings.GetText("bulkEndpoint");
    _token = settings.GetText("httpsToken");
    _sendMethod = ReadSendMethod(settings.GetText("sendMethod"));
    Initialize();
}

Papertrail::~Papertrail() = default;

void Papertrail::Initialize() {
    // Basic authorization encodes "user:password"; here the user is empty and the token is the
    // password.
    _auth = Base64Encode(":" + _token);
    Credentials::Hide(_token);
    if (!_token.empty()) Credentials::Hide(_auth);
    _initialized = true;
    // If the constructor throws, _udpClient stays null, while _initialized is already true.
    if (!_udpUrl.empty()) Guarded([this] { _udpClient = std::make_unique<UdpClient>(_udpUrl, _udpPort); });
}

void Papertrail::OnEndSend(const std::error_code& result) {
    if (result) Logger::LogException(std::system_error(result));
}

std::string Papertrail::Base64Encode(const std::string& text) {
    // The function ends its result with a zero.
    std::string encoded((text.size() + 2) / 3 * 4 + 1, '\0');
    const int length =
        EVP_EncodeBlock(reinterpret_cast<unsigned char*>(encoded.data()),
                        reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
    encoded.resize(static_cast<size_t>(length));
    return encoded;
}

// The result carries the token, so PostAsync() asks for it after it has checked the address.
Common::JsonNode Papertrail::GetHeaders() const {
    Common::JsonNode headers;
    headers.Add("Authorization", "Basic " + _auth);
    headers.Add("Content-Type", "application/json; charset=utf-8");
    return headers;
}

}  // namespace Ostrels
