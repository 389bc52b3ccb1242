#pragma once
#include <stdexcept>

#include "simulation/kit/Fields.h"

namespace SimKit {

// A set of small numbers, stored in words of 64 bits.
template <int Bits, uint32_t Seed>
struct BitSet {
    static constexpr int BitsSize = Bits;
    static constexpr int WordCount = (Bits + 63) / 64;

    uint64_t bits[WordCount] = {};

    static BitSet FromArray(std::span<const uint64_t> words) {
        if (words.size() != WordCount) throw std::invalid_argument("words");
        BitSet set;
        std::copy(words.begin(), words.end(), set.bits);
        return set;
    }

    static constexpr int Length() { return Bits; }
    void Set(int bit) { bits[bit / 64] |= uint64_t{1} << bit % 64; }
    void Clear(int bit) { bits[bit / 64] &= ~(uint64_t{1} << bit % 64); }
    bool IsSet(int bit) const { return bits[bit / 64] >> bit % 64 & 1; }
    void ClearAll() { *this = {}; }
    std::string ToString() const {  // the first bit first
        std::string text;
        for (int bit = 0; bit < Bits; ++bit) text += IsSet(bit) ? '1' : '0';
        return text;
    }

    void Serialize(BitStream& stream) {
        for (uint64_t& word : bits) stream.Serialize(word);
    }
    int32_t GetHashCode() const {
        uint32_t hash = 0;
        for (const uint64_t word : bits)
            hash = hash * 31 + static_cast<uint32_t>(HashWords(static_cast<int64_t>(word)));
        return static_cast<int32_t>(Seed * 31 + hash);
    }
    friend bool operator==(const BitSet&, const BitSet&) = default;
};

using BitSet6 = BitSet<6, 61>;
using BitSet1024 = BitSet<1024, 37>;

}  // namespace SimKit
