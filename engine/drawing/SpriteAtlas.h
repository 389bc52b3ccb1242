#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/drawing/Shelves.h"
#include "engine/drawing/Sprite.h"

namespace Engine {

/// Sprites by exact name, packed together so that whole screens draw in one call.
///
/// Pictures are SVG or PNG files below a folder; the name is the path below it without the ending ("icons/flame").
/// Vector pictures are drawn at the density of the screen, so that they are sharp on every one. Inside an SVG file an
/// element with the id "slice" is not drawn: it marks the part that nine-slice drawing stretches.
class SpriteAtlas {
public:
    /// `density` is pixels for one canvas unit. Files that cannot be read are named in `Errors` and left out.
    static SpriteAtlas LoadFolder(const std::string& folder, float density = 1);

    /// Packs a picture of our own making. A later sprite of the same name replaces the earlier one.
    SpriteRef Add(const std::string& name, const Bitmap& pixels, float density = 1, Border edges = {});

    /// Null when there is no such sprite.
    SpriteRef Find(std::string_view name) const;
    std::vector<std::string> Names() const;
    const std::vector<std::string>& Errors() const { return _errors; }
    const std::vector<std::shared_ptr<Texture>>& Pages() const { return _pages; }

private:
    struct NameHash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    std::unordered_map<std::string, SpriteRef, NameHash, std::equal_to<>> _sprites;
    std::vector<std::shared_ptr<Texture>> _pages;
    std::vector<std::string> _errors;
    static constexpr int pageSide = 2048;
    std::shared_ptr<Texture> _shared;  // the page being filled
    Shelves _room{pageSide};
};

}  // namespace Engine
