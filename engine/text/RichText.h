#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/drawing/Color.h"

namespace Engine {

/// How a stretch of a tagged text looks.
struct RichStyle {
    std::optional<Color> Tint;
    float Size = 0;  // above 0: canvas units; below 0: that many times the text's own size
    bool IsBold = false, IsItalic = false;
    int Link = -1;  // index into `RichText::Links`
};

struct RichText {
    struct Stretch {
        size_t Start;  // byte in `Plain`
        RichStyle Style;
    };
    std::string Plain;
    std::vector<Stretch> Stretches;  // the first starts at 0
    std::vector<std::string> Links;

    static RichText Parse(std::string_view source);
};

}  // namespace Engine
