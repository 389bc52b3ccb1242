#include "simulation/kit/Asset.h"

#include <charconv>

namespace SimKit {

std::string GuidToText(int64_t guid) {
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string text(16, '0');
    for (int i = 15; i >= 0; --i, guid >>= 4) text[i] = digits[guid & 15];
    return text;
}

bool TryParseGuid(std::string_view text, int64_t& guid) {
    uint64_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
    if (error != std::errc() || end != text.data() + text.size() || text.size() != 16) return false;
    guid = static_cast<int64_t>(value);
    return true;
}

int64_t GuidOfPath(std::string_view path) {
    uint64_t hash = 0xCBF29CE484222325u;
    for (const char c : path) hash = (hash ^ static_cast<uint8_t>(c)) * 0x100000001B3u;
    return static_cast<int64_t>(hash | 1u << 31);  // guids that count up lie below
}

size_t AssetDatabase::SlotOf(int64_t guid) const {
    const size_t mask = _slots.size() - 1;
    size_t slot = (static_cast<uint64_t>(guid) * 0x9E3779B97F4A7C15u) >> 32 & mask;
    while (_slots[slot].Found && _slots[slot].Guid != guid) slot = (slot + 1) & mask;
    return slot;
}

int64_t AssetDatabase::Add(std::shared_ptr<Asset> asset) {
    if (asset->Guid == 0) asset->Guid = asset->Path.empty() ? _nextGuid++ : GuidOfPath(asset->Path);
    if (Find(asset->Guid) || (!asset->Path.empty() && _byPath.contains(asset->Path))) return 0;

    _assets.push_back(asset);
    if (_assets.size() * 2 > _slots.size()) {
        _slots.assign(_slots.empty() ? 64 : _slots.size() * 2, {});
        for (const auto& known : _assets) _slots[SlotOf(known->Guid)] = {known->Guid, known.get()};
    } else {
        _slots[SlotOf(asset->Guid)] = {asset->Guid, asset.get()};
    }
    if (!asset->Path.empty()) _byPath.emplace(asset->Path, asset.get());
    asset->Loaded();
    return asset->Guid;
}

Asset* AssetDatabase::Find(int64_t guid) const {
    if (_slots.empty() || guid == 0) return nullptr;
    return _slots[SlotOf(guid)].Found;
}

Asset* AssetDatabase::FindByPath(std::string_view path) const {
    const auto found = _byPath.find(path);
    return found == _byPath.end() ? nullptr : found->second;
}

}  // namespace SimKit
