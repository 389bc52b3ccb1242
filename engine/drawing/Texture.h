#pragma once
#include <memory>

#include "engine/drawing/Bitmap.h"

namespace Engine {

/// A picture that can be drawn. It lives in memory and needs no graphics device; a `Renderer` keeps the device's copy
/// up to date and drops it once the texture is gone.
class Texture {
public:
    enum class Filter : uint8_t { Smooth, SmoothWithMipmaps, Pixelated };

    explicit Texture(Bitmap pixels, Filter filter = Filter::Smooth);
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int Width() const { return _pixels.Width(); }
    int Height() const { return _pixels.Height(); }
    Filter Filtering() const { return _filter; }
    const Bitmap& Pixels() const { return _pixels; }
    /// Puts `source` into the texture; the changed rows go to the device with the next frame.
    void Update(const Bitmap& source, int x, int y);

private:
    friend class Renderer;
    Bitmap _pixels;
    Filter _filter;
    /// Rows changed since the last upload; the renderer clears them.
    mutable int _dirtyFrom = 0, _dirtyTo = 0;
    std::shared_ptr<const uint64_t> _identity;  // unique for each texture; expires with it
};

}  // namespace Engine
