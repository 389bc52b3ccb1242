#include "engine/text/RichText.h"

#include <array>
#include <charconv>

#include "engine/text/TextLayout.h"

namespace Engine {
namespace {

enum Kind { Bold, Italic, Tint, Size, Link, KindCount };
constexpr std::array<std::string_view, KindCount> names{"b", "i", "color", "size", "link"};

bool TryReadSize(std::string_view value, float& size) {
    const bool isShare = value.ends_with('%');
    if (isShare) value.remove_suffix(1);
    const auto [end, failure] = std::from_chars(value.data(), value.data() + value.size(), size);
    if (failure != std::errc() || end != value.data() + value.size() || !(size >= 1 && size <= 1000)) return false;
    if (isShare) size /= -100;
    return true;
}

/// Reads the inside of "<...>". False when it is no tag of ours, and so part of the text.
bool TryOpen(std::string_view tag, Kind& kind, RichStyle& style, std::vector<std::string>& links) {
    const size_t equals = tag.find('=');
    const std::string_view name = tag.substr(0, equals);
    std::string_view value = equals == tag.npos ? std::string_view() : tag.substr(equals + 1);
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    for (int i = 0; i < KindCount; i++) {
        if (names[size_t(i)] != name) continue;
        kind = Kind(i);
        switch (kind) {
            case Bold:
                style.IsBold = true;
                return equals == tag.npos;
            case Italic:
                style.IsItalic = true;
                return equals == tag.npos;
            case Tint: {
                Color color;
                if (!Color::TryParse(value, color)) return false;
                style.Tint = color;
                return true;
            }
            case Size:
                return TryReadSize(value, style.Size);
            case Link:
                if (value.empty()) return false;
                style.Link = int(links.size());
                links.emplace_back(value);
                return true;
            case KindCount:
                break;
        }
    }
    return false;
}

void Restore(Kind kind, RichStyle& style, const RichStyle& before) {
    switch (kind) {
        case Bold:
            style.IsBold = before.IsBold;
            break;
        case Italic:
            style.IsItalic = before.IsItalic;
            break;
        case Tint:
            style.Tint = before.Tint;
            break;
        case Size:
            style.Size = before.Size;
            break;
        case Link:
            style.Link = before.Link;
            break;
        case KindCount:
            break;
    }
}

}  // namespace

RichText RichText::Parse(std::string_view source) {
    RichText text;
    RichStyle style;
    // One stack for each kind of tag, so that crossed closing tags do no harm.
    std::array<std::vector<RichStyle>, KindCount> open;
    text.Stretches.push_back({0, style});
    for (size_t at = 0; at < source.size();) {
        const size_t bracket = source.find('<', at);
        text.Plain += source.substr(at, bracket - at);
        if (bracket == source.npos) break;
        const size_t end = source.find_first_of("<>", bracket + 1);
        bool isTag = false;
        if (end != source.npos && source[end] == '>') {
            const std::string_view tag = source.substr(bracket + 1, end - bracket - 1);
            const RichStyle before = style;
            if (tag.starts_with('/')) {
                for (int i = 0; i < KindCount; i++) {
                    auto& stack = open[size_t(i)];
                    if (names[size_t(i)] != tag.substr(1) || stack.empty()) continue;
                    Restore(Kind(i), style, stack.back());
                    stack.pop_back();
                    isTag = true;
                }
            } else if (Kind kind; TryOpen(tag, kind, style, text.Links)) {
                open[kind].push_back(before);
                isTag = true;
            } else {
                style = before;
            }
        }
        if (isTag) {
            if (text.Stretches.back().Start == text.Plain.size())
                text.Stretches.back().Style = style;
            else
                text.Stretches.push_back({text.Plain.size(), style});
            at = end + 1;
        } else {
            text.Plain += '<';
            at = bracket + 1;
        }
    }
    return text;
}

}  // namespace Engine
