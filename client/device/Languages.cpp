/*
 * Keeps the texts by term and then by language, and decides which language is current. Sources are
 * added first, then ChooseFirst() picks the language to start with, and from there Find() answers
 * from that language. Choose() changes it, stores the choice and tells the listeners of OnChange.
 */
#include "client/device/Languages.h"

#include <algorithm>
#include <stdexcept>

#include "common/json/JsonNode.h"
#include "engine/world/Preferences.h"

namespace Ostrels {

namespace {
constexpr const char* PreferenceKey = "Language";
}

// Merges into what earlier sources gave; a repeated term and language takes the later text. The
// first source must list languages, as later ones may rely on that list. The throws here come
// before anything is stored.
void Languages::AddSource(std::string_view json) {
    Common::JsonNode document;
    Common::JsonError error;
    if (!Common::JsonNode::TryParse(json, document, &error)) throw std::runtime_error(error.ToString());
    const Common::JsonNode* terms = document.Find("terms");
    if (!terms) throw std::runtime_error("\"terms\" is missing");
    if (const Common::JsonNode* languages = document.Find("languages")) {
        for (const Common::JsonNode& language : languages->Children()) {
            _languages.push_back({language.GetText("name"), language.GetBool("enabled", true)});
        }
    }
    if (_languages.empty()) throw std::runtime_error("there is no language among the texts");
    for (size_t i = 0; i < terms->Keys().size(); ++i) {
        // Keys and children run in parallel: child i belongs to key i.
        const Common::JsonNode& texts = terms->Children()[i];
        for (size_t j = 0; j < texts.Keys().size(); ++j) {
            _terms[terms->Keys()[i]][texts.Keys()[j]] = texts.Children()[j].Text();
        }
    }
}

void Languages::ChooseFirst(const std::string& deviceLanguage) {
    const std::vector<std::string> enabled = Names(false);
    if (enabled.empty()) return;
    _current = _preferences.GetString(PreferenceKey, deviceLanguage);
    // With "French" stored but disabled and an unknown device language, the first enabled language
    // wins. Neither saves nor raises OnChange.
    if (!IsEnabled(_current)) _current = IsEnabled(deviceLanguage) ? deviceLanguage : enabled.front();
}

const std::string* Languages::Find(const std::string& term) const {
    const auto texts = _terms.find(term);
    if (texts == _terms.end()) return nullptr;
    auto text = texts->second.find(_current);
    // The fallback is the first language listed, even if it is disabled.
    if (text == texts->second.end() && !_languages.empty()) text = texts->second.find(_languages.front().Name);
    return text == texts->second.end() ? nullptr : &text->second;
}

std::vector<std::string> Languages::Names(bool includeDisabled) const {
    std::vector<std::string> names;
    for (const Language& language : _languages) {
        if (language.IsEnabled || includeDisabled) names.push_back(language.Name);
    }
    return names;
}

bool Languages::IsEnabled(const std::string& language) const {
    return std::any_of(_languages.begin(), _languages.end(),
                       [&](const Language& known) { return known.IsEnabled && known.Name == language; });
}

bool Languages::Choose(const std::string& language) {
    if (!IsEnabled(language)) return false;
    if (language == _current) return true;
    // Set before the event, so that listeners already find the new texts.
    _current = language;
    _preferences.SetString(PreferenceKey, language);
    _preferences.Save();
    OnChange.Raise();
    return true;
}

}  // namespace Ostrels
