#pragma once
#include <string>
#include <vector>

#include "client/state/DataInitializer.h"
#include "client/state/user/UserConfig.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Knows from the player's account which tutorials are done, so that none comes again on another device.
class TutorialModule : public DataInitializer, public IModule {
public:
    Engine::Event<TutorialModule&> OnInitialized;

    bool IsTutorialCompleted(const std::string& tutorialName) const;
    /// Yields false, and nothing changes, when the backend did not take it.
    Engine::Task<bool> MarkTutorialCompleted(std::string tutorialName);

    void OnCreate() override { _isLoading = true; }
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }

private:
    Engine::Task<bool> Mark(std::string tutorialName);
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;

    bool _isLoading = false;
    UserConfig _userConfig;
    std::string _userId;  // whose it is
    Engine::Task<bool> _marking;
    Engine::Subscription _userListener;
};

}  // namespace Ostrels
