// Starts the application without a window and shows its log. Pop-ups are answered in the terminal.
#include <poll.h>
#include <unistd.h>

#include <chrono>
#include <cstring>
#include <iostream>
#include <thread>

#include "client/GameClasses.h"
#include "engine/world/World.h"
#include "framework/FrameworkClasses.h"
#include "framework/core/build/BundleIdProcessor.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/loading/LoadingScreenManager.h"

using namespace Ostrels;

namespace {

/// Shows the loading screen's pop-up in the terminal when a new one has opened.
void ShowPopup() {
    static std::string shown;
    const LoadingScreenManager* screen = Core::LoadingScreen();
    const LoadingScreenManager::Popup* popup = screen ? screen->OpenPopup() : nullptr;
    const std::string text = popup ? "\n== " + popup->Title + "\n" + popup->Message : "";
    // The text is remembered even when it is empty. So an open pop-up is printed once and not in
    // every frame, and the same pop-up is printed again if it comes back after a frame without
    // one.
    if (std::exchange(shown, text) == text || !popup) return;
    std::cout << text << "\n[Enter] " << popup->ConfirmText.value_or("Ok");
    if (!popup->HideCancel) std::cout << "   [n, Enter] " << popup->CancelText.value_or("Cancel");
    std::cout << std::endl;
}

/// Answers the open pop-up when a line has been typed. False when there will be no more lines.
bool ReadAnswer() {
    pollfd input{STDIN_FILENO, POLLIN, 0};
    // A timeout of 0 keeps the frame from waiting for the keyboard. At the end of the input poll
    // reports it as readable and getline fails, which is how the false comes about. A line typed
    // while no pop-up is open is read and dropped.
    if (poll(&input, 1, 0) <= 0) return true;
    std::string answer;
    if (!std::getline(std::cin, answer)) return false;
    LoadingScreenManager* screen = Core::LoadingScreen();
    if (!screen || !screen->OpenPopup()) return true;
    // The copy keeps the actions alive whatever hiding does to the original. Hiding comes before
    // the action, so that a pop-up which the action opens is not hidden again.
    const LoadingScreenManager::Popup popup = *screen->OpenPopup();
    screen->HidePopup();
    const auto& action = answer == "n" && !popup.HideCancel ? popup.CancelAction : popup.ConfirmAction;
    if (action) action();
    return true;
}

}  // namespace

int main(int count, char** arguments) {
    Engine::WorldOptions options;
    options.DataFolder = "build/player";
    std::filesystem::path content = "content";
    // Options come in pairs of name and value. An unknown name or a missing value shows the help,
    // and of a repeated option the last one counts.
    for (int i = 1; i < count; i += 2) {
        if (i + 1 < count && std::strcmp(arguments[i], "--content") == 0) {
            content = arguments[i + 1];
        } else if (i + 1 < count && std::strcmp(arguments[i], "--data") == 0) {
            options.DataFolder = arguments[i + 1];
        } else {
            std::cerr
                << "Starts the game without a window and shows its log. Start ./run devserver first.\n"
                   "  --content DIR   default content; configurations/RemoteConfigSettings.json names the server\n"
                   "  --data DIR      what the player's device remembers; default build/player\n";
            return 2;
        }
    }

    Engine::World world(options);
    RegisterGameConfigurations(world.Classes());
    RegisterFrameworkComponents(world);
    BundleIdProcessor::SetBundleIdProcessor(world.Assets(), content);
    world.Assets().AddFolder(content);
    RegisterGameClasses();
    Core::StaticInitialize(world);

    constexpr auto frame = std::chrono::microseconds(16667);
    auto last = std::chrono::steady_clock::now();
    for (bool hasInput = true; !world.Application.IsQuitting();) {
        // The next frame is due 16.667 ms after the start of the last one. Because `last` takes
        // the real time, a slow frame is not made up for by a burst: after 40 ms the next one
        // starts at once and is told 0.04 seconds.
        std::this_thread::sleep_until(last + frame);
        const auto now = std::chrono::steady_clock::now();
        world.RunFrame(std::chrono::duration<float>(now - last).count());
        last = now;
        ShowPopup();
        if (hasInput) hasInput = ReadAnswer();
    }
    return world.Application.ExitCode();
}
