/*
 * Resolves colours and type sizes from text by scanning two small constant tables; a match is
 * copied to the out parameter, while an unknown name returns false and leaves that parameter as it
 * was.
 */
#include "engine/drawing/Look.h"

#include <algorithm>

namespace Engine::Palette {
namespace {
// A new colour needs a row here as well, or neither All nor TryFind will know it.
constexpr Entry entries[] = {
    {"Night", Night},   {"Surface", Surface},   {"Raised", Raised},     {"Line", Line}, {"Shade", Shade},
    {"Text", Text},     {"TextSoft", TextSoft}, {"TextDark", TextDark}, {"Link", Link}, {"Primary", Primary},
    {"Accent", Accent}, {"Good", Good},         {"Warning", Warning},   {"Bad", Bad},   {"Disabled", Disabled},
    {"Fire", Fire},     {"Water", Water},       {"Plant", Plant},       {"Ice", Ice},   {"Storm", Storm},
    {"Wind", Wind},     {"Earth", Earth},       {"Light", Light},       {"Dark", Dark},
};
}

std::span<const Entry> All() {
    // The span views static storage, so callers may keep it.
    return entries;
}

bool TryFind(std::string_view name, Color& color) {
    const auto* found = std::ranges::find(entries, name, &Entry::Name);
    if (found == std::end(entries)) return false;
    color = found->Value;
    return true;
}

}  // namespace Engine::Palette

namespace Engine::TypeScale {

bool TryFind(std::string_view name, float& size) {
    constexpr std::pair<std::string_view, float> sizes[] = {{"Small", Small}, {"Body", Body},
                                                            {"Label", Label}, {"Heading", Heading},
                                                            {"Title", Title}, {"Display", Display}};
    // Only the names are compared, exactly and with case: "Title" gives 64, "title" gives false.
    const auto* found = std::ranges::find(sizes, name, &std::pair<std::string_view, float>::first);
    if (found == std::end(sizes)) return false;
    size = found->second;
    return true;
}

}  // namespace Engine::TypeScale
