#include "services/routes/Tables.h"
#include "services/web/Input.h"
#include "services/web/Refusal.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

constexpr size_t LongestName = 16, ShortestPassword = 6, LongestPassword = 128;
constexpr char Proof[] = "proof";

bool IsPossiblePassword(const std::string& password) {
    return password.size() >= ShortestPassword && password.size() <= LongestPassword;
}

constexpr std::string_view PageTop = R"(<!doctype html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="referrer" content="no-referrer"><title>Ostrels</title><style>
body{margin:0;min-height:100vh;display:grid;place-items:center;font:17px system-ui,sans-serif;color:#f4efe6;
background:radial-gradient(circle at 50% 20%,#3b3f7a,#171a33)}
main{width:min(21em,86vw);padding:2em;border-radius:1.2em;background:#ffffff12;text-align:center}
h1{margin:0 0 .6em;font-size:1.5em}p{line-height:1.5;opacity:.85}.problem{color:#ffb3a1;opacity:1}
label{display:block;margin:1em 0 .3em;text-align:left}
input,button{box-sizing:border-box;width:100%;padding:.8em;border:0;border-radius:.7em;font:inherit}
button{margin-top:1.6em;background:#ffb84d;color:#231a08;font-weight:700;cursor:pointer}
</style></head><body><main>)";
constexpr std::string_view PageEnd = "</main></body></html>\n";

Reply Page(std::string_view content, int status = 200) {
    return {status, std::string(PageTop) + std::string(content) + std::string(PageEnd), "text/html; charset=utf-8"};
}

Reply DonePage() {
    return Page("<h1>YOU'RE LOGGED IN!</h1><p>Go back to the game. You can close this page.</p>");
}

// `token` consists of digits and letters: only tokens that are open get here.
Reply FormPage(const std::string& token, std::string_view problem = {}) {
    std::string form =
        "<h1>Sign in</h1><p>A new name makes a new account. Go on only if you came here from your own game.</p>";
    if (!problem.empty()) form += "<p class=\"problem\">" + std::string(problem) + "</p>";
    form +=
        "<form method=\"post\" action=\"/login\"><input type=\"hidden\" name=\"session\" value=\"" + token +
        "\"><label for=\"name\">Name</label><input id=\"name\" name=\"name\" maxlength=\"16\" required autofocus "
        "autocomplete=\"username\"><label for=\"password\">Password</label><input id=\"password\" name=\"password\" "
        "type=\"password\" minlength=\"6\" maxlength=\"128\" required autocomplete=\"current-password\">"
        "<button>Play</button></form>";
    return Page(form);
}

Reply ExpiredPage() {
    return Page("<h1>This page is too old</h1><p>Start signing in from the game once more.</p>", 400);
}

// Stretching a password takes long, so that guessing does, too.
void ProvePassword(Accounts& accounts, Request& request) {
    auto fields = DecodeQuery(request.Body);
    std::string& proof = request.Parts[Proof];
    if (IsPlainName(fields["name"], LongestName) && IsPossiblePassword(fields["password"]))
        proof = accounts.Prove(fields["name"], fields["password"]);
}

Reply SignIn(Accounts& accounts, Logins& logins, const Request& request) {
    auto fields = DecodeQuery(request.Body);
    const std::string& token = fields["session"];
    const std::string& name = fields["name"];
    if (!logins.IsOpen(token)) return ExpiredPage();
    if (!IsPlainName(name, LongestName)) return FormPage(token, "A name has 1 to 16 characters.");
    if (!IsPossiblePassword(fields["password"])) {
        return FormPage(token, "A password has 6 to 128 characters.");
    }
    try {
        logins.Complete(token, accounts.Enter(name, request.Parts.at(Proof)));
    } catch (const Refusal&) {
        if (accounts.MustWait(name)) return FormPage(token, "Too many tries with this name. Wait a minute.");
        return FormPage(token, "This name exists already, and the password is another one.");
    }
    return DonePage();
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
    const auto tokens = logins.Retrieve(token, isOpen);
    if (!isOpen) throw Refusal("This login has expired");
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
    answer.Add("data", TokensOf(*tokens)).Add("expires_in_seconds", tokens->ExpiresInSeconds);
    return JsonReply(answer);
}

}  // namespace

std::vector<Route> LoginRoutes(Accounts& accounts, Logins& logins, std::string signInAs) {
    return {
        {"POST", "/auth/login/init",
         [&logins](const Request&) {
             JsonNode answer;
             answer.Add("message", logins.Begin());
             return JsonReply(answer);
         }},
        {"GET", "/login",
         [&accounts, &logins, signInAs](const Request& request) {
             const auto token = request.Query.find("session");
             if (token == request.Query.end() || !logins.IsOpen(token->second)) return ExpiredPage();
             if (signInAs.empty()) return FormPage(token->second);
             logins.Complete(token->second, accounts.EnterUnasked(signInAs));
             return DonePage();
         }},
        {"GET", "/marketplace",
         [&accounts](const Request& request) {
             const auto token = request.Query.find("token");
             const bool isPlayer = token != request.Query.end() && !accounts.FindUser(token->second).empty();
             return Page(isPlayer
                             ? "<h1>Marketplace</h1><p>You are signed in. Nobody offers anything at the moment.</p>"
                             : "<h1>Marketplace</h1><p>Come in through the game, so that we know you.</p>");
         }},
        {"POST", "/login", [&](const Request& request) { return SignIn(accounts, logins, request); },
         [&accounts](Request& request) { ProvePassword(accounts, request); }},
        {"POST", "/auth/login/retrieve",
         [&accounts, &logins, signInAs](const Request& request) {
             return Retrieve(accounts, logins, signInAs, request);
         }},
        {"POST", "/auth/login/refresh-token", [&accounts](const Request& request) { return Renew(accounts, request); }},
    };
}

}  // namespace Ostrels::Online
