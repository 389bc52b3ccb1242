#include "engine/drawing/SpriteAtlas.h"

#include <algorithm>
#include <cassert>
#include <cstring>

namespace Engine {
namespace {

/// Repeats the outermost pixels once all around, so that smoothing never reaches a neighbour on the page.
Bitmap WithMargin(const Bitmap& source) {
    Bitmap wide(source.Width() + 2, source.Height() + 2);
    wide.Place(source, 1, 1);
    for (int y = 1; y <= source.Height(); y++) {
        std::memcpy(wide.Pixel(0, y), wide.Pixel(1, y), 4);
        std::memcpy(wide.Pixel(wide.Width() - 1, y), wide.Pixel(wide.Width() - 2, y), 4);
    }
    std::memcpy(wide.Pixel(0, 0), wide.Pixel(0, 1), size_t(wide.Width()) * 4);
    std::memcpy(wide.Pixel(0, wide.Height() - 1), wide.Pixel(0, wide.Height() - 2), size_t(wide.Width()) * 4);
    return wide;
}

}  // namespace

SpriteRef Sprite::FromTexture(std::string name, std::shared_ptr<Texture> texture, float pixelsPerUnit) {
    auto sprite = std::make_shared<Sprite>();
    sprite->Name = std::move(name);
    sprite->Size = glm::vec2(texture->Width(), texture->Height()) / pixelsPerUnit;
    sprite->Source = std::move(texture);
    return sprite;
}

SpriteRef SpriteAtlas::Add(const std::string& name, const Bitmap& pixels, float density, Border edges) {
    assert(!pixels.IsEmpty());
    const Bitmap padded = WithMargin(pixels);
    std::shared_ptr<Texture> page;
    int x = 0, y = 0;
    if (padded.Width() > pageSide / 2 || padded.Height() > pageSide / 2) {
        page = std::make_shared<Texture>(padded);  // large pictures keep to themselves
        _pages.push_back({page, {}, false});
    } else {
        if (!_shared || !_room.TryPlace(padded.Width(), padded.Height(), x, y)) {
            _shared = std::make_shared<Texture>(Bitmap(pageSide, pageSide));
            _pages.push_back({_shared, {}, false});
            _room = Shelves(pageSide);
            _room.TryPlace(padded.Width(), padded.Height(), x, y);
        }
        page = _shared;
        page->Update(padded, x, y);
    }
    auto sprite = std::make_shared<Sprite>();
    const glm::vec2 pageSize(page->Width(), page->Height()), size(pixels.Width(), pixels.Height());
    sprite->Name = name;
    sprite->Source = page;
    sprite->UvTopLeft = glm::vec2(x + 1, y + 1) / pageSize;
    sprite->UvBottomRight = (glm::vec2(x + 1, y + 1) + size) / pageSize;
    sprite->Size = size / density;
    sprite->Edges = edges;
    _sprites[name] = sprite;
    const auto home = std::ranges::find(_pages, page, &Page::Picture);
    home->Names.push_back(name);
    home->WasIdle = false;
    return sprite;
}

SpriteRef SpriteAtlas::Find(std::string_view name) const {
    const auto found = _sprites.find(name);
    return found == _sprites.end() ? nullptr : found->second;
}

void SpriteAtlas::Remove(std::string_view name) {
    const auto found = _sprites.find(name);
    if (found != _sprites.end()) _sprites.erase(found);
}

void SpriteAtlas::ReleaseUnused() {
    std::erase_if(_pages, [this](Page& page) {
        const auto spriteOn = [&](const std::string& name) {
            const auto found = _sprites.find(name);
            return found != _sprites.end() && found->second->Source == page.Picture ? found : _sprites.end();
        };
        const bool isIdle = std::ranges::all_of(page.Names, [&](const std::string& name) {
            const auto sprite = spriteOn(name);
            return sprite == _sprites.end() || sprite->second.use_count() == 1;
        });
        if (!std::exchange(page.WasIdle, isIdle) || !isIdle) return false;
        for (const std::string& name : page.Names) {
            if (const auto sprite = spriteOn(name); sprite != _sprites.end()) _sprites.erase(sprite);
        }
        if (page.Picture == _shared) _shared.reset();
        return true;
    });
}

}  // namespace Engine
