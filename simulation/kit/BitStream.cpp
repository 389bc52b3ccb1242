#include "simulation/kit/BitStream.h"

namespace SimKit {

void BitStream::ReadRaw(void* data, size_t size) {
    if (_failed || size > BytesLeft()) {
        _failed = true;
        std::memset(data, 0, size);
        return;
    }
    std::memcpy(data, _source.data() + _position, size);
    _position += size;
}

void BitStream::Serialize(bool& value) {
    uint8_t stored = value ? 1 : 0;
    Serialize(stored);
    value = stored != 0;
}

void BitStream::Serialize(std::string& value) {
    uint32_t size = static_cast<uint32_t>(value.size());
    SerializeCount(size);
    if (_reading) value.resize(size);
    SerializeRaw(value.data(), size);
}

void BitStream::SerializeCount(uint32_t& count, size_t minimumElementSize) {
    Serialize(count);
    if (_reading && count * uint64_t{minimumElementSize} > BytesLeft()) {
        _failed = true;
        count = 0;
    }
}

}  // namespace SimKit
