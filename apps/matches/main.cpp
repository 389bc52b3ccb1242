/*
 * Reads the command line, loads the game data and plays the trial, printing one JSON report for
 * each match. The exit code tells the cases apart: 0 when no match had a problem, 1 when one had,
 * 2 when the options or the game data could not be used. Reports go to the standard output and
 * complaints to the error output, so the reports can be piped on.
 */
#include <charconv>
#include <cstdio>
#include <map>

#include "apps/matches/Trial.h"
#include "simulation/rules/setup/BattleContent.h"

using namespace Ostrels;

namespace {

constexpr char Usage[] =
    "Plays whole matches between headless players over a real room server, as fast as both sides can.\n"
    "Ends with 0 when all honest players of each match agree.\n"
    "  --count N       matches (1)\n"
    "  --delay MS      one way, between players and server (0)\n"
    "  --jitter MS     how much the delay varies, up and down (0)\n"
    "  --loss PERCENT  of the packets; each costs the time to send it again (0)\n"
    "  --rejoin        one player crashes in the middle of a turn and comes back\n"
    "  --spectate      somebody comes to watch in the middle of the match\n"
    "  --cheat         one player tries forged, late and too many messages\n"
    "  --seed N        of the teams and of the line's moods (1)\n"
    "  --data FILE     game data (content/gamedata.json)\n";

// The whole text has to be a number within the limits, both included: "12" passes for 1 to 100,
// "12x" does not, because reading stops before the end. A number outside the limits has already
// been written to value when false is returned, so value is of use only after true.
template <class T>
bool TryRead(std::string_view text, T least, T most, T& value) {
    const char* end = text.data() + text.size();
    const auto [stopped, error] = std::from_chars(text.data(), end, value);
    return error == std::errc() && stopped == end && value >= least && value <= most;
}

bool TryReadOptions(int count, char** arguments, TrialOptions& options, std::string& gameData) {
    const std::map<std::string_view, bool*> switches = {
        {"--rejoin", &options.Rejoin}, {"--spectate", &options.Spectate}, {"--cheat", &options.Cheat}};
    // Starts at 1, since the first argument is the program itself.
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        if (const auto found = switches.find(name); found != switches.end()) {
            *found->second = true;
            continue;
        }
        // Everything that is not a switch takes the next argument as its value; a name in last
        // place has none and fails. Unknown names fail further down, where the chain ends in
        // false.
        if (++i == count) return false;
        const std::string_view value = arguments[i];
        // The limits must have exactly the type of the target, or T can't be deduced: hence 0.0
        // for the loss and 0u for the seed.
        const bool isGood = name == "--count"    ? TryRead(value, 1, 1'000'000, options.Count)
                            : name == "--delay"  ? TryRead(value, 0, 5000, options.Line.DelayMs)
                            : name == "--jitter" ? TryRead(value, 0, 5000, options.Line.JitterMs)
                            : name == "--loss"   ? TryRead(value, 0.0, 90.0, options.Line.LossPercent)
                            : name == "--seed"   ? TryRead(value, 0u, UINT32_MAX, options.Seed)
                            : name == "--data"   ? !(gameData = value).empty()
                                                 : false;
        if (!isGood) return false;
    }
    return true;
}

}  // namespace

int main(int count, char** arguments) {
    TrialOptions options;
    std::string gameData = "content/gamedata.json";
    if (!TryReadOptions(count, arguments, options, gameData)) {
        std::fputs(Usage, stderr);
        return 2;
    }
    BattleContent content;
    std::string problem;
    if (!content.TryLoad(gameData, problem, "content")) {
        std::fprintf(stderr, "The game data can't be used: %s\n", problem.c_str());
        return 2;
    }
    return PlayTrial(content, options,
                     [](const TrialReport& report) {
                         std::puts(report.ToString().c_str());
                         // Without this, output to a pipe or file could wait in the buffer until
                         // the end; now each report arrives when its match is over.
                         std::fflush(stdout);
                     })
               ? 0
               : 1;
}
