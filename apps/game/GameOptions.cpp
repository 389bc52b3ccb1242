#include "apps/game/GameOptions.h"

#include <algorithm>
#include <cstdlib>

const char* GameOptions::Help() {
    return "game: plays Ostrels, with its online services on this machine\n"
           "  --server URL      other services, at that address\n"
           "  --sign-in NAME    signs in as that player without the page\n"
           "  --offscreen DIR   no window: does what a script says and writes a picture to DIR after each step\n"
           "  --script FILE     the steps: tap PATH, type TEXT, key NAME, drag PATH X Y, wait SECONDS, tree [PATH];\n"
           "                    \"maybe\" before a step leaves it out where it cannot be done;\n"
           "                    default: through the start to the menu, to a pop-up and back\n"
           "  --size W H        default 1280 720\n"
           "  --data DIR        what the player's device and the local services remember; default build/player,\n"
           "                    with --server and --sign-in build/player-NAME: several can play on one machine\n"
           "  --content DIR     default content\n"
           "  --log             tells everything that happens\n";
}

bool GameOptions::TryRead(int count, char** words) {
    std::filesystem::path data;
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const int left = count - 1 - i;
        if (word == "--log") {
            IsTalkative = true;
        } else if (word == "--size" && left >= 2) {
            Width = std::atoi(words[++i]);
            Height = std::atoi(words[++i]);
            if (std::min(Width, Height) < 16 || std::max(Width, Height) > 8192) return false;
        } else if (word == "--server" && left >= 1) {
            Server = words[++i];
        } else if (word == "--sign-in" && left >= 1) {
            SignInAs = words[++i];
        } else if (word == "--offscreen" && left >= 1) {
            Pictures = words[++i];
        } else if (word == "--script" && left >= 1) {
            Script = words[++i];
        } else if (word == "--data" && left >= 1) {
            data = words[++i];
        } else if (word == "--content" && left >= 1) {
            Content = words[++i];
        } else {
            return false;
        }
    }
    if (!data.empty()) {
        Data = data;
    } else if (!Server.empty() && !SignInAs.empty()) {
        Data += "-" + SignInAs;
    }
    return true;
}
