/*
 * Reads the inputs and commands of scripted players from a file and answers what a player does in
 * a given tick. TryRead goes through the lines and ReadLine checks each one, then files it by tick
 * and player in one of two maps, for inputs or for commands. InputAt and CommandAt only look up
 * these maps, so the script must be read before they are asked.
 */
#include "apps/battle/Script.h"

#include <fstream>

#include "common/json/JsonNode.h"
#include "simulation/rules/turns/Commands.h"

namespace Ostrels {

namespace {

// Stands among the emote indices in the same map; it can't be mistaken for one because ReadNumber
// reports negative numbers as a problem.
constexpr int Surrender = -1;

// The position of a name is the number stored in the input's type, so "SelectSkill" is 1.
// Reordering the names would change what scripts do.
constexpr std::string_view InputNames[] = {
    "None",         "SelectSkill",       "SelectMonster",        "SelectSkillTargets", "SelectSwitchBenchMonster",
    "CancelAction", "SelectSwitch",      "CancelSwitch",         "ForceSwitch",        "Switch",
    "EndOfTurn",    "SelectNextMonster", "SelectPreviousMonster"};

// A whole number in the range, or a problem.
int ReadNumber(const Common::JsonNode& data, std::string_view key, int64_t fallback, int64_t maximum,
               std::string& problem) {
    // A negative fallback marks the key as required; otherwise a missing key quietly gives the
    // fallback.
    const Common::JsonNode* value = data.Find(key);
    if (!value) {
        if (fallback < 0) problem = "\"" + std::string(key) + "\" is missing";
        return static_cast<int>(fallback);
    }
    // Comparing the text with the whole number it gives refuses fractions such as 1.5, which would
    // otherwise lose their rest.
    if (!value->IsNumber() || value->Text() != std::to_string(value->Long()) || value->Long() < 0 ||
        value->Long() > maximum)
        problem = "\"" + std::string(key) + "\" must be a whole number from 0 to " + std::to_string(maximum);
    // A number comes back even when there is a problem, so callers must look at the problem before
    // the script is used.
    return static_cast<int>(value->Long());
}

}  // namespace

// Nothing is cleared first, and lines before a faulty one stay stored; after a failure the script
// is only partly filled.
bool Script::TryRead(const std::string& path, int players, std::string& problem) {
    std::ifstream file(path);
    if (!file) {
        problem = "The script " + path + " can't be read.";
        return false;
    }
    std::string line;
    for (int number = 1; std::getline(file, line); ++number) {
        // Blank lines are skipped but still counted, so the number in a message is the line's
        // number in the file.
        if (line.find_first_not_of(" \t\r") == std::string::npos) continue;
        const std::string reason = ReadLine(line, players);
        if (reason.empty()) continue;
        problem = path + ", line " + std::to_string(number) + ": " + reason + ".";
        return false;
    }
    return true;
}

std::string Script::ReadLine(const std::string& line, int players) {
    Common::JsonNode data;
    Common::JsonError error;
    if (!Common::JsonNode::TryParse(line, data, &error)) return error.Message;
    if (!data.IsObject()) return "this is no JSON object";
    // A misspelt key is refused here; otherwise its parameter would silently be 0.
    for (const std::string& key : data.Keys())
        if (key != "tick" && key != "player" && key != "type" && key != "param1" && key != "param2" &&
            key != "targets" && key != "command" && key != "index")
            return "\"" + key + "\" is unknown";

    std::string problem;
    const int tick = ReadNumber(data, "tick", -1, INT32_MAX, problem);
    const int player = ReadNumber(data, "player", -1, players - 1, problem);
    if (!problem.empty()) return problem;
    const Key at{tick, player};

    // Commands and inputs have separate maps, so a player may have one of each in the same tick.
    // Input keys on a command line are ignored.
    if (const Common::JsonNode* command = data.Find("command")) {
        int emote = Surrender;
        if (command->Text() == "emote")
            emote = ReadNumber(data, "index", -1, INT32_MAX, problem);
        else if (command->Text() != "surrender")
            return "the command \"" + command->Text() + "\" is unknown";
        // Emplace keeps the entry that is there, so a second command for the same key is reported
        // instead of replacing the first.
        if (!_emotes.emplace(at, emote).second) return "this player has a command in that tick already";
        return problem;
    }

    SimKit::Input input;
    const std::string type = data.GetText("type");
    const auto name = std::find(std::begin(InputNames), std::end(InputNames), type);
    if (name == std::end(InputNames)) return "the input type \"" + type + "\" is unknown";
    input.Type = static_cast<uint8_t>(name - std::begin(InputNames));
    input.Param1 = static_cast<uint8_t>(ReadNumber(data, "param1", 0, 255, problem));
    input.Param2 = static_cast<uint8_t>(ReadNumber(data, "param2", 0, 255, problem));
    if (const Common::JsonNode* targets = data.Find("targets"))
        for (const Common::JsonNode& target : targets->Children()) {
            if (!target.IsNumber() || target.Long() < 0 || target.Long() > 15)
                return "targets are numbers from 0 to 15";
            // Each target sets its own bit: targets 0 and 2 give 5. Naming a target twice changes
            // nothing, and 15 is the last bit that fits.
            input.Targets |= static_cast<uint16_t>(1u << target.Long());
        }
    if (!_inputs.emplace(at, input).second) return "this player has an input in that tick already";
    return problem;
}

SimKit::Input Script::InputAt(int player, int tick) const {
    // A tick without an entry gives a default input, not an error.
    const auto found = _inputs.find({tick, player});
    return found == _inputs.end() ? SimKit::Input{} : found->second;
}

std::unique_ptr<SimKit::Command> Script::CommandAt(int player, int tick) const {
    const auto found = _emotes.find({tick, player});
    // Null means no command. Otherwise each call makes a new one that the caller owns.
    if (found == _emotes.end()) return nullptr;
    if (found->second == Surrender) return std::make_unique<SurrenderCommand>();
    return std::make_unique<EmoteCommand>(found->second);
}

}  // namespace Ostrels
