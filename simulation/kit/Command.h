#pragma once
#include <memory>

#include "simulation/kit/BitStream.h"

namespace SimKit {

// What a player sends besides the input of a tick; at most one a player and tick. An instance also serves as the
// factory of its own kind.
class Command {
public:
    virtual ~Command() = default;
    virtual void Serialize(BitStream& stream) = 0;
    virtual std::unique_ptr<Command> Create() const = 0;
};

}  // namespace SimKit
