#include "engine/drawing/Look.h"

#include <algorithm>

namespace Engine::Palette {
namespace {
constexpr Entry entries[] = {
    {"Night", Night},   {"Surface", Surface},   {"Raised", Raised},     {"Line", Line}, {"Shade", Shade},
    {"Text", Text},     {"TextSoft", TextSoft}, {"TextDark", TextDark}, {"Link", Link}, {"Primary", Primary},
    {"Accent", Accent}, {"Good", Good},         {"Warning", Warning},   {"Bad", Bad},   {"Disabled", Disabled},
    {"Fire", Fire},     {"Water", Water},       {"Plant", Plant},       {"Ice", Ice},   {"Storm", Storm},
    {"Wind", Wind},     {"Earth", Earth},       {"Light", Light},       {"Dark", Dark},
};
}

std::span<const Entry> All() {
    return entries;
}

bool TryFind(std::string_view name, Color& color) {
    const auto* found = std::ranges::find(entries, name, &Entry::Name);
    if (found == std::end(entries)) return false;
    color = found->Value;
    return true;
}

}  // namespace Engine::Palette
