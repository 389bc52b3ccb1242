#pragma once
#include <string>

namespace Ostrels::LocalizationKeys {

/// For a text that stands in the code: its term is "Texts/" and the English text, which also stands in for a missing
/// translation.
std::string GetTextTranslation(const std::string& english);

}  // namespace Ostrels::LocalizationKeys
