#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/drawing/Color.h"
#include "engine/world/ClassInfo.h"
#include "framework/services/ConfigurationsManager.h"

namespace Ostrels {

/// Colours for parts of texts, by name.
class TextColors : public IConfigurationInitializer {
    ENGINE_RECORD(TextColors) { FIELD(_colors); }

public:
    struct TextColor {
        ENGINE_RECORD(TextColor) {
            FIELD(Name);
            FIELD(Color);
        }
        std::string Name;
        Engine::Color Color;
    };

    void OnInitialize() override;
    Engine::Color GetColor(const std::string& id, const Engine::Color& fallback) const;
    bool TryGetValue(const std::string& id, Engine::Color& color) const;

    /// Marks the text up. Without a configuration of colours it takes the default one, or white when that is all zero.
    static std::string GetTextWitColorAndPercentageSize(const std::string& text, const std::string& colorId,
                                                        int32_t size, const Engine::Color& defaultColor);

private:
    std::vector<TextColor> _colors;
    std::unordered_map<std::string, Engine::Color> _dic;
};

}  // namespace Ostrels
