#include "engine/drawing/SpriteLibrary.h"

#include <algorithm>
#include <chrono>

namespace Engine {

SpriteLibrary::~SpriteLibrary() {
    {
        const std::lock_guard lock(_mutex);
        _isEnding = true;
    }
    _hasOrders.notify_all();
    for (std::thread& reader : _readers) reader.join();
}

void SpriteLibrary::AddFolder(const std::filesystem::path& folder) {
    std::error_code failure;
    for (std::filesystem::recursive_directory_iterator entry(folder, failure), end; !failure && entry != end;
         entry.increment(failure)) {
        const std::filesystem::path& file = entry->path();
        if (file.extension() != ".svg" && file.extension() != ".png") continue;
        const std::string name = file.lexically_relative(folder).replace_extension().generic_string();
        _entries.insert_or_assign(name, Entry{file});
        _atlas.Remove(name);
    }
}

std::vector<std::string> SpriteLibrary::Names() const {
    std::vector<std::string> names;
    for (const auto& [name, entry] : _entries) names.push_back(name);
    return names;
}

std::filesystem::path SpriteLibrary::DrawnFileOf(const std::string& name) const {
    if (_drawnFolder.empty()) return {};
    return _drawnFolder / (name + "@" + std::to_string(static_cast<int>(_density * 100)));
}

SpriteRef SpriteLibrary::Take(const std::string& name, Entry& entry, const Picture& picture, const std::string& error) {
    entry.IsComing = false;
    entry.IsBroken = picture.Pixels.IsEmpty();
    if (!entry.IsBroken) return _atlas.Add(name, picture.Pixels, picture.Density, picture.Edges);
    if (OnError) OnError(error);
    return nullptr;
}

SpriteRef SpriteLibrary::Find(std::string_view name) {
    if (SpriteRef known = _atlas.Find(name)) return known;
    const auto found = _entries.find(name);
    if (found == _entries.end() || found->second.IsBroken) return nullptr;
    Picture picture;
    std::string error;
    if (!Picture::TryRead(found->second.File, _density, DrawnFileOf(found->first), picture, error)) picture = {};
    return Take(found->first, found->second, picture, error);
}

bool SpriteLibrary::Prepare(std::string_view name) {
    const auto found = _entries.find(name);
    if (found == _entries.end() || found->second.IsBroken || _atlas.Find(name)) return true;
    if (std::exchange(found->second.IsComing, true)) return false;
    {
        const std::lock_guard lock(_mutex);
        _orders.push_back({found->first, found->second.File, DrawnFileOf(found->first), _density});
    }
    if (_readers.empty()) {
        const unsigned count = std::clamp(std::thread::hardware_concurrency() / 2, 1u, 4u);
        for (unsigned i = 0; i < count; i++) _readers.emplace_back([this] { ReadOrders(); });
    }
    _hasOrders.notify_one();
    return false;
}

void SpriteLibrary::ReadOrders() {
    std::unique_lock lock(_mutex);
    for (;;) {
        _hasOrders.wait(lock, [this] { return _isEnding || !_orders.empty(); });
        if (_isEnding) return;
        const Order order = std::move(_orders.front());
        _orders.pop_front();
        lock.unlock();
        Delivery delivery{order.Name, {}, {}};
        if (!Picture::TryRead(order.File, order.Density, order.Drawn, delivery.Content, delivery.Error)) {
            delivery.Content = {};
        }
        lock.lock();
        _deliveries.push_back(std::move(delivery));
    }
}

void SpriteLibrary::Advance() {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(3);
    while (std::chrono::steady_clock::now() < end) {
        Delivery delivery;
        {
            const std::lock_guard lock(_mutex);
            if (_deliveries.empty()) return;
            delivery = std::move(_deliveries.front());
            _deliveries.pop_front();
        }
        Entry& entry = _entries.at(delivery.Name);
        // Somebody who could not wait has read it meanwhile, or another file has taken the name.
        if (entry.IsComing) Take(delivery.Name, entry, delivery.Content, delivery.Error);
    }
}

}  // namespace Engine
