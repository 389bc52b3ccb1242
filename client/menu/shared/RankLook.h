#pragma once
#include <algorithm>
#include <string>
#include <vector>

#include "engine/drawing/Look.h"
#include "engine/ui/Image.h"

namespace Ostrels {

/// How the things of a rarity are marked.
struct RankLook {
    ENGINE_RECORD(RankLook) {
        FIELD(Rank);
        FIELD(Sprite);
        FIELD(BackgroundColor);
    }
    std::string Rank;
    Engine::SpriteRef Sprite;
    Engine::Color BackgroundColor = Engine::Palette::TextSoft;

    /// Shows the badge and gives the rarity's look. An unknown rarity has neither.
    static const RankLook* Show(const std::vector<RankLook>& ranks, const std::string& rank, Engine::Image& badge) {
        const auto look = std::ranges::find(ranks, rank, &RankLook::Rank);
        badge.Owner().SetActive(look != ranks.end());
        if (look == ranks.end()) return nullptr;
        badge.SetSprite(look->Sprite);
        return &*look;
    }
};

}  // namespace Ostrels
