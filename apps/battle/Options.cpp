/*
 * Turns the command line into Options. A table maps each option that takes a value to a reader,
 * which stores the value or returns what was wanted; flags without a value are handled in the loop
 * itself. The first mistake ends reading with one sentence, and what was read before it stays in
 * the options. Rules between options are checked after the loop, so their order on the command
 * line doesn't matter.
 */
#include "apps/battle/Options.h"

#include <charconv>
#include <functional>
#include <map>

namespace Ostrels {

const char* const OptionsHelp = R"(battle: two sides fight a match in the terminal.

  --seed N            play this match again; without it every match is new
  --data FILE         game data (content/gamedata.json)
  --match FILE        a match description instead of a random match
  --queue TYPE        the match type, such as quickplay or practice
  --ticks N           stop after that many ticks
  --tick-rate N       ticks a second (60)
  --timeline-speed X  how fast effects play out (2)
  --script FILE       inputs of players, one JSON object a line
  --humans N          the first N users of the match follow the script instead of being bots
  --json              tell everything as JSON, one object a line
  --checksums N       with --json: the frame's checksum every N ticks
  --dump TICK         print the whole frame after that tick as JSON
  --check-content FILE  look for problems in game data instead of playing
)";

namespace {

// The whole text must be the number: "12x", an empty text and "+5" are refused, as is a value that
// doesn't fit an int. The number may be written even when the result is false, so callers use it
// only on success.
bool TryReadNumber(const std::string& text, int minimum, int maximum, int& number) {
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && stop == end && number >= minimum && number <= maximum;
}

bool TryReadSpeed(const std::string& text, SimKit::FP& speed) {
    double value = 0;
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    // The range is tested in this negated form because "nan" can be parsed, too, and every
    // comparison with it is false.
    if (error != std::errc() || stop != end || !(value > 0 && value <= 1000)) return false;
    // The raw value counts 65536ths, so 1.5 becomes 98304. The rest is cut off: 0.00001 becomes 0,
    // which the next line refuses.
    speed = SimKit::FP::FromRaw(static_cast<int64_t>(value * 65536));
    return speed > 0;
}

}  // namespace

bool TryReadOptions(int count, char** arguments, Options& options, std::string& problem) {
    // Each takes the text that follows it and tells what would have been right when that can't be used.
    using Reader = std::function<const char*(const std::string&)>;
    // The readers hold references to fields of the options, which outlive the table in this call.
    const auto text = [](std::string& target) {
        return [&target](const std::string& value) { return (target = value).empty() ? "a name" : nullptr; };
    };
    // The target may be an int or an optional int. The value is read into a local first, so a
    // refused one leaves the target alone.
    const auto number = [](auto& target, int minimum, int maximum, const char* wanted) {
        return [&target, minimum, maximum, wanted](const std::string& value) {
            int read = 0;
            if (!TryReadNumber(value, minimum, maximum, read)) return wanted;
            target = read;
            // The cast gives both returns the same type, which a lambda without a declared return
            // type needs.
            return static_cast<const char*>(nullptr);
        };
    };
    const std::map<std::string, Reader> readers = {
        {"--data", text(options.DataFile)},
        {"--match", text(options.MatchFile)},
        {"--queue", text(options.Queue)},
        {"--script", text(options.ScriptFile)},
        {"--check-content", text(options.CheckFile)},
        {"--seed", number(options.Seed, INT32_MIN, INT32_MAX, "a whole number")},
        {"--ticks", number(options.Ticks, 1, INT32_MAX, "a number from 1 up")},
        {"--tick-rate", number(options.TickRate, 1, 1000, "a number from 1 to 1000")},
        {"--humans", number(options.Humans, 0, 6, "a number from 0 to 6")},
        {"--checksums", number(options.Checksums, 1, INT32_MAX, "a number from 1 up")},
        {"--dump", number(options.DumpTick, 1, INT32_MAX, "a number from 1 up")},
        {"--timeline-speed",
         [&](const std::string& value) {
             return TryReadSpeed(value, options.TimelineSpeed) ? nullptr : "a number above 0 and up to 1000";
         }},
    };
    // Argument 0 is the program's name. An option given twice is read twice, and the last value
    // stays.
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (name == "--json") {
            options.Json = true;
        } else if (name == "--help" || name == "-h") {
            options.Help = true;
        } else if (const auto reader = readers.find(name); reader == readers.end()) {
            problem = "There is no option \"" + name + "\"; --help tells which there are.";
            return false;
        } else if (++i == count) {
            // The condition has already moved on to the value. Whatever stands there is taken as
            // one, even if it looks like an option: "--data --json" names a file "--json".
            problem = "The option " + name + " needs a value.";
            return false;
        } else if (const char* wanted = reader->second(arguments[i])) {
            problem = "The option " + name + " needs " + wanted + ", not \"" + arguments[i] + "\".";
            return false;
        }
    }
    if (!options.ScriptFile.empty() && options.Humans == 0) {
        problem = "The option --script needs --humans, which tells how many users follow the script.";
        return false;
    }
    return true;
}

}  // namespace Ostrels
