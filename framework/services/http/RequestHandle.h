#pragma once
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>

#include "common/json/JsonNode.h"
#include "engine/world/Event.h"
#include "engine/world/Tasks.h"
#include "framework/services/Logger.h"

namespace Ostrels {

class IRequestHandle;
template <class T>
class RequestHandle;

/// The answer to a call. Copies share the content.
class ResponseHandle {
public:
    /// The empty answer of a module that has been disposed: status 0.
    ResponseHandle() = default;
    /// `simulated` marks an answer that was made here, without the network.
    ResponseHandle(const std::shared_ptr<IRequestHandle>& requestHandle, int statusCode, Common::JsonNode json,
                   std::string message, std::string uri, bool simulated = false);

    /// Whose events this answer fires; null when there is none or nobody keeps it.
    std::shared_ptr<IRequestHandle> RequestHandle() const { return _requestHandle.lock(); }
    /// The status of a call whose sign-in no longer holds.
    static constexpr int Unauthorized = 401;

    /// 408 when no answer came.
    int StatusCode() const { return _content->StatusCode; }
    bool HasError() const { return StatusCode() >= 300; }
    /// An empty object when the body was empty or no document.
    const Common::JsonNode& JsonMessage() const { return _content->Json; }
    /// The body's text, or the error text that was found in it.
    const std::string& Message() const { return _content->Message; }
    const std::string& Uri() const { return _content->Uri; }
    bool Simulated() const { return _content->Simulated; }

    void InvokeOnComplete() const;
    void InvokeError() const;

    std::string GetErrorMessage() const;
    std::string ToString() const;
    bool operator==(const ResponseHandle& other) const;

    /// "NotFound" for 404; the number for a status without a name.
    static std::string GetStatusName(int statusCode);

private:
    struct Content {
        int StatusCode = 0;
        Common::JsonNode Json{Common::JsonNode::Kind::Object};
        std::string Message;
        std::string Uri;
        bool Simulated = false;
    };
    static const std::shared_ptr<const Content>& Empty();

    std::weak_ptr<IRequestHandle> _requestHandle;
    std::shared_ptr<const Content> _content = Empty();
};

/// How a call has ended, as far as its answer tells.
enum class Outcome {
    Done,
    Refused,   // nothing was done, and trying again would not help
    NoAnswer,  // nobody knows whether it was done
    Nonsense,  // somebody else has answered, such as a proxy with its own page
};
Outcome OutcomeOf(const ResponseHandle& response);
template <class T>
Outcome OutcomeOf(const RequestHandle<T>& answered) {
    return OutcomeOf(answered.Response());
}

/// A failed answer that is worth another try.
class RequestException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// What the HTTP layer needs of a handle.
class IRequestHandle {
public:
    virtual ~IRequestHandle() = default;
    virtual const Engine::Task<ResponseHandle>& GetTask() const = 0;
    virtual void SetTask(Engine::Task<ResponseHandle> task) = 0;
    virtual bool HasError() const = 0;
    virtual void Invoke(const ResponseHandle& response) = 0;
    virtual void InvokeError(const ResponseHandle& response) = 0;
    virtual void GetResult(const ResponseHandle& response) = 0;
};

/// What the caller of an HTTP call holds. Right after the call, set ProcessResponse and listen to the events: no answer
/// comes before the call has returned. The answer comes also when the caller has dropped the handle.
template <class T>
class RequestHandle : public IRequestHandle {
public:
    /// Ends with the answer, before the events.
    Engine::Task<ResponseHandle> Task;
    /// For every answer, failures included.
    Engine::Event<RequestHandle&> OnComplete;
    /// After OnComplete, for a status of 300 and more.
    Engine::Event<const ResponseHandle&> OnError;
    /// Makes the Result. Runs for failures, too, and must then give something harmless.
    std::function<T(const ResponseHandle&)> ProcessResponse;
    T Result{};

    bool HasError() const override { return _response.HasError(); }
    /// The empty one until it has come.
    const ResponseHandle& Response() const { return _response; }
    int StatusCode() const { return _response.StatusCode(); }
    const Common::JsonNode& JsonMessage() const { return _response.JsonMessage(); }
    const std::string& Message() const { return _response.Message(); }
    const std::string& Uri() const { return _response.Uri(); }
    bool Simulated() const { return _response.Simulated(); }

    const Engine::Task<ResponseHandle>& GetTask() const override { return Task; }
    void SetTask(Engine::Task<ResponseHandle> task) override { Task = std::move(task); }

    void GetResult(const ResponseHandle& response) override {
        SetResponse(response);
        if (ProcessResponse) Result = ProcessResponse(response);
    }
    void SetResponse(const ResponseHandle& response) { _response = response; }

    void Invoke(const ResponseHandle&) override {
        try {
            OnComplete.Raise(*this);
        } catch (const std::exception& exception) {
            Logger::LogError("Error invoking OnComplete event of RequestHandle");
            Logger::LogException(exception);
        }
    }
    void InvokeError(const ResponseHandle& response) override {
        try {
            OnError.Raise(response);
        } catch (const std::exception& exception) {
            Logger::LogError("Error invoking OnError event of RequestHandle");
            Logger::LogException(exception);
        }
    }

private:
    ResponseHandle _response;
};

template <class T>
using RequestHandlePtr = std::shared_ptr<RequestHandle<T>>;

}  // namespace Ostrels
