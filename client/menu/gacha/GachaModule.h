#pragma once
#include <string>
#include <vector>

#include "client/api/services/GachaService.h"
#include "client/state/DataInitializer.h"
#include "client/state/RecordsById.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

class User;

/// What the player can draw from. Draws and claims keep the counters of the milestones in step; whoever asks for one
/// applies the items of its answer.
class GachaModule : public DataInitializer, public IModule {
public:
    /// After each successful load.
    Engine::Event<GachaModule&> OnInitialized;
    /// After a successful draw.
    Engine::Event<const GachaPtr&> OnGachaOpened;
    /// With the draws of the last step that was claimed.
    Engine::Event<GachaMilestone&, int32_t> OnGachaMilestoneStepClaimed;

    /// In the order of the backend, also those that are off.
    const std::vector<GachaPtr>& Gachas() const { return _gachasById.List(); }
    /// Null when all are off.
    GachaPtr GetFirstOpenGacha() const;
    /// Null for an unknown track. Good until the next load.
    GachaMilestone* FindMilestone(const std::string& id) const;

    RequestHandlePtr<OpenGachaResult> OpenGacha(const GachaPtr& gacha, int32_t times);
    /// The backend chooses the step: the next one that is reached.
    RequestHandlePtr<ClaimGachaStepResult> ClaimMilestone(const GachaMilestone& milestone);

    void OnCreate() override { _isLoading = true; }
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }

private:
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;
    void OnUserInitialized(const User& user);
    void OnMilestoneClaimed(GachaMilestone& milestone, int32_t lastClaimed);

    RecordsById<Gacha> _gachasById;
    std::string _playerId;  // whose gachas they are
    bool _isLoading = false;
    uint32_t _userListener = 0;
};

}  // namespace Ostrels
