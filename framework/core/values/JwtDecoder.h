#pragma once
#include <string_view>

#include "common/json/JsonNode.h"

namespace Ostrels::JwtDecoder {

/// The middle part of a token. Nobody checks the signature here: good for showing and for session data, never for a
/// decision about trust. Throws when the token is malformed.
Common::JsonNode DecodePayload(std::string_view jwtToken);

/// The same, read by a new T.
template <class T>
T DecodePayload(std::string_view jwtToken) {
    T result;
    result.Deserialize(DecodePayload(jwtToken));
    return result;
}

}  // namespace Ostrels::JwtDecoder
