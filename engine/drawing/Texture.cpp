#include "engine/drawing/Texture.h"

#include <algorithm>
#include <atomic>

namespace Engine {

Texture::Texture(Bitmap pixels, Filter filter)
    : _pixels(std::move(pixels)), _filter(filter), _dirtyTo(_pixels.Height()) {
    static std::atomic<uint64_t> last = 0;
    _identity = std::make_shared<const uint64_t>(++last);
}

void Texture::Update(const Bitmap& source, int x, int y) {
    _pixels.Place(source, x, y);
    const bool isClean = _dirtyFrom >= _dirtyTo;
    _dirtyFrom = isClean ? y : std::min(_dirtyFrom, y);
    _dirtyTo = isClean ? y + source.Height() : std::max(_dirtyTo, y + source.Height());
}

}  // namespace Engine
