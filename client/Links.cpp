/*
 * Turns link ids and raw addresses into opened pages, once each has passed as an absolute http or
 * https address. A click on a LinkButton asks the virtual GetURL for the address and hands it to
 * LinkHelper::OpenLink. Links of texts reach the same OpenLink through a routine that first waits
 * for the game data. An address of the backend can get the player's token at its end before it is
 * opened.
 */
#include "client/Links.h"

#include <algorithm>
#include <cctype>

#include "client/api/BackendService.h"
#include "client/state/gamedata/GameDataModule.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/Logger.h"
#include "framework/services/backend/TessikModule.h"

namespace Ostrels {
namespace {

const LinkData* FindLink(const std::string& id) {
    const LinkData* const link = GameDataModule::FindItem<LinksData>(id);
    if (!link) Logger::LogError("Link with ID " + id + " not found.");
    return link;
}

}  // namespace

bool WebAddress::TryRead(std::string_view url, WebAddress& address) {
    const size_t end = url.find("://");
    if (end == std::string_view::npos) return false;
    address.Scheme.clear();
    for (const char letter : url.substr(0, end)) {
        address.Scheme += static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    }
    address.Rest = url.substr(end + 3);
    std::string_view authority = address.Authority();
    // What stands before an @ is a user and no host.
    authority = authority.substr(authority.rfind('@') + 1);
    // A bracketed IPv6 host keeps its brackets, since its own colons would otherwise pass for the
    // one before the port. Without a closing bracket, npos + 1 wraps to 0, and the empty host is
    // refused below.
    address.Host = authority.starts_with('[') ? authority.substr(0, authority.find(']') + 1)
                                              : authority.substr(0, authority.find(':'));
    const auto isPrinted = [](char letter) { return static_cast<unsigned char>(letter) > ' ' && letter != 127; };
    return (address.Scheme == "http" || address.Scheme == "https") && !address.Host.empty() &&
           std::all_of(url.begin(), url.end(), isPrinted);
}

std::function<bool(const std::string& url)> LinkHelper::OpenInWebView;

bool LinkHelper::IsLinkValid(std::string_view url) {
    WebAddress address;
    return WebAddress::TryRead(url, address);
}

bool LinkHelper::OpenLink(const std::string& url, LinkBehavior behavior) {
    WebAddress address;
    if (!WebAddress::TryRead(url, address)) {
        Logger::LogError("LinkButton: Invalid URL");
        return false;
    }
    // Both cases count as valid, so they return true though no page opens. None is tested first
    // and so never reaches TryLeadOut.
    if (behavior == LinkBehavior::None || !Core::World()->Ui->Events.TryLeadOut()) return true;
    const std::string opened = address.Scheme + "://" + std::string(address.Rest);
    if (behavior == LinkBehavior::OpenOnWebview && OpenInWebView) {
        OpenInWebView(opened);
    } else {
        Core::World()->Application.OpenUrl(opened);
    }
    return true;
}

bool LinkHelper::IsOfBackend(const std::string& url) {
    const auto* const backend = TessikModule::Instance();
    WebAddress page, home;
    return backend && WebAddress::TryRead(url, page) && WebAddress::TryRead(backend->ApiEndpoint(), home) &&
           page.Scheme == home.Scheme && page.Authority() == home.Authority();
}

std::string LinkHelper::WithAccessToken(const std::string& url) {
    // IsOfBackend has already found the module, so Instance() needs no null test here.
    return IsOfBackend(url) ? url + BackendService::Escape(TessikModule::Instance()->AccessToken()) : url;
}

void LinkButton::MonoAwake() {
    if (!_button) _button = Get<Engine::Button>();
    if (!_button) return;
    // The address is asked for at the click, not here, so DeleteAccountButton appends the token of
    // that moment.
    _button->OnClick().Add([self = Engine::Ref<LinkButton>(this)] {
        if (self) LinkHelper::OpenLink(self->GetURL(), self->_linkBehavior);
    });
}

std::string LinkButton::GetURL() const {
    if (_linkId.empty()) {
        Logger::LogError("link id is empty", this);
        return {};
    }
    const LinkData* const link = FindLink(_linkId);
    return link ? link->Url : std::string();
}

std::string DeleteAccountButton::GetURL() const {
    return LinkHelper::WithAccessToken(LinkButton::GetURL());
}

void GameTextLinkHandler::OpenLink(const std::string& linkId) {
    _opening.Kill();  // taps while the data are on their way open one page
    _opening = ContextObjectUtils::AddRoutine(this, 0, OpenWhenKnown(linkId), UpdateMode::Any);
}

// Takes the id by value, because the routine goes on after the caller's string may be gone.
Enumerator GameTextLinkHandler::OpenWhenKnown(std::string linkId) {
    const auto isLoading = [] {
        const auto* const data = Core::GetModule<GameDataModule>();
        return data && !data->IsLoaded();
    };
    while (isLoading()) co_yield NextStep;
    if (const LinkData* const link = FindLink(linkId)) LinkHelper::OpenLink(link->Url, _linkBehavior);
}

}  // namespace Ostrels
