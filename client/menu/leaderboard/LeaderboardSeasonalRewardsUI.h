// What each rank earns at the end of the season.
#pragma once
#include <string>
#include <vector>

#include "client/api/services/LeaderboardService.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// One package: its icon, and how much of a currency it holds.
class SeasonRewardUI : public Engine::Component {
    ENGINE_CLASS(SeasonRewardUI, Component) {
        FIELD(_content, Engine::Required);
        // Optional, unlike the content: a package can be shown as an icon alone.
        FIELD(_qty);
    }

public:
    void SetPackage(const ItemPackageData& package);

private:
    Engine::Ref<Engine::SceneObject> _content;
    Engine::Ref<Engine::Text> _qty;
};

/// One rank.
class SeasonRewardsUI : public Engine::Component {
    ENGINE_CLASS(SeasonRewardsUI, Component) {
        // None of these parts is required. A missing label or frame is passed over, while the
        // container and the reward template are needed together.
        FIELD(_rankLabel);
        FIELD(_nameLabel);
        FIELD(_packagesContainer);
        FIELD(_rewardTemplate);
        FIELD(_rankFrame);
        FIELD(_rewardsGrid);
    }

public:
    // Call it once for each new instance, since the packages are added to those already shown.
    void SetReward(const LeaderboardSeasonalReward& reward);

private:
    void SetRank(const std::string& rankId);
    // The pointers are read during the call and not kept; none may be null, because each one is
    // dereferenced.
    void SetPackages(const std::vector<const ItemPackageData*>& packages);
    void SetName(const std::string& text);

    Engine::Ref<Engine::Text> _rankLabel;
    // A template and not a label in the scene: each line is a fresh copy of it placed under
    // _rewardsGrid.
    Engine::Prototype<Engine::Text> _nameLabel;  // one line for each package
    Engine::Ref<Engine::SceneObject> _packagesContainer;
    Engine::Prototype<SeasonRewardUI> _rewardTemplate;
    Engine::Ref<Engine::Image> _rankFrame;
    Engine::Ref<Engine::SceneObject> _rewardsGrid;  // where the lines go
};

// The page that lists the rewards of all ranks, one SeasonRewardsUI for each. It fills itself at
// the start if the ladder is already there.
class LeaderboardSeasonalRewardsUI : public UIContent {
    ENGINE_CLASS(LeaderboardSeasonalRewardsUI, UIContent) {
        FIELD(_content);
        FIELD(_seasonRewardTemplate);
    }

public:
    // Does nothing when the content or the template is missing.
    void Populate(const std::vector<LeaderboardSeasonalReward>& rewards);
    void MonoStart() override;

private:
    Engine::Ref<Engine::SceneObject> _content;
    Engine::Prototype<SeasonRewardsUI> _seasonRewardTemplate;
};

}  // namespace Ostrels
