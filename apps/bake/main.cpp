// Writes what battles read of the creatures and timelines: content/battle/timelines.json and animations.json.
#include <iostream>
#include <string_view>

#include "common/json/JsonFile.h"
#include "engine/timeline/BattleRecords.h"
#include "engine/world/Files.h"

namespace {

/// A list in one member, an entry a line.
std::string ToLines(const Common::JsonNode& document) {
    // Only the first member is written, so the document needs one, and its value must be a list.
    // Its key goes between the quotes as it stands, without escaping.
    std::string text = "{\n  \"" + document.Keys()[0] + "\": [";
    // The first entry follows a bare line break and later ones a comma, so none trails; an empty
    // list still closes properly.
    const char* separator = "\n    ";
    for (const Common::JsonNode& entry : document.Children()[0].Children()) {
        text += separator + entry.ToText();
        separator = ",\n    ";
    }
    return text + "\n  ]\n}\n";
}

}  // namespace

int main(int count, char** words) {
    const std::filesystem::path content = count > 1 ? words[1] : "content";
    if (count > 2 || content.string().starts_with("-")) {
        std::cerr << "bake [CONTENT]: writes the battle's records of timelines and creatures' movements\n";
        return 2;
    }
    std::vector<std::string> problems;
    const std::filesystem::path timelines = content / "battle/timelines.json",
                                movements = content / "battle/animations.json";
    Common::JsonNode known;
    std::string problem;
    // A missing file is no problem and leaves the node as it was made; one that exists but can't
    // be read is. It is read here because the same path is overwritten at the end.
    if (std::filesystem::exists(movements) && !Common::TryReadJsonFile(movements.string(), known, problem)) {
        problems.push_back(movements.string() + ": " + problem);
    }
    const Common::JsonNode timelineRecords = Engine::MakeTimelineRecords(content, problems);
    const Common::JsonNode movementRecords = Engine::MakeMovementRecords(content, known, problems);
    // Both record lists are made before this point, so one run tells the problems of both, and any
    // problem leaves both files untouched.
    for (const std::string& mistake : problems) std::cerr << mistake << "\n";
    if (!problems.empty()) return 1;
    if (!Engine::TryWriteFile(timelines, ToLines(timelineRecords))) return 1;
    // If this write fails, the timelines have already been replaced.
    if (!Engine::TryWriteFile(movements, ToLines(movementRecords))) return 1;
    std::cout << timelineRecords.Children()[0].Count() << " timelines and " << movementRecords.Children()[0].Count()
              << " creatures\n";
    return 0;
}
