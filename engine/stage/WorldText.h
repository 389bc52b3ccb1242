#pragma once
#include "engine/stage/WorldRenderer.h"
#include "engine/text/TextLayout.h"

namespace Engine {

/// Text in the world, centred on its object, with the tags that TextLayout knows.
class WorldText final : public WorldRenderer {
    ENGINE_CLASS(WorldText, WorldRenderer) {
        FIELD(_text);
        FIELD(_font);
        FIELD(_fontSize);
        FIELD(_bold);
        FIELD(_outlineColor);
        FIELD(_outlineWidth);
        FIELD(_shadowColor);
    }

public:
    const std::string& GetText() const { return _text; }
    void SetText(std::string text);

    Bounds GetBounds() const override;
    void Draw(DrawList& list, const Camera& view) override;
    std::string Summary() const override { return "\"" + _text + "\""; }

private:
    TextLayout& Lines() const;

    std::string _text;
    std::string _font = "Body";
    float _fontSize = 2;  // world units
    bool _bold = true;
    Color _outlineColor{0, 0, 0, 0};
    float _outlineWidth = 0;  // as on a canvas, for letters of size 64
    Color _shadowColor{0, 0, 0, 0};
    mutable std::optional<TextLayout> _layout;
    mutable bool _isStale = true;
};

}  // namespace Engine
