#pragma once
#include <string>

#include "framework/services/http/RequestHandle.h"

namespace Ostrels {

/// What the game's backend says about a failed call.
struct TessikError {
    std::string Message;
    std::string Code;  // "TSK_" and four digits

    void Deserialize(const Common::JsonNode& json) {
        Message = json.GetText("message");
        Code = json.GetText("code");
    }
    std::string ToString() const { return "Message: " + Message + " Code: " + Code; }
};

/// A handle that also knows the backend's error, as soon as the OnError listeners have run.
template <class T>
class TessikRequestHandle : public RequestHandle<T> {
public:
    Ostrels::TessikError TessikError;

    const std::string& ErrorCode() const { return TessikError.Code; }
    const std::string& ErrorMessage() const { return TessikError.Message; }

    void InvokeError(const ResponseHandle& response) override {
        RequestHandle<T>::InvokeError(response);
        if (response.JsonMessage().IsNull()) {
            TessikError = {response.Message(), ResponseHandle::GetStatusName(response.StatusCode())};
            return;
        }
        TessikError.Deserialize(response.JsonMessage());
        Logger::LogError("Tessik Error: " + TessikError.ToString());
    }
};

template <class T>
using TessikRequestHandlePtr = std::shared_ptr<TessikRequestHandle<T>>;

}  // namespace Ostrels
