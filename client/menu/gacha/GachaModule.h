#pragma once
#include <string>
#include <vector>

#include "client/api/services/GachaService.h"
#include "client/state/PlayerDataModule.h"
#include "client/state/RecordsById.h"
#include "engine/world/Event.h"

namespace Ostrels {

/// What the player can draw from. Draws and claims keep the counters of the milestones in step; whoever asks for one
/// applies the items of its answer.
class GachaModule : public PlayerDataModule {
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

private:
    Engine::Task<> LoadForPlayer(Engine::CancellationToken token) override;
    bool FollowsDeeds() const override { return true; }
    void OnMilestoneClaimed(GachaMilestone& milestone, int32_t lastClaimed);

    RecordsById<Gacha> _gachasById;
};

}  // namespace Ostrels
