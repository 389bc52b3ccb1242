/*
 * Turns a picture file into pixels together with a density and borders. An SVG file is drawn at
 * the density asked for, and other files are read as PNG with density 1. The overload with `drawn`
 * first looks for a kept result whose header matches the SVG file's time of change and the
 * density, and on a miss it draws and then keeps the new result. Trouble with the kept file is not
 * reported: it costs another drawing, while errors of the picture itself reach the caller.
 */
#include "engine/drawing/Picture.h"

#include <zlib.h>

#include <cstring>
#include <fstream>
#include <memory>
#include <thread>

#include "engine/drawing/VectorPicture.h"

namespace Engine {
namespace {

// Limits the sides that a kept file may claim, before memory is taken for them. At 4096 by 4096
// the pixels need 67,108,864 bytes, which still fits a 32-bit length.
constexpr int largestSide = 4096;

// The borders are the distances from the slice to the sides of the drawing: with a width of 100, a
// slice from 20 to 70 gives 20 and 30. Without a slice, `Edges` keeps what the caller had in it.
bool TryDraw(const std::string& path, float density, Picture& picture, std::string& error) {
    const auto drawing = VectorPicture::TryOpen(path, error);
    if (!drawing || !drawing->TryDraw(density, picture.Pixels, error)) return false;
    picture.Density = density;
    Rect slice;
    if (drawing->TryMeasure("slice", slice)) {
        const glm::vec2 size = drawing->Size();
        picture.Edges = {slice.X, slice.Y, size.x - slice.Right(), size.y - slice.Top()};
    }
    return true;
}

/// What stands before the compressed pixels of a drawn picture.
struct DrawnHeader {
    // Eight bytes without a closing zero, so they are compared with memcmp. The header is written
    // as raw memory: a new layout needs other bytes here, or older files would be misread.
    char Kind[8] = {'d', 'r', 'a', 'w', 'n', ' ', '1', '\n'};
    int64_t Changed = 0;  // when the vector file was
    float Density = 0;
    int32_t Width = 0, Height = 0;
    Border Edges;
    int32_t Unused = 0;
};

// The count is good only for comparing with another one from the same clock. A file that cannot be
// asked gives the lowest time instead of an exception.
int64_t ChangeOf(const std::filesystem::path& file) {
    std::error_code failure;
    return std::filesystem::last_write_time(file, failure).time_since_epoch().count();
}

// Changes `picture` only after every check has passed, so that a miss leaves it as it was.
bool TryReadDrawn(const std::filesystem::path& drawn, int64_t changed, float density, Picture& picture) {
    std::ifstream stream(drawn, std::ios::binary);
    DrawnHeader header;
    const DrawnHeader expected;
    if (!stream.read(reinterpret_cast<char*>(&header), sizeof header)) return false;
    if (std::memcmp(header.Kind, expected.Kind, sizeof header.Kind) != 0 || header.Changed != changed ||
        header.Density != density || header.Width < 1 || header.Height < 1 ||
        std::max(header.Width, header.Height) > largestSide)
        return false;
    const std::string packed{std::istreambuf_iterator<char>(stream), {}};
    Bitmap pixels(header.Width, header.Height);
    const uLongf wanted = uLongf(header.Width) * uLongf(header.Height) * 4;
    uLongf size = wanted;
    // Too many bytes make uncompress fail, too few show in `size`. Both count as a miss.
    if (uncompress(pixels.Pixel(0, 0), &size, reinterpret_cast<const Bytef*>(packed.data()), packed.size()) != Z_OK ||
        size != wanted)
        return false;
    picture = {std::move(pixels), density, header.Edges};
    return true;
}

/// A failure only means that the picture is drawn again next time.
void KeepDrawn(const std::filesystem::path& drawn, int64_t changed, const Picture& picture) {
    DrawnHeader header;
    header.Changed = changed;
    header.Density = picture.Density;
    header.Width = picture.Pixels.Width();
    header.Height = picture.Pixels.Height();
    header.Edges = picture.Edges;
    const uLong size = uLong(header.Width) * uLong(header.Height) * 4;
    // compressBound gives the worst case, so the packed pixels fit. Afterwards `packedSize` holds
    // the length really used, and only that much is written.
    std::string packed(compressBound(size), '\0');
    uLongf packedSize = packed.size();
    if (compress2(reinterpret_cast<Bytef*>(packed.data()), &packedSize, picture.Pixels.Pixel(0, 0), size,
                  Z_BEST_SPEED) != Z_OK)
        return;
    // Carries a failure from step to step: when the folder cannot be made or the writing fails,
    // the rename is left out.
    std::error_code failure;
    std::filesystem::create_directories(drawn.parent_path(), failure);
    // Two programs may draw the same picture at a time.
    std::filesystem::path fresh = drawn;
    fresh += "." + std::to_string(std::hash<std::thread::id>()(std::this_thread::get_id()));
    {
        std::ofstream stream(fresh, std::ios::binary | std::ios::trunc);
        stream.write(reinterpret_cast<const char*>(&header), sizeof header);
        stream.write(packed.data(), std::streamsize(packedSize));
        if (!stream.flush()) failure = std::make_error_code(std::errc::io_error);
    }
    // The stream is closed by now, so the file gets its final name only when its contents are
    // written.
    if (!failure) std::filesystem::rename(fresh, drawn, failure);
    if (failure) std::filesystem::remove(fresh, failure);
}

}  // namespace

bool Picture::TryRead(const std::filesystem::path& file, float density, Picture& picture, std::string& error) {
    if (file.extension() == ".svg") return TryDraw(file.string(), density, picture, error);
    picture.Density = 1;
    return Bitmap::TryReadPng(file.string(), picture.Pixels, error);
}

bool Picture::TryRead(const std::filesystem::path& file, float density, const std::filesystem::path& drawn,
                      Picture& picture, std::string& error) {
    if (drawn.empty() || file.extension() != ".svg") return TryRead(file, density, picture, error);
    // Taken before drawing: if the file changes meanwhile, the result is kept under the older time
    // and the next call draws again.
    const int64_t changed = ChangeOf(file);
    if (TryReadDrawn(drawn, changed, density, picture)) return true;
    if (!TryRead(file, density, picture, error)) return false;
    KeepDrawn(drawn, changed, picture);
    return true;
}

}  // namespace Engine
