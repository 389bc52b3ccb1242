#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/world/Event.h"

namespace Engine {
class Preferences;
}

namespace Ostrels {

/// The game's texts in all languages, and the language that the player has chosen. The device remembers the choice.
class Languages {
public:
    explicit Languages(Engine::Preferences& preferences) : _preferences(preferences) {}

    /// Adds texts: {"languages": [{"name": "English"}, {"name": "French", "enabled": false}],
    ///              "terms": {"App/greeting": {"English": "Hello", "French": "Bonjour"}}}
    /// One source names the languages; others only have terms. Throws when it is no such document.
    void AddSource(std::string_view json);
    /// Starts with the language chosen earlier, else with the device's, else with the first.
    void ChooseFirst(const std::string& deviceLanguage);

    /// Null for an unknown term. A term that lacks the current language gives its text in the first one.
    const std::string* Find(const std::string& term) const;

    std::vector<std::string> Names(bool includeDisabled) const;
    const std::string& Current() const { return _current; }
    /// False for an unknown or disabled language.
    bool Choose(const std::string& language);

    Engine::Event<> OnChange;

private:
    struct Language {
        std::string Name;
        bool IsEnabled;
    };
    bool IsEnabled(const std::string& language) const;

    Engine::Preferences& _preferences;
    std::vector<Language> _languages;
    std::map<std::string, std::map<std::string, std::string>> _terms;
    std::string _current;
};

}  // namespace Ostrels
