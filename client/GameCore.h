#pragma once
#include <memory>

#include "framework/core/modules/Core.h"

namespace Ostrels {

class APILogger;
class APIRequests;
class AnalyticsServicesController;
class BattleRoom;
class BattleSimulation;
class BattleViewController;
class DeeplinkModule;
class DiscordModule;
class GachaModule;
class GameDataModule;
class GlobalAssetLoader;
class InitialState;
class MatchmakingUIListener;
class OnlineSession;
class RealtimeModule;
class ShopModule;
class SimulationModule;
class SocketModule;
class TutorialModule;
class User;
class VisualAssetsLoader;
class WebViewModule;

/// Finds the game's own modules, as Core does the framework's: null while there is no such module. Include the module's
/// header where you call one; leave the template argument out.
class GameCore : public Core {
public:
    GameCore() = delete;

    /// Loads the game-data document.
    template <class T = GameDataModule>
    static T* GameData() {
        return GetModule<T>();
    }
    /// The services of the game's backend.
    template <class T = APIRequests>
    static T* API() {
        return GetModule<T>();
    }
    /// What the player owns and is.
    template <class T = Ostrels::User>
    static T* User() {
        return GetModule<T>();
    }
    template <class T = Ostrels::OnlineSession>
    static T* OnlineSession() {
        return GetModule<T>();
    }
    /// The first screen after the start.
    template <class T = Ostrels::InitialState>
    static T* InitialState() {
        return GetModule<T>();
    }
    template <class T = ShopModule>
    static T* Shops() {
        return GetModule<T>();
    }
    template <class T = GachaModule>
    static T* Gachas() {
        return GetModule<T>();
    }
    template <class T = TutorialModule>
    static T* Tutorial() {
        return GetModule<T>();
    }
    template <class T = SocketModule>
    static T* Socket() {
        return GetModule<T>();
    }
    /// Turns changes of the match room into navigation.
    template <class T = MatchmakingUIListener>
    static T* MatchmakingListener() {
        return GetModule<T>();
    }
    template <class T = Ostrels::BattleRoom>
    static T* BattleRoom() {
        return GetModule<T>();
    }
    /// Starts and ends battle sessions.
    template <class T = Ostrels::BattleSimulation>
    static T* BattleSimulation() {
        return GetModule<T>();
    }
    /// Runs the session and its view updates.
    template <class T = SimulationModule>
    static T* Simulation() {
        return GetModule<T>();
    }
    template <class T = RealtimeModule>
    static T* Realtime() {
        return GetModule<T>();
    }
    /// Lives in the battle scene.
    template <class T = Ostrels::BattleViewController>
    static T* BattleViewController() {
        return GetModule<T>();
    }
    template <class T = GlobalAssetLoader>
    static T* GlobalAssetsLoader() {
        return GetModule<T>();
    }
    template <class T = Ostrels::VisualAssetsLoader>
    static T* VisualAssetsLoader() {
        return GetModule<T>();
    }
    template <class T = DeeplinkModule>
    static T* Deeplink() {
        return GetModule<T>();
    }
    template <class T = WebViewModule>
    static T* Webview() {
        return GetModule<T>();
    }
    template <class T = DiscordModule>
    static T* Discord() {
        return GetModule<T>();
    }

    /// Belongs to the player's state; null without it.
    template <class T = Ostrels::User>
    static auto TrainingCenter() {
        T* const user = GetModule<T>();
        return user ? std::to_address(user->_trainingCenter) : nullptr;
    }
};

/// The controllers of the framework's outgoing services.
class Services {
public:
    template <class T = AnalyticsServicesController>
    static T* AnalyticsController() {
        return Core::GetModule<T>();
    }
    template <class T = APILogger>
    static T* LoggersController() {
        return Core::GetModule<T>();
    }
};

}  // namespace Ostrels
