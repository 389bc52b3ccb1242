#pragma once
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

class SocketIOResponse;

/// Takes in what the backend gives while the player is in the menu, and shows it where the graph has a screen for it.
class HubRewards : public MonoObject {
    ENGINE_CLASS(HubRewards, MonoObject) { FIELD(_rewardsScreenTag); }

public:
    void MonoAwake() override;
    void MonoDestroy() override;

private:
    void OnAddRewards(const SocketIOResponse& response) const;

    int32_t _rewardsScreenTag = 0;
};

}  // namespace Ostrels
