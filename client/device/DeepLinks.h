#pragma once
#include <map>
#include <string>

#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// An address in the game's own scheme, by which the system or a page hands something to the game.
struct DeepLink {
    explicit DeepLink(std::string url);

    std::string Url;
    std::string RawQuery;  // without the '?'
    std::map<std::string, std::string> Query;
};

/// Where links arrive.
class DeepLinkReceiver {
public:
    static Engine::Event<const DeepLink&>& OnLinkActivated();
    /// As if the system had opened it.
    static void Trigger(const std::string& url) { OnLinkActivated().Raise(DeepLink(url)); }
};

/// Tells the game of the links that reach it.
class DeeplinkModule : public IModule {
public:
    Engine::Event<const DeepLink&> OnLinkTriggered;

    DeeplinkModule();

    void OnCreate() override {}
    void Dispose() override;

private:
    Engine::Subscription _listener;
};

}  // namespace Ostrels
