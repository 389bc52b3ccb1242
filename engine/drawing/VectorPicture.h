#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/drawing/Bitmap.h"
#include "engine/drawing/Geometry.h"

namespace Engine {

/// An SVG file, to be drawn as a whole or part by part. An element with the id "slice" is never drawn.
class VectorPicture {
public:
    /// Null when it cannot be read; `error` tells the file and the reason.
    static std::unique_ptr<VectorPicture> TryOpen(const std::string& path, std::string& error);
    ~VectorPicture();
    VectorPicture(const VectorPicture&) = delete;
    VectorPicture& operator=(const VectorPicture&) = delete;

    glm::vec2 Size() const { return _size; }
    /// The ids of the outermost elements, back to front.
    const std::vector<std::string>& Parts() const { return _parts; }
    /// What an element covers, from the lower-left corner of the picture. False when there is none of that id.
    bool TryMeasure(const std::string& id, Rect& area) const;

    /// `density` is pixels for one unit of the picture.
    bool TryDraw(float density, Bitmap& pixels, std::string& error) const;
    /// One element alone, cut to an area of the picture; also one that is hidden by display="none".
    bool TryDrawPart(const std::string& id, const Rect& area, float density, Bitmap& pixels, std::string& error) const;

private:
    VectorPicture() = default;
    struct Drawing;
    std::string _path;
    glm::vec2 _size{0};
    std::vector<std::string> _parts;
    std::unique_ptr<Drawing> _whole, _parted;
};

}  // namespace Engine
