#pragma once
#include <map>
#include <memory>
#include <string>

#include "simulation/kit/Command.h"
#include "simulation/kit/Input.h"

namespace Ostrels {

// What players do at which tick. One JSON object a line:
//   {"tick":120,"player":0,"type":"SelectSkillTargets","param1":0,"param2":1,"targets":[2]}
//   {"tick":300,"player":0,"command":"surrender"}
//   {"tick":310,"player":1,"command":"emote","index":1}
class Script {
public:
    // False, with one sentence that names file and line, when the script can't be used.
    bool TryRead(const std::string& path, int players, std::string& problem);

    SimKit::Input InputAt(int player, int tick) const;
    std::unique_ptr<SimKit::Command> CommandAt(int player, int tick) const;

private:
    using Key = std::pair<int, int>;  // tick, player
    std::string ReadLine(const std::string& line, int players);

    std::map<Key, SimKit::Input> _inputs;
    std::map<Key, int> _emotes;  // by index; -1 surrenders
};

}  // namespace Ostrels
