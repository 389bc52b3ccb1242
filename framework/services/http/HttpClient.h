#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "common/json/JsonNode.h"

namespace Ostrels {

struct HttpCall {
    std::string Method;
    std::string Url;
    std::vector<std::pair<std::string, std::string>> Headers;
    std::optional<std::string> Body;  // UTF-8
};

/// Why no answer came.
enum class HttpFailure { None, Timeout, HostNotFound, AddressInvalid, Other };

struct HttpAnswer {
    HttpFailure Failure = HttpFailure::None;
    std::string Error;  // of a failure, for the log; may hold the address
    int Status = 0;
    int64_t Date = 0;  // when the server answered, in milliseconds since 1970; 0 when it does not say
    std::string Body;
    /// The body read as a document; an empty object when there is none.
    Common::JsonNode Json{Common::JsonNode::Kind::Object};
    /// Why the body is no document; empty when it is one or there is none.
    std::string BodyError;
};

/// Transfers over HTTP on one worker thread, which also reads the documents and keeps connections open for the next
/// call. Everything else, the receivers included, belongs to the thread that owns the client.
class HttpClient {
public:
    using Id = uint64_t;
    using Receiver = std::function<void(HttpAnswer)>;
    /// Bytes of an answer; a longer one is a failure.
    static constexpr size_t LargestBody = 64 * 1024 * 1024;

    HttpClient();
    /// Drops what is under way.
    ~HttpClient();
    HttpClient(const HttpClient&) = delete;
    HttpClient& operator=(const HttpClient&) = delete;

    Id Send(std::shared_ptr<const HttpCall> call, int64_t timeoutInMilliseconds, Receiver receiver);
    /// The receiver is not called any more.
    void Cancel(Id id);
    /// Calls the receivers of all calls that have ended.
    void Deliver();

private:
    class Worker;
    std::unique_ptr<Worker> _worker;
    std::unordered_map<Id, Receiver> _waiting;
    Id _lastId = 0;
};

}  // namespace Ostrels
