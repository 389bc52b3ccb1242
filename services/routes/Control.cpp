#include "services/routes/Tables.h"
#include "services/store/Records.h"

namespace Ostrels::Online {

namespace {

Reply SwitchFault(FaultSwitches& faults, const Routes& served, const Request& request) {
    const auto body = ReadObject(request);
    const std::string name = body ? body->GetText("Route") : std::string();
    const auto& routes = served.All();
    if (std::none_of(routes.begin(), routes.end(), [&](const Route& route) { return route.Name() == name; })) {
        return ErrorReply(400, "Route must be one of those that GET /dev/routes lists");
    }
    const std::string cut = body->GetText("Cut");
    if (!cut.empty() && cut != "before" && cut != "inside") return ErrorReply(400, "Cut is \"before\" or \"inside\"");
    const int status = body->GetInt("Status");
    if (status != 0 && (status < 100 || status > 999)) return ErrorReply(400, "Status has three digits");

    Fault fault;
    fault.DelayMs = body->GetInt("DelayMs");
    fault.LateMs = body->GetInt("LateMs");
    fault.Status = status;
    if (!cut.empty()) fault.Connection = cut == "before" ? Fault::Cut::BeforeAnswer : Fault::Cut::InsideBody;
    fault.BrokenBody = body->GetBool("BrokenBody");
    fault.Twice = body->GetBool("Twice");
    if (const Common::JsonNode* lie = body->Find("Body")) {
        fault.Rewrite = [text = lie->IsString() ? lie->Text() : lie->ToText()](const std::string&) { return text; };
    }
    fault.Times = body->GetInt("Times");
    faults.Set(name, fault);
    return {};
}

}  // namespace

std::vector<Route> ControlRoutes(Database& store, FaultSwitches& faults, const Routes& served) {
    return {
        {"GET", "/dev/routes",
         [&served](const Request&) {
             Common::JsonNode names(Common::JsonNode::Kind::Array);
             for (const Route& route : served.All()) names.Append(route.Name());
             return JsonReply(names);
         }},
        // Takes {"Route": "GET /config", "DelayMs", "LateMs", "Status", "Cut": "before" or "inside", "BrokenBody",
        // "Body": a text or any document, "Twice", "Times"}.
        {"PUT", "/dev/faults", [&](const Request& request) { return SwitchFault(faults, served, request); }},
        {"DELETE", "/dev/faults",
         [&faults](const Request&) {
             faults.ClearAll();
             return Reply{};
         }},
        {"GET", "/dev/records/{kind}",
         [&store](const Request& request) { return JsonReply(ReadRecords(store, request.Parts.at("kind"))); }},
    };
}

}  // namespace Ostrels::Online
