#include "client/TextColors.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "framework/core/modules/Core.h"

namespace Ostrels {

void TextColors::OnInitialize() {
    _dic.clear();
    for (const TextColor& entry : _colors) _dic.insert_or_assign(entry.Name, entry.Color);
}

bool TextColors::TryGetValue(const std::string& id, Engine::Color& color) const {
    const auto found = _dic.find(id);
    if (found == _dic.end()) return false;
    color = found->second;
    return true;
}

Engine::Color TextColors::GetColor(const std::string& id, const Engine::Color& fallback) const {
    Engine::Color color = fallback;
    TryGetValue(id, color);
    return color;
}

std::string TextColors::GetTextWitColorAndPercentageSize(const std::string& text, const std::string& colorId,
                                                         int32_t size, const Engine::Color& defaultColor) {
    constexpr Engine::Color white{1, 1, 1, 1};
    const bool isUnset = defaultColor.R == 0 && defaultColor.G == 0 && defaultColor.B == 0 && defaultColor.A == 0;
    Engine::Color color = isUnset ? white : defaultColor;
    std::shared_ptr<const TextColors> colors;
    if (Core::Configurations() && Core::Configurations()->TryGetConfiguration(colors)) {
        color = colors->GetColor(colorId, white);
    }
    const auto byte = [](float channel) {
        return static_cast<unsigned>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
    };
    char hex[8];
    std::snprintf(hex, sizeof hex, "%02X%02X%02X", byte(color.R), byte(color.G), byte(color.B));
    return std::string("<color=#") + hex + "><size=" + std::to_string(size) + "%>" + text + "</size></color>";
}

}  // namespace Ostrels
