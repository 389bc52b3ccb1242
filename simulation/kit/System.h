#pragma once
#include <cstdint>

namespace SimKit {

class Frame;

// A piece of the rules that runs once a tick, in the order of the match's system list. Systems keep no state of their
// own: everything that a later tick needs lies in the frame.
class System {
public:
    virtual ~System() = default;
    virtual void Update(Frame& frame) = 0;

    int Index = 0;  // place in the system list; its bit in the frame says whether the system is enabled
};

}  // namespace SimKit
