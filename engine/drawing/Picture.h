#pragma once
#include <filesystem>
#include <string>

#include "engine/drawing/Bitmap.h"
#include "engine/drawing/Sprite.h"

namespace Engine {

/// A picture file as pixels, ready to become a sprite.
struct Picture {
    Bitmap Pixels;
    float Density = 1;  // pixels for one canvas unit
    Border Edges;

    /// Reads a PNG file, or draws an SVG file at that density. Inside an SVG file an element with the id "slice" is not
    /// drawn: it marks the part that nine-slice drawing stretches. Any thread.
    static bool TryRead(const std::filesystem::path& file, float density, Picture& picture, std::string& error);

    /// The same, but an SVG file is drawn only once: `drawn` names the file that keeps the result until the picture or
    /// the density changes. Without a name nothing is kept.
    static bool TryRead(const std::filesystem::path& file, float density, const std::filesystem::path& drawn,
                        Picture& picture, std::string& error);
};

}  // namespace Engine
