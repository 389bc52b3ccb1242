#pragma once
#include <cstddef>
#include <cstdint>

namespace SimKit {

// One relocatable block of memory that holds everything a frame consists of. What lies in it refers to other parts by
// offset, so a frame is copied by copying the used bytes. The address space is reserved once and never moves: pointers
// into the block stay valid while more is allocated. Owners know the size of what they free.
class FrameMemory {
public:
    static constexpr uint32_t ReservedBytes = 64u << 20;

    explicit FrameMemory(uint32_t headerBytes);  // the header stands at offset 0, zeroed
    ~FrameMemory();
    FrameMemory(const FrameMemory&) = delete;
    FrameMemory& operator=(const FrameMemory&) = delete;

    void* At(uint32_t offset) const { return _base + offset; }
    uint32_t OffsetOf(const void* pointer) const {
        return static_cast<uint32_t>(static_cast<const std::byte*>(pointer) - _base);
    }

    // Zeroed, aligned to 16 bytes. Throws std::bad_alloc when the reserved space is used up.
    uint32_t Allocate(uint64_t bytes);
    void Free(uint32_t offset, uint32_t bytes);

    void CopyFrom(const FrameMemory& other);
    void Clear();  // back to a zeroed header and nothing else
    uint32_t UsedBytes() const;
    uint32_t LiveAllocations() const;

private:
    struct Heap;
    Heap& State() const;

    std::byte* _base;
    uint32_t _headerBytes;
};

}  // namespace SimKit
