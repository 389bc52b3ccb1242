/*
 * Lets players enter and leave the queues for matches, asks for their last match and its rewards,
 * and ends a match by hand. The queue handlers turn a request into a Matchmaking::Ticket and hand
 * it over; from then on Matchmaking owns it, and the answer only says that the player is queued.
 * Results set by hand go past Matchmaking, straight to the MatchTable.
 */
#include <unicode/unistr.h>

#include "services/routes/ForPlayer.h"
#include "services/routes/Tables.h"
#include "services/web/Input.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

// Fills in what both kinds of match need. Type and Name stay empty, so the caller has to set the
// type, and for a private match the name, before the ticket is entered.
Matchmaking::Ticket ReadTicket(const std::string& user, const Request& request) {
    return {.User = user,
            .Team = ReadText(ReadBody(request), "teamId"),
            .GameVersion = std::string(request.Header("x-game-version")),
            .GameDataVersion = std::string(request.Header("x-gamedata"))};
}

// The same in capitals and small letters.
std::string ReadMatchName(const Request& request) {
    std::string name;
    // Entering and leaving a private match both read the name here, so "MyRoom" and "MYROOM" meet
    // as "myroom". Folding can change the length, too: "Straße" becomes "strasse".
    icu::UnicodeString::fromUTF8(ReadText(ReadBody(request), "matchName")).foldCase().toUTF8String(name);
    return name;
}

JsonNode QueueMatch(Matchmaking& matchmaking, const std::string& user, const Request& request) {
    Matchmaking::Ticket ticket = ReadTicket(user, request);
    ticket.Type = ReadText(ReadBody(request), "matchType");
    // "private" is refused here, as such a ticket would have no name to match by.
    if (ticket.Type != "quickplay" && ticket.Type != "ranked")
        throw Refusal("matchType is \"quickplay\" or \"ranked\"");
    matchmaking.Enter(std::move(ticket));
    return Succeeded("Queued");
}

JsonNode QueuePrivateMatch(Matchmaking& matchmaking, const std::string& user, const Request& request) {
    Matchmaking::Ticket ticket = ReadTicket(user, request);
    ticket.Type = "private";
    // The folded name is stored in the ticket, so LeavePrivate has to be called with a folded one
    // as well.
    ticket.Name = ReadMatchName(request);
    matchmaking.Enter(std::move(ticket));
    return Succeeded("Queued");
}

// Ends a match by hand where no room plays it: {"WinnerTeam": 0, 1 or -1 for a draw}, or {"Abandoned": true}.
Reply ReportResult(MatchTable& matches, const Request& request) {
    const JsonNode body = ReadBody(request);
    // A missing WinnerTeam becomes -1, so {"Abandoned": true} gives a result of -1 and true, and
    // an empty object means a draw.
    const MatchResult result{body.GetInt("WinnerTeam", -1), ReadFlag(body, "Abandoned")};
    if (!matches.End(request.Parts.at("room"), result)) throw Refusal("There is no such match");
    return {};
}

}  // namespace

std::vector<Route> MatchRoutes(const Backend& backend, Matchmaking& matchmaking) {
    return {
        ForPlayer(
            backend, "POST", "/api/matchmaking",
            [&matchmaking](const std::string& user, const Request& request) {
                return QueueMatch(matchmaking, user, request);
            },
            201),
        ForPlayer(backend, "DELETE", "/api/matchmaking",
                  [&matchmaking](const std::string& user, const Request&) {
                      // The user is enough to leave this queue, while leaving a private match also
                      // takes its name.
                      matchmaking.LeaveQueue(user);
                      return Succeeded("Left");
                  }),
        ForPlayer(
            backend, "POST", "/api/private-match",
            [&matchmaking](const std::string& user, const Request& request) {
                return QueuePrivateMatch(matchmaking, user, request);
            },
            201),
        ForPlayer(backend, "DELETE", "/api/private-match",
                  [&matchmaking](const std::string& user, const Request& request) {
                      matchmaking.LeavePrivate(user, ReadMatchName(request));
                      return Succeeded("Left");
                  }),
        ForPlayer(backend, "GET", "/api/match/user/last-match",
                  [&matchmaking](const std::string& user, const Request&) { return matchmaking.LastMatch(user); }),
        ForPlayer(backend, "GET", "/api/match/rewards/{room}",
                  [&matchmaking](const std::string& user, const Request& request) {
                      return matchmaking.Rewards(user, request.Parts.at("room"));
                  }),
        {"PUT", "/dev/matches/{room}",
         [&backend](const Request& request) { return ReportResult(backend.Matches, request); }},
    };
}

}  // namespace Ostrels::Online
