#pragma once
#include <string>

namespace Ostrels::Credentials {

/// From now on this value is masked wherever it stands in a text, for services that want it inside an address.
/// Any thread.
void Hide(std::string secret);

/// The text with "***" in place of hidden values, of the values of fields such as token=... or "token": "...", and of
/// what follows "Bearer". Any thread.
std::string Mask(std::string text);

}  // namespace Ostrels::Credentials
