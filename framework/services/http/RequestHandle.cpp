#include "framework/services/http/RequestHandle.h"

#include <algorithm>
#include <utility>

namespace Ostrels {

namespace {

constexpr std::pair<int, const char*> StatusNames[] = {
    {100, "Continue"},
    {101, "SwitchingProtocols"},
    {200, "OK"},
    {201, "Created"},
    {202, "Accepted"},
    {203, "NonAuthoritativeInformation"},
    {204, "NoContent"},
    {205, "ResetContent"},
    {206, "PartialContent"},
    {300, "MultipleChoices"},
    {301, "MovedPermanently"},
    {302, "Found"},
    {303, "SeeOther"},
    {304, "NotModified"},
    {305, "UseProxy"},
    {307, "TemporaryRedirect"},
    {308, "PermanentRedirect"},
    {400, "BadRequest"},
    {401, "Unauthorized"},
    {402, "PaymentRequired"},
    {403, "Forbidden"},
    {404, "NotFound"},
    {405, "MethodNotAllowed"},
    {406, "NotAcceptable"},
    {407, "ProxyAuthenticationRequired"},
    {408, "RequestTimeout"},
    {409, "Conflict"},
    {410, "Gone"},
    {411, "LengthRequired"},
    {412, "PreconditionFailed"},
    {413, "RequestEntityTooLarge"},
    {414, "RequestUriTooLong"},
    {415, "UnsupportedMediaType"},
    {416, "RequestedRangeNotSatisfiable"},
    {417, "ExpectationFailed"},
    {421, "MisdirectedRequest"},
    {422, "UnprocessableEntity"},
    {423, "Locked"},
    {424, "FailedDependency"},
    {426, "UpgradeRequired"},
    {428, "PreconditionRequired"},
    {429, "TooManyRequests"},
    {431, "RequestHeaderFieldsTooLarge"},
    {451, "UnavailableForLegalReasons"},
    {500, "InternalServerError"},
    {501, "NotImplemented"},
    {502, "BadGateway"},
    {503, "ServiceUnavailable"},
    {504, "GatewayTimeout"},
    {505, "HttpVersionNotSupported"},
    {507, "InsufficientStorage"},
    {511, "NetworkAuthenticationRequired"},
};

}  // namespace

ResponseHandle::ResponseHandle(const std::shared_ptr<IRequestHandle>& requestHandle, int statusCode,
                               Common::JsonNode json, std::string message, std::string uri, bool simulated)
    : _requestHandle(requestHandle),
      _content(std::make_shared<Content>(
          Content{statusCode, std::move(json), std::move(message), std::move(uri), simulated})) {}

const std::shared_ptr<const ResponseHandle::Content>& ResponseHandle::Empty() {
    static const std::shared_ptr<const Content> empty = std::make_shared<Content>();
    return empty;
}

void ResponseHandle::InvokeOnComplete() const {
    if (const auto handle = RequestHandle()) handle->Invoke(*this);
}

void ResponseHandle::InvokeError() const {
    if (const auto handle = RequestHandle()) handle->InvokeError(*this);
}

std::string ResponseHandle::GetErrorMessage() const {
    return "Error on call " + Uri() + " Code: " + GetStatusName(StatusCode()) + " Message: " + Message();
}

std::string ResponseHandle::ToString() const {
    return "Status Code " + GetStatusName(StatusCode()) + " JsonMessage " + JsonMessage().ToText() + " Message " +
           Message() + " Uri " + Uri();
}

bool ResponseHandle::operator==(const ResponseHandle& other) const {
    return StatusCode() == other.StatusCode() && Message() == other.Message() && Uri() == other.Uri();
}

std::string ResponseHandle::GetStatusName(int statusCode) {
    const auto* found = std::find_if(std::begin(StatusNames), std::end(StatusNames),
                                     [&](const auto& entry) { return entry.first == statusCode; });
    return found == std::end(StatusNames) ? std::to_string(statusCode) : found->second;
}

Outcome OutcomeOf(const ResponseHandle& response) {
    constexpr int noAnswer = 408, tooMany = 429, firstServerFailure = 500;
    const int status = response.StatusCode();
    if (status == 0 || status == noAnswer || status == tooMany || status >= firstServerFailure) {
        return Outcome::NoAnswer;
    }
    // Services always answer with a document.
    const Common::JsonNode& body = response.JsonMessage();
    if (!body.IsObject() || body.Count() == 0) return Outcome::Nonsense;
    return response.HasError() ? Outcome::Refused : Outcome::Done;
}

}  // namespace Ostrels
