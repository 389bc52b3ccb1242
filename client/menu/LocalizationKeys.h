// The terms of the game's texts.
#pragma once
#include <string>

#include "framework/ui/Localization.h"

namespace Ostrels::LocalizationKeys {

// The translation, or the term itself when it has none.
std::string GetErrorTranslation(const std::string& key);
std::string GetButtonTranslation(const std::string& key);

}  // namespace Ostrels::LocalizationKeys
