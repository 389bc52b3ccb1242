#pragma once
#include <functional>
#include <string>
#include <vector>

#include "services/web/Message.h"

namespace Ostrels::Online {

// One line of a table of routes. In `Path` a segment "{name}" matches any one segment.
// Handlers run one at a time on the server's thread.
struct Route {
    std::string Method;
    std::string Path;
    std::function<Reply(const Request&)> Handle;
    // Work that takes long and needs no order, done before on another thread, for one request of each address at a
    // time. May add to request.Parts.
    std::function<void(Request&)> Prepare = {};

    // What fault switches and the log call this route: "GET /config".
    std::string Name() const { return Method + " " + Path; }
};

class Routes {
public:
    void Add(std::vector<Route> table);
    // The first route that matches, with request.Parts filled; null when there is none.
    const Route* Find(Request& request) const;
    bool HasPath(const Request& request) const;
    const std::vector<Route>& All() const { return _routes; }

private:
    std::vector<Route> _routes;
};

std::string DecodeUrl(std::string_view text);
// "a=1&b=2" as a map.
std::map<std::string, std::string> DecodeQuery(std::string_view query);

}  // namespace Ostrels::Online
