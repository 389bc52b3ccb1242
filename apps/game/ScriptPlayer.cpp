#include "apps/game/ScriptPlayer.h"

#include <chrono>
#include <cstdio>
#include <iostream>
#include <sstream>
#include <thread>

#include "engine/world/Inspector.h"
#include "engine/world/World.h"

namespace {

// Seconds until something must be there, and until it is taken as left out.
constexpr double LongestWait = 20, WaitForMaybe = 4;
constexpr std::string_view Maybe = "maybe ";
constexpr float FrameSeconds = 1.0f / 60;

/// A step as part of a file name: "tap-hub-play".
std::string NameOf(const std::string& step) {
    std::string name;
    for (const char c : step) {
        const bool isPlain = std::isalnum(static_cast<unsigned char>(c)) != 0;
        if (isPlain || (!name.empty() && name.back() != '-')) name += isPlain ? c : '-';
    }
    constexpr size_t longest = 48;
    if (name.size() > longest) name.erase(0, name.size() - longest);
    return name;
}

}  // namespace

ScriptPlayer::ScriptPlayer(Engine::World& world, std::filesystem::path folder, Photographer takePicture)
    : _world(world), _folder(std::move(folder)), _takePicture(std::move(takePicture)) {}

bool ScriptPlayer::Play(const std::string& script) {
    std::error_code failure;
    std::filesystem::create_directories(_folder, failure);
    if (!TakePicture("start")) return false;
    std::istringstream steps(script);
    for (std::string step; std::getline(steps, step) && !_world.Application.IsQuitting();) {
        step.erase(0, step.find_first_not_of(" \t"));
        if (step.empty() || step.front() == '#') continue;
        if (!Do(step)) return false;
    }
    return true;
}

bool ScriptPlayer::Do(std::string step) {
    const bool isOptional = step.starts_with(Maybe);
    if (isOptional) step.erase(0, Maybe.size());
    if (step.starts_with("wait ")) {
        Run(std::atof(step.c_str() + 5));
        return TakePicture(step);
    }
    Engine::Inspector player(_world);
    std::string answer = player.Execute(step);
    if (step.starts_with("tree") || step.starts_with("fields")) {
        std::cout << answer << "\n";
        return true;
    }
    for (double waited = 0; !player.Problem().empty() && waited < (isOptional ? WaitForMaybe : LongestWait);
         waited += 0.1) {
        Run(0.1);
        answer = player.Execute(step);
    }
    if (answer != "done" && isOptional) return true;
    if (answer != "done") {
        std::cerr << step << ": " << answer << "\n";
        TakePicture(step + " failed");
        return false;
    }
    Run(1);
    return TakePicture(step);
}

void ScriptPlayer::Run(double seconds) {
    for (double passed = 0; passed < seconds && !_world.Application.IsQuitting(); passed += FrameSeconds) {
        _world.RunFrame(FrameSeconds);
        std::this_thread::sleep_for(std::chrono::milliseconds(4));  // the services need time of their own
    }
}

bool ScriptPlayer::TakePicture(const std::string& step) {
    char number[8];
    std::snprintf(number, sizeof number, "%02d-", _number++);
    const std::filesystem::path file = _folder / (number + NameOf(step) + ".png");
    if (!_takePicture(file)) return false;
    std::cout << file.string() << std::endl;
    return true;
}
