#pragma once
#include <filesystem>
#include <functional>
#include <string>

namespace Ostrels {

struct ContentProblem {
    std::string Fragment;  // or the file, when it is not about the game data
    std::string Item;
    std::string Key;
    std::string Text;

    // "Skills / coal_toss / element: ..."
    std::string ToString() const;
};

// Looks for everything in a game-data document that would log, be left out, or go wrong in a battle, also in the
// timelines and animations that a battle would take with it (BattleContent::FindFile). True when there is nothing.
// Needs a DataTypeClasses in use, and takes over the simulation's log while it runs.
bool CheckContent(const std::string& path, const std::function<void(const ContentProblem&)>& report,
                  const std::filesystem::path& content = {});

}  // namespace Ostrels
