#include "services/routes/Tables.h"

namespace Ostrels::Online {

std::vector<Route> AddressRoutes() {
    return {{"GET", "/ip", [](const Request& request) {
                 Common::JsonNode answer;
                 answer.Add("ip", request.CallerAddress);
                 answer.Add("country", "");
                 answer.Add("cc", "");
                 return JsonReply(answer);
             }}};
}

}  // namespace Ostrels::Online
