/*
 * Signs a player in through the browser while the game waits. The game opens a login and gets a
 * session token, the browser page completes the login under that token, and the game asks with it
 * until the answer holds access and refresh tokens. Logins is the state that both sides share;
 * Accounts checks names and proofs and makes the tokens. If signInAs names an account, the login
 * page and the game's own request complete a login without asking for a password.
 */
#include "services/routes/Tables.h"
#include "services/web/Input.h"
#include "services/web/Refusal.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

constexpr size_t ShortestPassword = 6, LongestPassword = 128;
// The key in Request.Parts under which ProvePassword leaves its result for SignIn.
constexpr char Proof[] = "proof";

// Counts bytes and not letters, so in UTF-8 a password of three two-byte letters is long enough.
bool IsPossiblePassword(const std::string& password) {
    return password.size() >= ShortestPassword && password.size() <= LongestPassword;
}

// `problem` is the class of the text that tells what was wrong.
Reply FormPage(const Pages& pages, const Request& request, const std::string& token, const std::string& problem = "") {
    return pages.Show(request, "sign_in", {{"$SESSION", token}, {"$PROBLEM", problem}});
}

Reply ExpiredPage(const Pages& pages, const Request& request) {
    return pages.Show(request, "too_old", {}, 400);
}

// Stretching a password takes long, so that guessing does, too.
void ProvePassword(Accounts& accounts, Request& request) {
    auto fields = DecodeQuery(request.Body);
    // This makes the entry even if the input is unusable and no proof follows, so that SignIn can
    // read it with at() without an exception.
    std::string& proof = request.Parts[Proof];
    if (accounts.IsPossible(fields["name"]) && IsPossiblePassword(fields["password"]))
        proof = accounts.Prove(fields["name"], fields["password"]);
}

// Needs ProvePassword to have run on the same request. It repeats those checks of name and
// password, so that past them the proof is one that was really computed.
Reply SignIn(Accounts& accounts, Logins& logins, const Pages& pages, const Request& request) {
    auto fields = DecodeQuery(request.Body);
    const std::string& token = fields["session"];
    const std::string& name = fields["name"];
    if (!logins.IsOpen(token)) return ExpiredPage(pages, request);
    if (!accounts.IsPossible(name)) return FormPage(pages, request, token, "bad-name");
    if (!IsPossiblePassword(fields["password"])) return FormPage(pages, request, token, "bad-password");
    try {
        logins.Complete(token, accounts.Enter(name, request.Parts.at(Proof)));
    } catch (const Refusal&) {
        // Enter refuses in more than one case; MustWait tells a name that has to wait from one
        // that is taken, and the form shows the matching text.
        return FormPage(pages, request, token, accounts.MustWait(name) ? "wait" : "taken");
    }
    return pages.Show(request, "signed_in");
}

JsonNode TokensOf(const Tokens& tokens) {
    JsonNode node;
    node.Add("access_token", tokens.Access);
    node.Add("refresh_token", tokens.Refresh);
    return node;
}

Reply Retrieve(Accounts& accounts, Logins& logins, const std::string& signInAs, const Request& request) {
    const std::string token = ReadText(ReadBody(request), "token");
    bool isOpen = false;
    // Retrieve also sets isOpen, which tells an expired login from one that is open but has no
    // tokens yet.
    const auto tokens = logins.Retrieve(token, isOpen);
    if (!isOpen) throw Refusal("This login has expired");
    // The tokens made here are not in this answer: `tokens` was read before, so the game sees
    // "pending" now and can fetch them with its next request.
    if (!tokens && !signInAs.empty()) logins.Complete(token, accounts.EnterUnasked(signInAs));
    JsonNode answer;
    JsonNode& data = answer.Add("data", JsonNode());
    data.Add("status", tokens ? "complete" : "pending");
    data.Add("ttl", Logins::LifeSeconds);
    if (tokens) data.Add("auth", TokensOf(*tokens));
    return JsonReply(answer);
}

Reply Renew(Accounts& accounts, const Request& request) {
    const JsonNode body = ReadBody(request);
    const auto tokens = accounts.Renew(ReadText(body, "access_token"), ReadText(body, "refresh_token"));
    if (!tokens) throw Refusal("Invalid token", 401);
    JsonNode answer;
    // Add returns the node that it added, so expires_in_seconds ends up inside "data", next to the
    // tokens.
    answer.Add("data", TokensOf(*tokens)).Add("expires_in_seconds", tokens->ExpiresInSeconds);
    return JsonReply(answer);
}

}  // namespace

std::vector<Route> LoginRoutes(Accounts& accounts, Logins& logins, const Pages& pages, std::string signInAs) {
    return {
        {"POST", "/auth/login/init",
         [&logins](const Request&) {
             JsonNode answer;
             answer.Add("message", logins.Begin());
             return JsonReply(answer);
         }},
        {"GET", "/login",
         [&accounts, &logins, &pages, signInAs](const Request& request) {
             const auto token = request.Query.find("session");
             // A missing session and one that is no longer open get the same page.
             if (token == request.Query.end() || !logins.IsOpen(token->second)) return ExpiredPage(pages, request);
             if (signInAs.empty()) return FormPage(pages, request, token->second);
             logins.Complete(token->second, accounts.EnterUnasked(signInAs));
             return pages.Show(request, "signed_in");
         }},
        {"POST", "/login", [&](const Request& request) { return SignIn(accounts, logins, pages, request); },
         [&accounts](Request& request) { ProvePassword(accounts, request); }},
        {"POST", "/auth/login/retrieve",
         [&accounts, &logins, signInAs](const Request& request) {
             return Retrieve(accounts, logins, signInAs, request);
         }},
        {"POST", "/auth/login/refresh-token", [&accounts](const Request& request) { return Renew(accounts, request); }},
    };
}

}  // namespace Ostrels::Online
