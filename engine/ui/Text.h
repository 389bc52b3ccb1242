#pragma once
#include <optional>

#include "engine/text/TextLayout.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace Engine {

constexpr std::pair<const char*, HorizontalAlign> HorizontalAlignNames[] = {{"Start", HorizontalAlign::Start},
                                                                            {"Left", HorizontalAlign::Left},
                                                                            {"Center", HorizontalAlign::Center},
                                                                            {"Right", HorizontalAlign::Right}};
constexpr auto& NamesOf(HorizontalAlign) {
    return HorizontalAlignNames;
}
constexpr std::pair<const char*, VerticalAlign> VerticalAlignNames[] = {
    {"Top", VerticalAlign::Top}, {"Middle", VerticalAlign::Middle}, {"Bottom", VerticalAlign::Bottom}};
constexpr auto& NamesOf(VerticalAlign) {
    return VerticalAlignNames;
}
constexpr std::pair<const char*, TextOverflow> TextOverflowNames[] = {
    {"Visible", TextOverflow::Visible}, {"Ellipsis", TextOverflow::Ellipsis}, {"Shrink", TextOverflow::Shrink}};
constexpr auto& NamesOf(TextOverflow) {
    return TextOverflowNames;
}

/// Text in any language, with the tags that TextLayout knows.
class Text final : public Graphic, public ILayoutElement {
    ENGINE_CLASS(Text, Graphic) {
        FIELD(_text);
        FIELD(_font);
        FIELD(_fontSize);
        FIELD(_minFontSize);
        FIELD(_bold);
        FIELD(_italic);
        FIELD(_richText);
        FIELD(_wrap);
        FIELD(_horizontal);
        FIELD(_vertical);
        FIELD(_overflow);
        FIELD(_lineSpacing);
        FIELD(_outlineColor);
        FIELD(_outlineWidth);
        FIELD(_shadowColor);
        FIELD(_shadowOffset);
    }

public:
    Text();

    const std::string& GetText() const { return _text; }
    void SetText(std::string text);
    float FontSize() const { return _fontSize; }
    void SetFontSize(float size);
    /// Off: tags are shown as they stand, for names that players chose.
    void SetRichText(bool isRich);

    /// Characters as a reader counts them, without tags.
    size_t CharacterCount();
    /// Typing effect: how many of them show; the lines stay where they are.
    size_t MaxVisibleCharacters() const { return _maxVisibleCharacters; }
    void SetMaxVisibleCharacters(size_t count) { _maxVisibleCharacters = count; }

    /// The link at a point of its own space; null when there is none. A text with links takes touches.
    const std::string* LinkAt(glm::vec2 local);
    bool IsRaycastTarget() const override { return _raycastTarget || _hasLinks; }

    /// The lines in their present box. Positions count from the lower-left corner of the rectangle.
    TextLayout& Lines();

    void Draw(DrawList& list, const Placement& placement, float alpha) override;
    LayoutSizes LayoutInput(Axis axis) override;
    void OnCreate() override { TextChanged(); }
    std::string Summary() const override { return "\"" + _text + "\""; }

private:
    void TextChanged();
    void LayOut(glm::vec2 box);

    std::string _text;
    std::string _font = "Body";
    float _fontSize = TypeScale::Body;
    float _minFontSize = 14;  // how far "Shrink" may go
    bool _bold = false;
    bool _italic = false;
    bool _richText = true;
    bool _wrap = true;
    HorizontalAlign _horizontal = HorizontalAlign::Start;
    VerticalAlign _vertical = VerticalAlign::Middle;
    TextOverflow _overflow = TextOverflow::Visible;
    float _lineSpacing = 1;
    Color _outlineColor{0, 0, 0, 0};
    float _outlineWidth = 0;
    Color _shadowColor{0, 0, 0, 0};
    glm::vec2 _shadowOffset{0, -3};

    size_t _maxVisibleCharacters = SIZE_MAX;
    bool _hasLinks = false;
    bool _isStale = true;
    glm::vec2 _box{0};
    float _wantedWidth = -1;         // below 0: not known
    glm::vec2 _wantedHeight{-1, 0};  // for a width, and the height itself
    std::optional<TextLayout> _layout;
};

}  // namespace Engine
