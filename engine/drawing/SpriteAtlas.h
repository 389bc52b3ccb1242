#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/drawing/Shelves.h"
#include "engine/drawing/Sprite.h"

namespace Engine {

/// Sprites by exact name, packed together so that whole screens draw in one call.
class SpriteAtlas {
public:
    /// Packs a picture of our own making. A later sprite of the same name replaces the earlier one.
    SpriteRef Add(const std::string& name, const Bitmap& pixels, float density = 1, Border edges = {});

    /// Null when there is no such sprite.
    SpriteRef Find(std::string_view name) const;
    void Remove(std::string_view name);
    /// Drops the pages on which nobody has held a sprite, neither now nor at the last call.
    void ReleaseUnused();
    size_t PageCount() const { return _pages.size(); }

private:
    struct Page {
        std::shared_ptr<Texture> Picture;
        std::vector<std::string> Names;
        bool WasIdle;
    };
    struct NameHash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    std::unordered_map<std::string, SpriteRef, NameHash, std::equal_to<>> _sprites;
    std::vector<Page> _pages;
    static constexpr int pageSide = 2048;
    std::shared_ptr<Texture> _shared;  // the page being filled
    Shelves _room{pageSide};
};

}  // namespace Engine
