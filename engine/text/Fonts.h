#pragma once
#include <memory>
#include <string>
#include <vector>

namespace Engine {

/// Font files and the letters drawn from them. One for the whole game; main thread only; must outlive all layouts.
///
/// Families: "Body" for running text, "Title" for headings and numbers, "Display" for names of screens and great
/// moments. A letter that the family lacks comes from the font made for its script, so that every language shows.
class Fonts {
public:
    /// Looks for font files below these folders first, then where the system keeps them.
    explicit Fonts(const std::vector<std::string>& folders = {});
    ~Fonts();
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;

    /// "ja", "zh-Hant", …: Chinese characters are drawn as this language draws them. Layouts made before keep theirs.
    void SetLanguage(const std::string& locale);

    /// Whether any text can be shown: at least the family's own fonts were found.
    bool IsUsable() const;

    struct Library;
    Library& Internals() const { return *_library; }

private:
    std::unique_ptr<Library> _library;
};

}  // namespace Engine
