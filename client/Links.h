// Addresses of the web that the game opens: behind buttons and behind the links of texts. The game data names them.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "engine/ui/Button.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/core/objects/TextLinkHandler.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

enum class LinkBehavior : int32_t { None = 0, OpenOnBrowser = 1, OpenOnWebview = 2 };
constexpr std::pair<const char*, LinkBehavior> LinkBehaviorNames[] = {{"None", LinkBehavior::None},
                                                                      {"OpenOnBrowser", LinkBehavior::OpenOnBrowser},
                                                                      {"OpenOnWebview", LinkBehavior::OpenOnWebview}};
constexpr auto& NamesOf(LinkBehavior) {
    return LinkBehaviorNames;
}

/// Views into the text that was read.
struct WebAddress {
    std::string Scheme;  // in small letters
    std::string_view Host;
    std::string_view Rest;  // from the host on

    /// The host with all that belongs to it, such as the port.
    std::string_view Authority() const { return Rest.substr(0, Rest.find_first_of("/?#\\")); }

    /// False for what is no absolute http or https address.
    static bool TryRead(std::string_view url, WebAddress& address);
    /// Whether secrets may travel there: over a protected connection, or not off this machine.
    bool IsSafeForSecrets() const {
        return Scheme == "https" || Host == "localhost" || Host == "127.0.0.1" || Host == "[::1]";
    }
};

class LinkHelper {
public:
    /// An absolute web address.
    static bool IsLinkValid(std::string_view url);
    /// Returns whether the address was valid. It is never logged, since it may hold a token. Quick taps open one page.
    static bool OpenLink(const std::string& url, LinkBehavior behavior);

    /// Whether a page comes from where the game's backend is. No other may get the player's tokens.
    static bool IsOfBackend(const std::string& url);
    /// For pages that know the player by the token at the end of their address. The address of anybody else stays as it
    /// is.
    static std::string WithAccessToken(const std::string& url);

    /// Shows a page inside the game. Set by whoever can; until then the system's browser opens it.
    static std::function<bool(const std::string& url)> OpenInWebView;
};

/// Opens a link of the game data.
class LinkButton : public MonoObject {
    ENGINE_CLASS(LinkButton, MonoObject) {
        FIELD(_button);
        FIELD(_linkId);
        FIELD(_linkBehavior);
    }

public:
    void MonoAwake() override;
    /// Empty, and an error in the log, when there is no such link.
    virtual std::string GetURL() const;

private:
    Engine::Ref<Engine::Button> _button;  // by default the one on the same object
    std::string _linkId;
    LinkBehavior _linkBehavior = LinkBehavior::OpenOnWebview;
};

/// Opens the page on which players delete their account. The page knows them by their access token at the end of the
/// address.
class DeleteAccountButton : public LinkButton {
    ENGINE_CLASS(DeleteAccountButton, LinkButton) {}

public:
    std::string GetURL() const override;
};

/// Opens the links of a text, whose ids are those of the game data. The terms are asked for before it has come.
class GameTextLinkHandler : public TextLinkHandler {
    ENGINE_CLASS(GameTextLinkHandler, TextLinkHandler) { FIELD(_linkBehavior); }

public:
    void OpenLink(const std::string& linkId) override;

private:
    Enumerator OpenWhenKnown(std::string linkId);

    LinkBehavior _linkBehavior = LinkBehavior::OpenOnWebview;
    RoutineRef _opening;
};

}  // namespace Ostrels
