/*
 * Shows web pages in one of three ways: a system browser over the game, a web view inside it, or
 * the system's own browser as the last resort. OnCreate() hooks OpenURL() into LinkHelper, and the
 * remote configuration decides what is enabled. In the web view, the page's addresses come back as
 * messages; those that carry a game link go to DeepLinkReceiver, after which the view hides. The
 * system browser is dismissed when a link arrives or the user is initialized.
 */
#include "client/device/WebViewModule.h"

#include <algorithm>
#include <cctype>

#include "client/GameCore.h"
#include "client/Links.h"
#include "client/state/user/User.h"
#include "engine/world/World.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {

namespace {

constexpr std::string_view GameScheme = "kelmar://";

/// Whether the address is a protected page of the service where players sign in.
bool IsOfLogin(const std::string& url) {
    const auto* const settings = Core::RemoteConfig()->Value()->Data.Find("DrovakAuth");
    const std::string loginUrl = settings ? settings->GetText("LoginUrl") : "";
    WebAddress page, login;
    // Both addresses must be readable and the page must use https. Hosts are compared whole and
    // without regard to case; path and query don't count.
    return WebAddress::TryRead(url, page) && WebAddress::TryRead(loginUrl, login) && page.Scheme == "https" &&
           std::ranges::equal(page.Host, login.Host,
                              [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); });
}

// Works on a copy in capitals, so the page may write the phrase in any case.
bool TellsOfLogin(std::string html) {
    std::ranges::transform(html, html.begin(), [](unsigned char letter) { return std::toupper(letter); });
    return html.find("YOU'RE LOGGED IN!") != std::string::npos;
}

}  // namespace

// Both are empty until something assigns them, and OpenURL() tests for that before it calls them.
std::function<std::unique_ptr<IWebView>()> WebViewPlatform::MakeWebView;
std::function<std::unique_ptr<ISafeBrowsing>(const std::string& url)> WebViewPlatform::MakeSafeBrowsing;

void WebViewModule::OnCreate() {
    LinkHelper::OpenInWebView = [this](const std::string& url) { return OpenURL(url); };
}

void WebViewModule::Dispose() {
    // The hook captures this module, so it must not outlive it.
    LinkHelper::OpenInWebView = nullptr;
    StopSafeBrowsing();
    _webView.reset();
}

std::vector<ModuleType> WebViewModule::GetDependencies() {
    return {typeid(RemoteConfig)};
}

void WebViewModule::OnDependenciesReady() {
    const auto* const settings = Core::RemoteConfig()->Value()->Data.Find("Webview");
    // Without the section both flags stay false, and links open in the system's browser.
    if (!settings) return;
    _enabled = settings->GetBool("Enabled");
    _useSafeBrowsing = settings->GetBool("SafeBrowsing");
}

bool WebViewModule::OpenURL(const std::string& url) {
    // If safe browsing is wanted but the device has none, the web view gets its turn before the
    // system's browser does.
    if (_enabled && _useSafeBrowsing && WebViewPlatform::MakeSafeBrowsing) {
        UseSafeBrowsing(url);
    } else if (_enabled && WebViewPlatform::MakeWebView) {
        UseWebView(url);
    } else {
        return Core::World()->Application.OpenUrl(url);
    }
    return true;
}

// --- The system's browser over the game

void WebViewModule::UseSafeBrowsing(const std::string& url) {
    // Ends an earlier browser and its listeners, so that the subscriptions below belong to the new
    // one.
    StopSafeBrowsing();
    _safeBrowsing = WebViewPlatform::MakeSafeBrowsing(url);
    // The handler just stops listening; it doesn't destroy the browser whose event is still
    // running.
    _safeBrowsing->OnFinished.Add([this] { StopListening(); });
    // A link that reaches the game, and a player who has signed in, end it.
    if (auto* const links = GameCore::Deeplink())
        _linkListener = links->OnLinkTriggered.Subscribe([this](const DeepLink&) { StopSafeBrowsing(); });
    if (User* const user = GameCore::User())
        _userListener = user->OnInitialized.Subscribe([this](User&) { StopSafeBrowsing(); });
    _safeBrowsing->Show();
}

void WebViewModule::StopListening() {
    _linkListener.Disconnect();
    _userListener.Disconnect();
}

void WebViewModule::StopSafeBrowsing() {
    if (!_safeBrowsing) return;
    StopListening();
    // Moved aside instead of destroyed, because Dismiss() may still raise events on the object.
    // _safeBrowsing is null by then, so a nested call returns at once.
    _endedBrowsing = std::move(_safeBrowsing);
    _endedBrowsing->Dismiss();
}

// --- A page in the game

void WebViewModule::UseWebView(const std::string& url) {
    // The view is made once and reused, so its handlers are added here and not on each opening.
    if (!_webView) {
        _webView = WebViewPlatform::MakeWebView();
        _webView->OnPageFinished.Add([this](const std::string& page) { OnPageFinished(page); });
        _webView->OnMessageReceived.Add([this](const std::string& message) { OnMessage(message); });
        for (const char* const scheme : {"kelmar", "ostrels"}) _webView->AddUrlScheme(scheme);
    }
    const glm::ivec2 size = Core::World()->Screen.Size;
    // Set on every opening, as the screen's size may have changed since the last one.
    _webView->SetFrame(0, 0, size.x, size.y);
    _webView->Show();
    _webView->Load(url);
}

void WebViewModule::OnPageFinished(const std::string& url) {
    if (!IsOfLogin(url)) return;
    _webView->GetHtmlContent([this](const std::string& html) {
        // The text may arrive after Dispose() has reset the view.
        if (!_webView || !TellsOfLogin(html)) return;
        // Once signed in, ordinary web addresses become messages too, so OnMessage() can find a
        // game link inside them.
        for (const char* const scheme : {"http", "https"}) _webView->AddUrlScheme(scheme);
        // New windows of the page become messages as well.
        _webView->RunScript("window.open = (url) => { location.href = url };");
    });
}

void WebViewModule::OnMessage(const std::string& message) {
    const bool isLink = message.starts_with(GameScheme);
    // Accepts an address that starts with the game's scheme, or a login page's address that
    // contains it, say in its query. Anything else is dropped and the view stays open.
    if (!isLink && !(message.find(GameScheme) != std::string::npos && IsOfLogin(message))) return;
    // What follows may hold a token.
    Logger::Log("A page hands over " + message.substr(0, message.find_first_of("?#")));
    DeepLinkReceiver::Trigger(message);
    _webView->Hide();
}

}  // namespace Ostrels
