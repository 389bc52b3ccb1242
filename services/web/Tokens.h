#pragma once
#include <string>

#include "common/json/JsonNode.h"

namespace Ostrels::Online {

// A token in the form header.payload.signature. The last part is random: whoever checks a token looks it up in the
// store.
std::string MakeToken(const Common::JsonNode& payload);

}  // namespace Ostrels::Online
