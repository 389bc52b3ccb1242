#include "engine/drawing/SpriteAtlas.h"

#include <algorithm>
#include <atomic>
#include <cassert>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <thread>

#include "engine/drawing/VectorPicture.h"

namespace Engine {
namespace {

struct Picture {
    std::string Name;
    Bitmap Pixels;
    float Density = 1;
    Border Edges;
};

bool TryDrawSvg(const std::string& path, float density, Picture& picture, std::string& error) {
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

SpriteAtlas SpriteAtlas::LoadFolder(const std::string& folder, float density) {
    namespace fs = std::filesystem;
    SpriteAtlas atlas;
    std::error_code failure;
    std::vector<fs::path> files;
    for (auto entry = fs::recursive_directory_iterator(folder, failure); !failure && entry != fs::end(entry);
         entry.increment(failure))
        if (entry->is_regular_file()) files.push_back(entry->path());
    if (failure) atlas._errors.push_back(folder + ": " + failure.message());
    std::ranges::sort(files);

    // Each picture is drawn by itself, so all cores can help.
    std::vector<Picture> pictures(files.size());
    std::vector<std::string> errors(files.size());
    std::atomic<size_t> next = 0;
    const auto draw = [&] {
        for (size_t i = next++; i < files.size(); i = next++) {
            const std::string ending = files[i].extension().string();
            pictures[i].Name = files[i].lexically_relative(folder).replace_extension().generic_string();
            if (ending == ".svg") TryDrawSvg(files[i].string(), density, pictures[i], errors[i]);
            if (ending == ".png") Bitmap::TryReadPng(files[i].string(), pictures[i].Pixels, errors[i]);
        }
    };
    {
        const size_t helpers = std::min<size_t>({7, std::thread::hardware_concurrency(), files.size() / 8});
        std::vector<std::jthread> threads;
        for (size_t i = 0; i < helpers; i++) threads.emplace_back(draw);
        draw();
    }
    std::ranges::copy_if(errors, std::back_inserter(atlas._errors), [](const auto& error) { return !error.empty(); });
    std::erase_if(pictures, [](const Picture& picture) { return picture.Pixels.IsEmpty(); });
    // Rows of equal height waste the least.
    std::ranges::stable_sort(pictures, std::greater(), [](const Picture& picture) { return picture.Pixels.Height(); });
    for (const Picture& picture : pictures) atlas.Add(picture.Name, picture.Pixels, picture.Density, picture.Edges);
    return atlas;
}

SpriteRef SpriteAtlas::Add(const std::string& name, const Bitmap& pixels, float density, Border edges) {
    assert(!pixels.IsEmpty());
    const Bitmap padded = WithMargin(pixels);
    std::shared_ptr<Texture> page;
    int x = 0, y = 0;
    if (padded.Width() > pageSide / 2 || padded.Height() > pageSide / 2) {
        page = std::make_shared<Texture>(padded);  // large pictures keep to themselves
        _pages.push_back(page);
    } else {
        if (!_shared || !_room.TryPlace(padded.Width(), padded.Height(), x, y)) {
            _shared = std::make_shared<Texture>(Bitmap(pageSide, pageSide));
            _pages.push_back(_shared);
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
    return sprite;
}

SpriteRef SpriteAtlas::Find(std::string_view name) const {
    const auto found = _sprites.find(name);
    return found == _sprites.end() ? nullptr : found->second;
}

std::vector<std::string> SpriteAtlas::Names() const {
    std::vector<std::string> names;
    for (const auto& [name, sprite] : _sprites) names.push_back(name);
    std::ranges::sort(names);
    return names;
}

}  // namespace Engine
