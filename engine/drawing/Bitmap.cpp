/*
 * Keeps pixels in rows without gaps and converts between the premultiplied colours in memory and
 * the straight ones in PNG files. Reading yields Rgba whatever the file holds, so a Distance
 * bitmap that was written does not come back as one.
 */
#include "engine/drawing/Bitmap.h"

#include <png.h>

#include <cassert>
#include <cstring>

namespace Engine {
namespace {
constexpr unsigned largestSide = 16384;  // what devices take; also keeps a damaged file from claiming all memory
}

// The format's value is its bytes per pixel: 10 by 10 pixels take 400 bytes as Rgba and 100 as
// Distance. They start at 0.
Bitmap::Bitmap(int width, int height, Format format)
    : _width(width), _height(height), _format(format), _pixels(size_t(width) * height * size_t(format)) {}

Color Bitmap::ColorAt(int x, int y) const {
    assert(_format == Format::Rgba);
    const uint8_t* p = Pixel(x, y);
    // Without alpha there is no colour to recover, and the division would be by zero.
    if (p[3] == 0) return {0, 0, 0, 0};
    const float alpha = p[3];
    return {p[0] / alpha, p[1] / alpha, p[2] / alpha, alpha / 255};
}

void Bitmap::Place(const Bitmap& source, int x, int y) {
    assert(source._format == _format && x >= 0 && y >= 0);
    assert(x + source._width <= _width && y + source._height <= _height);
    for (int row = 0; row < source._height; row++)
        std::memcpy(Pixel(x, y + row), source.Pixel(0, row), size_t(source._width) * size_t(_format));
}

bool Bitmap::TryReadPng(const std::string& path, Bitmap& bitmap, std::string& error) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    const auto fail = [&](const char* reason) {
        error = path + ": " + reason;
        png_image_free(&image);
        return false;
    };
    if (!png_image_begin_read_from_file(&image, path.c_str())) return fail(image.message);
    // The header is known by now and the pixels are not yet allocated.
    if (image.width > largestSide || image.height > largestSide) return fail("the picture is too large");
    image.format = PNG_FORMAT_RGBA;
    Bitmap read(int(image.width), int(image.height));
    if (!png_image_finish_read(&image, nullptr, read._pixels.data(), 0, nullptr)) return fail(image.message);
    // Premultiplies with rounding: 200 at alpha 128 becomes (200 * 128 + 127) / 255 = 100.
    for (size_t i = 0; i < read._pixels.size(); i += 4)
        for (size_t channel = 0; channel < 3; channel++)
            read._pixels[i + channel] = uint8_t((read._pixels[i + channel] * read._pixels[i + 3] + 127) / 255);
    // Reached on success alone, so a failed read leaves the caller's bitmap as it was.
    bitmap = std::move(read);
    return true;
}

bool Bitmap::TryWritePng(const std::string& path, std::string& error) const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(_width);
    image.height = png_uint_32(_height);
    image.format = _format == Format::Rgba ? PNG_FORMAT_RGBA : PNG_FORMAT_GRAY;
    std::vector<uint8_t> straight = _pixels;
    // Alpha 255 needs no change and 0 would divide by zero. Rounding can cost a step: 100 at alpha
    // 128 becomes (100 * 255 + 64) / 128 = 199. The limit of 255 catches colours greater than
    // their alpha.
    if (_format == Format::Rgba)
        for (size_t i = 0; i < straight.size(); i += 4)
            if (const int alpha = straight[i + 3]; alpha != 0 && alpha != 255)
                for (size_t channel = 0; channel < 3; channel++)
                    straight[i + channel] = uint8_t(std::min(255, (straight[i + channel] * 255 + alpha / 2) / alpha));
    if (png_image_write_to_file(&image, path.c_str(), 0, straight.data(), 0, nullptr)) return true;
    error = path + ": " + image.message;
    return false;
}

}  // namespace Engine
