#pragma once
#include <functional>
#include <memory>
#include <string>

#include "client/device/DeepLinks.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

class User;

/// A page inside the game, over everything else.
class IWebView {
public:
    virtual ~IWebView() = default;

    /// The address of the page, once it has loaded.
    Engine::Event<const std::string&> OnPageFinished;
    /// An address of one of the added schemes, which the page wanted to open.
    Engine::Event<const std::string&> OnMessageReceived;

    /// From then on such addresses are messages.
    virtual void AddUrlScheme(const std::string& scheme) = 0;
    /// In pixels from the upper left corner.
    virtual void SetFrame(int x, int y, int width, int height) = 0;
    virtual void Load(const std::string& url) = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual void GetHtmlContent(std::function<void(const std::string& html)> callback) = 0;
    virtual void RunScript(const std::string& script) = 0;
};

/// A browser of the system that opens over the game; it goes with this object.
class ISafeBrowsing {
public:
    virtual ~ISafeBrowsing() = default;
    /// The player has closed it.
    Engine::Event<> OnFinished;
    virtual void Show() = 0;
    virtual void Dismiss() = 0;
};

/// What the system has of both; a desktop has neither.
struct WebViewPlatform {
    static std::function<std::unique_ptr<IWebView>()> MakeWebView;
    static std::function<std::unique_ptr<ISafeBrowsing>(const std::string& url)> MakeSafeBrowsing;
};

/// Opens web pages in the way that the remote configuration wants and the device can; else in the system's browser.
class WebViewModule : public IModule {
public:
    /// False when nothing could show it.
    bool OpenURL(const std::string& url);
    void StopSafeBrowsing();

    void OnCreate() override;
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    void UseSafeBrowsing(const std::string& url);
    void UseWebView(const std::string& url);
    void OnPageFinished(const std::string& url);
    void OnMessage(const std::string& message);
    void StopListening();

    std::unique_ptr<IWebView> _webView;
    std::unique_ptr<ISafeBrowsing> _safeBrowsing;
    std::unique_ptr<ISafeBrowsing> _endedBrowsing;  // may still be telling of its end
    bool _useSafeBrowsing = false;
    bool _enabled = false;
    Engine::Subscription _linkListener;
    Engine::Subscription _userListener;
};

}  // namespace Ostrels
