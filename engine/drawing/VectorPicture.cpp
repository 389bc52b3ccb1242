#include "engine/drawing/VectorPicture.h"

#include <cairo.h>
#include <librsvg/rsvg.h>

#include <cmath>
#include <cstring>
#include <fstream>
#include <functional>
#include <sstream>

namespace Engine {
namespace {

constexpr int largestSide = 4096;

struct Release {
    void operator()(RsvgHandle* handle) const { g_object_unref(handle); }
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* pen) const { cairo_destroy(pen); }
    void operator()(GMarkupParseContext* context) const { g_markup_parse_context_free(context); }
    void operator()(GError* failure) const { g_error_free(failure); }
};

Bitmap FromSurface(cairo_surface_t* surface) {
    cairo_surface_flush(surface);
    Bitmap pixels(cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface));
    const unsigned char* row = cairo_image_surface_get_data(surface);
    for (int y = 0; y < pixels.Height(); y++, row += cairo_image_surface_get_stride(surface))
        for (int x = 0; x < pixels.Width(); x++) {
            uint32_t argb;
            std::memcpy(&argb, row + size_t(x) * 4, 4);
            uint8_t* pixel = pixels.Pixel(x, y);
            for (const int shift : {16, 8, 0, 24}) *pixel++ = uint8_t(argb >> shift);
        }
    return pixels;
}

struct PartList {
    std::vector<std::string>& Ids;
    int Depth = 0;
};

void OnElement(GMarkupParseContext*, const char*, const char** names, const char** values, void* list, GError**) {
    PartList& parts = *static_cast<PartList*>(list);
    if (++parts.Depth != 2) return;
    for (; *names; names++, values++)
        if (std::strcmp(*names, "id") == 0) parts.Ids.emplace_back(*values);
}

void OnElementEnd(GMarkupParseContext*, const char*, void* list, GError**) {
    static_cast<PartList*>(list)->Depth--;
}

std::vector<std::string> ReadParts(const std::string& path) {
    std::ifstream file(path);
    std::stringstream text;
    text << file.rdbuf();
    std::vector<std::string> ids;
    PartList list{ids};
    const GMarkupParser parser{OnElement, OnElementEnd, nullptr, nullptr, nullptr};
    const std::unique_ptr<GMarkupParseContext, Release> context(
        g_markup_parse_context_new(&parser, GMarkupParseFlags(0), &list, nullptr));
    // What this reader does not understand, the drawing has complained about already.
    g_markup_parse_context_parse(context.get(), text.str().data(), gssize(text.str().size()), nullptr);
    return ids;
}

}  // namespace

struct VectorPicture::Drawing {
    std::unique_ptr<RsvgHandle, Release> Handle;

    static std::unique_ptr<Drawing> TryOpen(const std::string& path, std::string_view style, std::string& error) {
        GError* failure = nullptr;
        auto drawing = std::make_unique<Drawing>();
        drawing->Handle.reset(rsvg_handle_new_from_file(path.c_str(), &failure));
        if (drawing->Handle &&
            rsvg_handle_set_stylesheet(drawing->Handle.get(), reinterpret_cast<const guint8*>(style.data()),
                                       style.size(), &failure))
            return drawing;
        const std::unique_ptr<GError, Release> owned(failure);
        error = path + ": " + (failure ? failure->message : "cannot be read");
        return nullptr;
    }

    bool TryPaint(int columns, int rows, Bitmap& pixels, std::string& error,
                  const std::function<bool(cairo_t* pen, GError** failure)>& paint) const {
        if (columns < 1 || rows < 1 || columns > largestSide || rows > largestSide) {
            error = "has no usable size";
            return false;
        }
        const std::unique_ptr<cairo_surface_t, Release> surface(
            cairo_image_surface_create(CAIRO_FORMAT_ARGB32, columns, rows));
        const std::unique_ptr<cairo_t, Release> pen(cairo_create(surface.get()));
        GError* failure = nullptr;
        if (paint(pen.get(), &failure)) {
            pixels = FromSurface(surface.get());
            return true;
        }
        const std::unique_ptr<GError, Release> owned(failure);
        error = failure ? failure->message : "cannot be drawn";
        return false;
    }
};

VectorPicture::~VectorPicture() = default;

std::unique_ptr<VectorPicture> VectorPicture::TryOpen(const std::string& path, std::string& error) {
    std::unique_ptr<VectorPicture> picture(new VectorPicture);
    picture->_path = path;
    picture->_whole = Drawing::TryOpen(path, "#slice { fill: none; stroke: none; }", error);
    if (!picture->_whole) return nullptr;
    double width = 0, height = 0;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(picture->_whole->Handle.get(), &width, &height)) {
        error = path + ": needs a width and a height";
        return nullptr;
    }
    picture->_size = glm::vec2(width, height);
    picture->_parts = ReadParts(path);
    picture->_parted = Drawing::TryOpen(path, "* { display: inline; }", error);
    return picture->_parted ? std::move(picture) : nullptr;
}

bool VectorPicture::TryMeasure(const std::string& id, Rect& area) const {
    RsvgHandle* const handle = _parted->Handle.get();
    const std::string name = "#" + id;
    const RsvgRectangle page{0, 0, _size.x, _size.y};
    RsvgRectangle ink, logical;
    if (!rsvg_handle_has_sub(handle, name.c_str()) ||
        !rsvg_handle_get_geometry_for_layer(handle, name.c_str(), &page, &ink, &logical, nullptr))
        return false;
    area = {float(ink.x), _size.y - float(ink.y + ink.height), float(ink.width), float(ink.height)};
    return true;
}

bool VectorPicture::TryDraw(float density, Bitmap& pixels, std::string& error) const {
    const int columns = int(std::ceil(_size.x * density)), rows = int(std::ceil(_size.y * density));
    const bool isDrawn = _whole->TryPaint(columns, rows, pixels, error, [&](cairo_t* pen, GError** failure) {
        const RsvgRectangle page{0, 0, double(columns), double(rows)};
        return rsvg_handle_render_document(_whole->Handle.get(), pen, &page, failure);
    });
    if (!isDrawn) error = _path + ": " + error;
    return isDrawn;
}

bool VectorPicture::TryDrawPart(const std::string& id, const Rect& area, float density, Bitmap& pixels,
                                std::string& error) const {
    const int columns = int(std::ceil(area.Width * density)), rows = int(std::ceil(area.Height * density));
    const bool isDrawn = _parted->TryPaint(columns, rows, pixels, error, [&](cairo_t* pen, GError** failure) {
        cairo_scale(pen, density, density);
        cairo_translate(pen, -area.X, area.Top() - _size.y);
        const RsvgRectangle page{0, 0, _size.x, _size.y};
        return rsvg_handle_render_layer(_parted->Handle.get(), pen, ("#" + id).c_str(), &page, failure);
    });
    if (!isDrawn) error = _path + ": " + id + ": " + error;
    return isDrawn;
}

}  // namespace Engine
