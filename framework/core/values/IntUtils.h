#pragma once
#include <concepts>
#include <cstdint>
#include <string_view>
#include <unordered_set>

namespace Ostrels {

/// Ids: random ones are never 0 or -1. Not for the simulation, which draws from its own generator.
namespace IntUtils {

using IdSet = std::unordered_set<int32_t>;

int32_t GetRandomId(const IdSet& excludeIds = {});

/// A new id for which `isTaken` answers false.
template <std::predicate<int32_t> IsTaken>
int32_t GenerateId(IsTaken&& isTaken, const IdSet& excludeIds = {}) {
    int32_t id = GetRandomId(excludeIds);
    while (isTaken(id)) id = GetRandomId(excludeIds);
    return id;
}
/// A new id, which is added to the set.
int32_t GenerateId(IdSet& ids);

/// The same number for the same text on every device and in every version: the first four bytes of its MD5 digest.
int32_t GetDeterministicHashCode(std::string_view input);

}  // namespace IntUtils

namespace EnumUtils {

/// Whether the mask holds every bit of the flag. An empty mask holds nothing, not even the flag 0.
constexpr bool HasFlag(uint32_t bitmask, uint32_t flag) {
    return bitmask != 0 && (bitmask & flag) == flag;
}

}  // namespace EnumUtils

}  // namespace Ostrels
