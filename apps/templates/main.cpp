// Help for whoever writes screens: checks all content, writes the first template of a class, opens a screen to be used
// by commands and draws it. All of it runs in a game of its own, with its services and a player, and needs no display.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <string_view>

#include "apps/templates/PreviewApplication.h"
#include "engine/world/Log.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/Localization.h"

using Ostrels::PreviewApplication;

namespace {

constexpr const char* Usage =
    "Usage: ./run templates check [CONTENT]     opens every template in the running game, and names each mistake\n"
    "       ./run templates new CLASS [CONTENT] prints a first template in which every field of the class is bound\n"
    "       ./run templates picture FILE [CONTENT] draws a template, given by file or address, and tells where the\n"
    "                                           picture is\n"
    "       ./run templates open ADDRESS [CONTENT] opens a template and does the commands of the input:\n"
    "                                           tree, fields PATH, tap PATH, drag PATH X Y, dragto PATH PATH,\n"
    "                                           scroll PATH X Y, type TEXT, key NAME, wait SECONDS, picture FILE\n"
    "       ./run templates pictures DIR [WIDTH HEIGHT [LANGUAGE]]\n"
    "                                           draws every screen of the menu\n"
    "CONTENT is the folder with the content; \"content\" unless given.\n";

// Only problems make the exit code 1; classes that no template uses are mere notes.
int Check(PreviewApplication& preview) {
    const Engine::ContentReport report = preview.Check();
    for (const std::string& problem : report.Problems) std::printf("%s\n", problem.c_str());
    for (const std::string& name : report.UnusedClasses) std::printf("note: no template uses %s\n", name.c_str());
    std::printf("%zu templates and %zu configurations, %zu problems\n", report.TemplateCount, report.ConfigurationCount,
                report.Problems.size());
    return report.Problems.empty() ? 0 : 1;
}

int PrintNew(PreviewApplication& preview, const char* className) {
    std::string problem;
    const std::string text = Engine::ScaffoldTemplate(preview.World(), className, problem);
    // An empty text means failure. The reason goes to stderr, so stdout can be redirected into the
    // new template file.
    if (text.empty()) std::fprintf(stderr, "%s\n", problem.c_str());
    std::fputs(text.c_str(), stdout);
    return text.empty() ? 1 : 0;
}

int Draw(PreviewApplication& preview, const std::filesystem::path& file) {
    const bool isWritten = preview.TryDraw(file);
    (isWritten ? std::cout << file.string() : std::cerr << preview.Problem()) << std::endl;
    return isWritten ? 0 : 1;
}

int DrawAll(PreviewApplication& preview, const std::filesystem::path& folder, const std::string& language) {
    if (!language.empty()) Ostrels::Core::Localization()->ChangeLanguage(language);
    int failures = 0;
    for (const std::string& address : preview.Screens()) {
        std::string name = address;
        // "menu/shop/confirm" becomes "menu-shop-confirm.png"; with its slashes the name would
        // point into subfolders.
        std::ranges::replace(name, '/', '-');
        // A screen that doesn't open ends the whole run, whereas a picture that fails is counted
        // and the rest are still drawn.
        if (!preview.Open(address)) return 1;
        preview.World().RunFrames(90);  // while things come in
        failures += Draw(preview, folder / (name + ".png"));
    }
    return failures == 0 ? 0 : 1;
}

int Open(PreviewApplication& preview, const std::string& address) {
    if (!preview.Open(address)) return 1;
    constexpr std::string_view picture = "picture ";
    // Asks about quitting before it reads, so that after a command that ends the game it doesn't
    // wait for another line.
    for (std::string command; !preview.World().Application.IsQuitting() && std::getline(std::cin, command);) {
        if (command.starts_with(picture)) {
            // Pictures are drawn here and not by the player's Execute. One that fails leaves the
            // exit code alone, which comes from the application.
            Draw(preview, command.substr(picture.size()));
        } else if (!command.empty()) {
            const std::string answer = preview.Player().Execute(command);
            // The answer is taken before these frames but printed after them. Whoever waits for it
            // can send the next command knowing that the game has settled; endl flushes, so it
            // arrives at once.
            preview.Settle();
            std::cout << answer << std::endl;
        }
    }
    return preview.World().Application.ExitCode();
}

/// "content/templates/lib/card.json" is the template "lib/card".
std::string AddressOf(const std::filesystem::path& file, const std::filesystem::path& content) {
    // Without the ending .json it is taken for an address and returned as it is.
    if (file.extension() != ".json") return file.string();
    // Both sides are made canonical first, so that relative paths and links to the same folder
    // still compare as equal.
    const auto below = std::filesystem::weakly_canonical(file).lexically_relative(
        std::filesystem::weakly_canonical(content / "templates"));
    return std::filesystem::path(below).replace_extension().generic_string();
}

int Picture(PreviewApplication& preview, const std::string& address) {
    // Here the slashes stay: "menu/shop/confirm" is drawn to build/pictures/menu/shop/confirm.png.
    return preview.Open(address) ? Draw(preview, "build/pictures/" + address + ".png") : 1;
}

/// pictures DIR [WIDTH HEIGHT [LANGUAGE]]
int DrawAll(int count, char** arguments) {
    glm::ivec2 size{1280, 720};
    // The count includes the program and the command, so width and height are both there from 5
    // on, and a language from 6. A width alone is ignored.
    if (count > 4) size = {std::atoi(arguments[3]), std::atoi(arguments[4])};
    // atoi gives 0 for what is no number, so such input ends here too, with the usage.
    if (size.x < 320 || size.y < 240) return std::fputs(Usage, stderr), 2;
    PreviewApplication preview({.ScreenSize = size});
    if (size.x > size.y * 2) {  // a phone with a notch
        // At 2340 by 1080, 2340 is more than 2160 and the notch is 90 wide, which makes the safe
        // area 90, 0, 2250, 1080. It is set before the start, so that the first layout already
        // knows it.
        const auto notch = static_cast<float>(size.x) / 26;
        preview.World().Screen.SafeArea = {notch, 0, static_cast<float>(size.x) - notch, static_cast<float>(size.y)};
    }
    if (!preview.TryStart()) return std::fprintf(stderr, "%s\n", preview.Problem().c_str()), 1;
    return DrawAll(preview, arguments[2], count > 5 ? arguments[5] : "");
}

}  // namespace

int main(int count, char** arguments) {
    const std::string_view command = count > 1 ? arguments[1] : "";
    if (command == "pictures" && count > 2) return DrawAll(count, arguments);
    // "check" takes nothing before the folder; the other commands have one argument first.
    const int contentArgument = command == "check" ? 2 : 3;
    // "pictures" without a folder also ends up here and gets the usage.
    if ((command != "check" && command != "new" && command != "open" && command != "picture") ||
        count < contentArgument || count > contentArgument + 1) {
        std::fputs(Usage, stderr);
        return 2;
    }
    const std::filesystem::path content = count > contentArgument ? arguments[contentArgument] : "content";
    if (!std::filesystem::is_directory(content)) {
        std::fprintf(stderr, "There is no folder %s\n", content.c_str());
        return 2;
    }
    // Comes before the preview is made, so that its construction is quiet as well.
    Engine::Log::SetEcho(false);
    PreviewApplication preview({.Content = {content}});
    // Needs only the world, so it is done without starting the game.
    if (command == "new") return PrintNew(preview, arguments[2]);
    if (!preview.TryStart()) {
        std::fprintf(stderr, "%s\n", preview.Problem().c_str());
        return 1;
    }
    if (command == "check") return Check(preview);
    // Mistakes of the screen are for its author; the noise of the start is not.
    Engine::Log::Subscribe([](const Engine::LogMessage& message) {
        // Goes to stderr, so that stdout carries only answers and the paths of pictures.
        if (message.Level >= Engine::LogLevel::Warning) {
            std::fprintf(stderr, "%s: %s\n", message.Context.c_str(), message.Text.c_str());
        }
    });
    return command == "open" ? Open(preview, arguments[2]) : Picture(preview, AddressOf(arguments[2], content));
}
