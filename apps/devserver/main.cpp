#include <sys/resource.h>

#include <charconv>
#include <csignal>
#include <cstdio>
#include <iostream>

#include "services/DevServer.h"

using namespace Ostrels::Online;

namespace {

constexpr char Usage[] =
    "Stands in for the game's online services.\n"
    "  --port N          default 8080; 0 takes a free one\n"
    "  --match-port N    of the match rooms; default: a free one, which the configuration tells\n"
    "  --listen ADDRESS  default 127.0.0.1: only this machine\n"
    "  --database FILE   keeps sessions, events and switches; default: only while it runs\n"
    "  --content DIR     default content\n"
    "  --gamedata FILE   default content/gamedata.json\n"
    "  --sign-in NAME    signs the game in as that player, without a browser\n"
    "  --open-dev yes    answers the routes below to other machines, too, if it listens to them\n"
    "\n"
    "  curl URL/dev/routes                                                    what is served\n"
    "  curl URL/dev/records/log                                               logs that arrived; also /analytics\n"
    "  curl -X PUT URL/dev/maintenance -d '{\"Enabled\":true}'                  closes the game\n"
    "  curl -X PUT URL/dev/faults -d '{\"Route\":\"GET /config\",\"Status\":500}'   also DelayMs, LateMs, BrokenBody,\n"
    "                                                                         Times, Cut \"before\" or \"inside\"\n"
    "  curl -X PUT URL/dev/matches/ROOM -d '{\"WinnerTeam\":0}'                 ends a match by hand\n"
    "  curl URL/dev/events/NAME -d '{\"Event\":\"user_notification\",\"Argument\":{}}'   tells a connected player\n"
    "  curl URL/dev/accounts/NAME -d '{\"Kind\":\"rich\"}'                      everything to try screens with; also "
    "huge\n"
    "  curl -X DELETE URL/dev/faults                                          all well again\n";

bool ReadOptions(int count, char** arguments, DevServerOptions& options) {
    options.Port = 8080;
    options.Content = "content";
    for (int i = 1; i < count; i += 2) {
        const std::string_view name = arguments[i];
        if (i + 1 >= count) return false;
        const std::string_view value = arguments[i + 1];
        if (name == "--port" || name == "--match-port") {
            uint16_t& port = name == "--port" ? options.Port : options.MatchPort;
            const char* end = value.data() + value.size();
            const auto [stopped, error] = std::from_chars(value.data(), end, port);
            if (error != std::errc() || stopped != end) return false;
        } else if (name == "--listen") {
            options.Address = value;
        } else if (name == "--database") {
            options.Database = value;
        } else if (name == "--content") {
            options.Content = value;
        } else if (name == "--gamedata") {
            options.GameData = value;
        } else if (name == "--open-dev") {
            if (value != "yes" && value != "no") return false;
            options.IsOpenToDevelopers = value == "yes";
        } else if (name == "--sign-in") {
            options.SignInAs = value;
        } else {
            return false;
        }
    }
    return true;
}

// Some routes take their token in the path.
std::string PathToPrint(const Request& request) {
    std::string path = request.Path;
    const auto token = request.Parts.find("token");
    const size_t at = token == request.Parts.end() ? std::string::npos : path.find(token->second);
    return at == std::string::npos ? path : path.replace(at, token->second.size(), "...");
}

// Each connection takes one. The soft limit is often 1024, which a single stranger could use up.
void AllowManyFileHandles() {
    rlimit handles{};
    if (getrlimit(RLIMIT_NOFILE, &handles) != 0) return;
    handles.rlim_cur = handles.rlim_max;
    setrlimit(RLIMIT_NOFILE, &handles);
}

}  // namespace

int main(int count, char** arguments) {
    DevServerOptions options;
    if (!ReadOptions(count, arguments, options)) {
        std::cerr << Usage;
        return 2;
    }
    if (!std::filesystem::exists(options.Content / "devserver")) {
        std::cerr << "There is no configuration to serve in " << options.Content
                  << "; name the folder with --content\n";
        return 1;
    }
    AllowManyFileHandles();
    // Blocked before the server's thread starts, so that only the wait below gets them.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    options.OnAnswered = [](const Request& request, int status) {
        std::printf("%d %s %s\n", status, request.Method.c_str(), PathToPrint(request).c_str());
        std::fflush(stdout);
    };
    try {
        DevServer server(options);
        std::cout << "The game's services are at " << server.Url() << "; its configuration at /config. Ctrl+C ends."
                  << std::endl;
        int signal = 0;
        sigwait(&signals, &signal);
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
    return 0;
}
