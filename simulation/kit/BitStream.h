#pragma once
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

namespace SimKit {

// Reads or writes plain values: one call serves both ways, so a record is described once. A stream that runs out of
// bytes, or meets a count that the bytes left cannot hold, fails for good: it answers zeros from then on and the
// owner discards what was read. Writing grows the buffer.
class BitStream {
public:
    BitStream() = default;  // writes
    explicit BitStream(std::span<const uint8_t> source) : _source(source), _reading(true) {}

    bool Reading() const { return _reading; }
    bool Writing() const { return !_reading; }
    bool Failed() const { return _failed; }
    void Fail() { _failed = true; }
    size_t BytesLeft() const { return _source.size() - _position; }

    template <class T>
    requires(std::is_integral_v<T> || std::is_enum_v<T>) void Serialize(T& value) { SerializeRaw(&value, sizeof(T)); }
    void Serialize(bool& value);
    void Serialize(std::string& value);
    void SerializeRaw(void* data, size_t size) {
        if (size == 0) return;
        if (_reading) return ReadRaw(data, size);
        if (size > _buffer.size() - _position) _buffer.resize((_position + size) * 2);
        std::memcpy(_buffer.data() + _position, data, size);
        _position += size;
    }

    // The number of elements that follow. Reading fails when fewer than that many bytes are left.
    void SerializeCount(uint32_t& count, size_t minimumElementSize = 1);

    std::span<const uint8_t> Written() const { return {_buffer.data(), _position}; }
    std::vector<uint8_t> TakeWritten() {
        _buffer.resize(std::exchange(_position, 0));
        return std::exchange(_buffer, {});
    }
    void Restart() { _position = 0; }  // writes anew into the same buffer

private:
    void ReadRaw(void* data, size_t size);

    std::vector<uint8_t> _buffer;  // when writing; used up to _position
    std::span<const uint8_t> _source;
    size_t _position = 0;
    bool _reading = false;
    bool _failed = false;
};

}  // namespace SimKit
