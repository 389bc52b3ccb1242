#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/drawing/Color.h"

namespace Engine {

/// A picture in memory: 8 bits a channel, rows from top to bottom.
class Bitmap {
public:
    enum class Format : uint8_t {
        Rgba = 4,      // premultiplied colour
        Distance = 1,  // signed distance to an edge, 128 on the edge; what text is drawn from
    };

    Bitmap() = default;
    Bitmap(int width, int height, Format format = Format::Rgba);

    int Width() const { return _width; }
    int Height() const { return _height; }
    Format PixelFormat() const { return _format; }
    bool IsEmpty() const { return _pixels.empty(); }
    uint8_t* Pixel(int x, int y) { return _pixels.data() + (size_t(y) * _width + x) * size_t(_format); }
    const uint8_t* Pixel(int x, int y) const { return const_cast<Bitmap*>(this)->Pixel(x, y); }
    /// Straight colour of an `Rgba` pixel.
    Color ColorAt(int x, int y) const;
    /// Copies all of `source` (same format) so that its top-left corner comes to x, y. It must fit.
    void Place(const Bitmap& source, int x, int y);

    // PNG files hold straight colours; the conversion happens here. Failures tell the reason in `error`.
    static bool TryReadPng(const std::string& path, Bitmap& bitmap, std::string& error);
    bool TryWritePng(const std::string& path, std::string& error) const;

private:
    int _width = 0, _height = 0;
    Format _format = Format::Rgba;
    std::vector<uint8_t> _pixels;
};

}  // namespace Engine
