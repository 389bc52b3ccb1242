#pragma once
#include <optional>
#include <string>

#include "simulation/kit/FixedPoint.h"

namespace Ostrels {

// What the user asks of the program.
struct Options {
    std::string DataFile = "content/gamedata.json";
    std::string MatchFile;  // empty: a random match
    std::string Queue;      // the match type; empty: the match's own
    std::string ScriptFile;
    std::string CheckFile;  // check this document instead of playing
    std::optional<int> Seed;
    int Ticks = 1'000'000;
    int TickRate = 60;
    SimKit::FP TimelineSpeed = 2;  // as in matches between people
    int Humans = 0;
    bool Json = false;
    int Checksums = 0;  // every that many ticks; 0 = none
    std::optional<int> DumpTick;
    bool Help = false;
};

extern const char* const OptionsHelp;

// False, with one sentence, when an option is wrong.
bool TryReadOptions(int count, char** arguments, Options& options, std::string& problem);

}  // namespace Ostrels
