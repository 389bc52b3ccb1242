#pragma once
#include <stdexcept>
#include <string>
#include <vector>

#include "framework/core/values/JSONObjectExt.h"

namespace Ostrels {

/// What an event of the socket carries: an array of values.
class SocketIOResponse {
public:
    SocketIOResponse() = default;
    explicit SocketIOResponse(JsonNode arguments) : _arguments(std::move(arguments)) {}

    const JsonNode& Arguments() const { return _arguments; }
    size_t Count() const { return _arguments.Count(); }
    /// Throws when there is no such value.
    template <JsonDeserializable T>
    T GetValue(size_t index = 0) const {
        if (index >= Count()) throw std::runtime_error("The event has no value " + std::to_string(index));
        T value;
        value.Deserialize(_arguments.Children()[index]);
        return value;
    }
    /// The array as JSON.
    std::string ToString() const { return _arguments.ToText(); }

private:
    JsonNode _arguments{JsonNode::Kind::Array};
};

}  // namespace Ostrels
