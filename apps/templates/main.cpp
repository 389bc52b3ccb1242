// Help for whoever writes screens: checks all content, writes the first template of a class, and opens a screen to be
// used by commands.
#include <cstdio>
#include <iostream>
#include <string_view>

#include "client/GameClasses.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Authoring.h"
#include "engine/world/Inspector.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/ui/navigation/UIGraphSource.h"

namespace {

constexpr const char* Usage =
    "Usage: ./run templates check [CONTENT]     reads and opens all templates and the graph of screens, and names\n"
    "                                           each mistake\n"
    "       ./run templates new CLASS [CONTENT] prints a first template in which every field of the class is bound\n"
    "       ./run templates open ADDRESS [CONTENT] opens a template without a window and does the commands of the "
    "input:\n"
    "                                           tree, fields PATH, tap PATH, drag PATH X Y, dragto PATH PATH,\n"
    "                                           scroll PATH X Y, type TEXT, key NAME, wait SECONDS\n"
    "CONTENT is the folder with the content; \"content\" unless given.\n";

int Check(Engine::World& world) {
    Engine::ContentReport report = Engine::CheckContent(world);
    for (const std::string& problem : Ostrels::UIGraphSource::Check(world.Assets())) {
        report.Problems.push_back("navigation/graph.json: " + problem);
    }
    for (const std::string& problem : report.Problems) std::printf("%s\n", problem.c_str());
    for (const std::string& name : report.UnusedClasses) std::printf("note: no template uses %s\n", name.c_str());
    std::printf("%zu templates and %zu configurations, %zu problems\n", report.TemplateCount, report.ConfigurationCount,
                report.Problems.size());
    return report.Problems.empty() ? 0 : 1;
}

int PrintNew(Engine::World& world, const char* className) {
    std::string problem;
    const std::string text = Engine::ScaffoldTemplate(world, className, problem);
    if (text.empty()) std::fprintf(stderr, "%s\n", problem.c_str());
    std::fputs(text.c_str(), stdout);
    return text.empty() ? 1 : 0;
}

int Open(Engine::World& world, const char* address) {
    Engine::SceneObject& screen = world.CreateRect("Screen");
    screen.Add<Engine::Canvas>();
    if (!world.Instantiate(address, &screen)) return 1;
    world.RunFrames(2);
    Engine::Inspector player(world);
    for (std::string command; !world.Application.IsQuitting() && std::getline(std::cin, command);) {
        if (!command.empty()) std::cout << player.Execute(command) << std::endl;
    }
    return world.Application.ExitCode();
}

}  // namespace

int main(int count, char** arguments) {
    const std::string_view command = count > 1 ? arguments[1] : "";
    const int contentArgument = command == "check" ? 2 : 3;
    if ((command != "check" && command != "new" && command != "open") || count < contentArgument ||
        count > contentArgument + 1) {
        std::fputs(Usage, stderr);
        return 2;
    }
    const std::filesystem::path content = count > contentArgument ? arguments[contentArgument] : "content";
    if (!std::filesystem::is_directory(content)) {
        std::fprintf(stderr, "There is no folder %s\n", content.c_str());
        return 2;
    }
    Engine::Log::SetEcho(command != "check");
    Engine::World world;
    Engine::InstallUserInterface(world);
    Ostrels::RegisterGameConfigurations(world.Classes());
    Ostrels::RegisterGameComponents(world);
    world.Assets().AddFolder(content);
    if (command == "check") return Check(world);
    return command == "new" ? PrintNew(world, arguments[2]) : Open(world, arguments[2]);
}
