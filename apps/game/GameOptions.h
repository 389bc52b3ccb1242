#pragma once
#include <filesystem>
#include <string>

/// What the command line asks of the game.
struct GameOptions {
    /// The online services; empty brings local ones up with the game.
    std::string Server;
    /// Signs in as that player without the page.
    std::string SignInAs;
    /// Where pictures go; empty opens a window.
    std::filesystem::path Pictures;
    std::filesystem::path Script;
    int Width = 1280, Height = 720;
    std::filesystem::path Content = "content";
    /// What the player's device remembers.
    std::filesystem::path Data = "build/player";
    /// Writes the whole log, not only what is wrong.
    bool IsTalkative = false;

    static const char* Help();
    bool TryRead(int count, char** words);
};
