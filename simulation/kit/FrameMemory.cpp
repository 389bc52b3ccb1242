#include "simulation/kit/FrameMemory.h"

#include <sys/mman.h>

#include <bit>
#include <cstring>
#include <new>

namespace SimKit {

namespace {
constexpr uint32_t SizeClasses = 96;

// 16 classes up to 256 bytes in steps of 16, then four to each doubling.
uint32_t SizeClass(uint32_t bytes, uint32_t& rounded) {
    if (bytes <= 256) {
        const uint32_t steps = bytes == 0 ? 1 : (bytes + 15) / 16;
        rounded = steps * 16;
        return steps - 1;
    }
    const uint32_t doubling = static_cast<uint32_t>(std::bit_width(bytes - 1)) - 1;  // 2^doubling < bytes
    const uint32_t step = 1u << (doubling - 2);
    const uint32_t steps = (bytes - (1u << doubling) + step - 1) / step;
    rounded = (1u << doubling) + steps * step;
    return 16 + (doubling - 8) * 4 + steps - 1;
}
}  // namespace

// Lives in the block itself, behind the owner's header.
struct FrameMemory::Heap {
    uint32_t Top;
    uint32_t Live;
    uint32_t FreeLists[SizeClasses];
};

FrameMemory::FrameMemory(uint32_t headerBytes) : _headerBytes((headerBytes + 15) / 16 * 16) {
    void* block =
        mmap(nullptr, ReservedBytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (block == MAP_FAILED) throw std::bad_alloc();
    _base = static_cast<std::byte*>(block);
    Clear();
}

FrameMemory::~FrameMemory() {
    munmap(_base, ReservedBytes);
}

FrameMemory::Heap& FrameMemory::State() const {
    return *reinterpret_cast<Heap*>(_base + _headerBytes);
}

void FrameMemory::Clear() {
    std::memset(_base, 0, _headerBytes + sizeof(Heap));
    State().Top = (_headerBytes + static_cast<uint32_t>(sizeof(Heap)) + 15) / 16 * 16;
}

uint32_t FrameMemory::Allocate(uint64_t bytes) {
    if (bytes > ReservedBytes / 2) throw std::bad_alloc();
    uint32_t rounded;
    const uint32_t sizeClass = SizeClass(static_cast<uint32_t>(bytes), rounded);
    Heap& heap = State();
    uint32_t offset = heap.FreeLists[sizeClass];
    if (offset != 0) {
        std::memcpy(&heap.FreeLists[sizeClass], _base + offset, sizeof(uint32_t));
    } else {
        if (rounded > ReservedBytes - heap.Top) throw std::bad_alloc();
        offset = heap.Top;
        heap.Top += rounded;
    }
    std::memset(_base + offset, 0, rounded);
    ++heap.Live;
    return offset;
}

void FrameMemory::Free(uint32_t offset, uint32_t bytes) {
    uint32_t rounded;
    const uint32_t sizeClass = SizeClass(bytes, rounded);
    Heap& heap = State();
    std::memcpy(_base + offset, &heap.FreeLists[sizeClass], sizeof(uint32_t));
    heap.FreeLists[sizeClass] = offset;
    --heap.Live;
}

void FrameMemory::CopyFrom(const FrameMemory& other) {
    std::memcpy(_base, other._base, other.UsedBytes());
}

uint32_t FrameMemory::UsedBytes() const {
    return State().Top;
}

uint32_t FrameMemory::LiveAllocations() const {
    return State().Live;
}

}  // namespace SimKit
