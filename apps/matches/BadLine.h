#pragma once
#include <cstdint>
#include <memory>

namespace Ostrels {

struct LineQuality {
    int DelayMs = 0;         // one way
    int JitterMs = 0;        // more or less than the delay
    double LossPercent = 0;  // of the packets; a lost one comes late and holds up those behind it
    uint32_t Seed = 0;
};

// A line between players and a server on this machine that behaves like a long and poor one. It has a port of its own
// and passes every connection on. Runs on its own thread.
class BadLine {
public:
    BadLine(uint16_t serverPort, LineQuality quality);
    ~BadLine();
    BadLine(const BadLine&) = delete;

    uint16_t Port() const;
    /// Breaks all connections; new ones may follow.
    void Cut();

private:
    struct Running;
    std::unique_ptr<Running> _running;
};

}  // namespace Ostrels
