// What a player sees when the battle is over.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "client/api/services/MatchServices.h"
#include "client/widgets/LoadingViewUI.h"
#include "client/widgets/MonsterModelUI.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

class SocketIOResponse;

/// The outcome for one side. A draw is neither: it shows both marks hidden.
enum class BattleOutcome : int32_t { Lost = 0, Won = 1, Draw = 2 };

/// One of the two pictures, or the third when nobody won.
class BattleEndPortraits : public MonoObject {
    ENGINE_CLASS(BattleEndPortraits, MonoObject) {
        FIELD(_winImage, Engine::Required);
        FIELD(_loseImage, Engine::Required);
        FIELD(_drawImage);
    }

public:
    void SetWinLose(BattleOutcome outcome);

private:
    Engine::Ref<Engine::SceneObject> _winImage, _loseImage, _drawImage;
};

/// A creature of the player on its stone.
class BattleEndPillar : public MonoObject {
    ENGINE_CLASS(BattleEndPillar, MonoObject) {
        FIELD(_previewContainer, Engine::Required);
        FIELD(pillarImage, Engine::Required);
        FIELD(_winPillarSprite);
        FIELD(_losePillarSprite);
        FIELD(_pillarLight, Engine::Required);
    }

public:
    /// Null: the stone alone.
    void SetPillar(bool winner, const BattleSetup::SimMonster* monster, const std::string& animation);

private:
    Engine::Ref<Engine::SceneObject> _previewContainer;
    Engine::Ref<Engine::Image> pillarImage;
    Engine::SpriteRef _winPillarSprite, _losePillarSprite;
    Engine::Ref<Engine::SceneObject> _pillarLight;
};

class BattleEndPostBattle : public BattleEndPortraits {
    ENGINE_CLASS(BattleEndPostBattle, BattleEndPortraits) {
        FIELD(_ratingSlider);
        FIELD(_ratingText);
        FIELD(_rankText);
        FIELD(_rank);
        FIELD(_rankFrame);
    }

public:
    /// How the player stands in the rankings now.
    void SetRating(const MatchService::MatchRewards& rewards);

private:
    void SetRankFrame(const std::string& newRank);

    Engine::Ref<Engine::Slider> _ratingSlider;
    Engine::Ref<Engine::Text> _ratingText, _rankText;
    Engine::Ref<Engine::SceneObject> _rank;
    Engine::Ref<Engine::Image> _rankFrame;
};

class BattleEndRewardItem : public MonoObject {
    ENGINE_CLASS(BattleEndRewardItem, MonoObject) {
        FIELD(_rewardNameText, Engine::Required);
        FIELD(_icon, Engine::Required);
    }

public:
    void InitializeReward(const std::string& rewardId, int32_t rewardQty);

private:
    Engine::Ref<Engine::Text> _rewardNameText;
    Engine::Ref<Engine::Image> _icon;
};

/// Plays once whenever its object becomes active.
class SoundOnEnable : public MonoObject {
    ENGINE_CLASS(SoundOnEnable, MonoObject) {
        FIELD(_sound);
        FIELD(_bus);
    }

public:
    void MonoOnEnable() override;

private:
    std::string _sound;
    std::string _bus = "bus:/Music";
};

/// First what happened, then, after a tap, what it gave.
class BattleEndUI : public UIContent {
public:
    /// The custom data of both end screens.
    struct EndData {
        int32_t WinnerTeam = 0;  // index of the team; means nothing after a draw
        bool Draw = false;
        std::shared_ptr<const BattleSetup> BattleData;
        float Duration = 0;  // seconds
    };
    /// "Battle time 03:20".
    static std::string DescribeDuration(float seconds);
    /// The same facts stand in several places. What a place lacks is left out.
    struct BattleInfoUI {
        ENGINE_RECORD(BattleInfoUI) {
            FIELD(Portrait);
            FIELD(PortraitPostBattle);
            FIELD(OpponentPortrait);
            FIELD(UserName);
            FIELD(UserNamePostBattle);
            FIELD(OpponentUserName);
            FIELD(Duration);
            FIELD(CurrentUserRankFrame);
            FIELD(CurrentUserRankFramePostBattle);
            FIELD(OpponentUserRankFrame);
        }
        Engine::Ref<Engine::Image> Portrait, PortraitPostBattle, OpponentPortrait;
        Engine::Ref<Engine::Text> UserName, UserNamePostBattle, OpponentUserName, Duration;
        Engine::Ref<Engine::Image> CurrentUserRankFrame, CurrentUserRankFramePostBattle, OpponentUserRankFrame;
    };

private:
    ENGINE_CLASS(BattleEndUI, UIContent) {
        FIELD(_battleInfoUis);
        FIELD(_loadingViewUI, Engine::Required);
        FIELD(_rewardsContainer, Engine::Required);
        FIELD(_rewardsTemplate);
        FIELD(_winMusic);
        FIELD(_loseMusic);
        FIELD(_localTeamPortraits);
        FIELD(_opponentTeamPortraits);
        FIELD(_localTeamPortraitsTemplate);
        FIELD(_opponentTeamPortraitsTemplate);
        FIELD(_summaryObject, Engine::Required);
        FIELD(_summaryCanvasGroup, Engine::Required);
        FIELD(_summaryContinueButton, Engine::Required);
        FIELD(_clickToContinueText);
        FIELD(_localMonsterPillars);
        FIELD(_pillarRoot);
        FIELD(_postBattleBackground);
        FIELD(_winBackgroundSprite);
        FIELD(_loseBackgroundSprite);
        FIELD(_postBattleWinnerLight);
        FIELD(_postBattle, Engine::Required);
        FIELD(_postBattleContinueButton, Engine::Required);
        FIELD(_battlePassExpName);
        FIELD(_pointsName);
        FIELD(_pillarAnimationDuration);
        FIELD(_pillarMoveDistance);
    }

public:
    void MonoAwake() override;
    void MonoDestroy() override;

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    using User = BattleSetup::SimUser;
    bool BringsRewards() const;
    void OnMatchRewardsReady(const SocketIOResponse& response);
    void ShowWaitingForRewards();
    void WaitForMatchRewards();
    void CreateRewardTemplates(const MatchService::MatchRewards& rewards);
    void AddReward(const std::string& id, int32_t quantity);
    void CreateScoreReward(const MatchService::MatchRewards& rewards);
    void SetupMonsterPortraits(const User* localUser, const User* opponentUser, BattleOutcome outcome);
    Enumerator SetUserProfilePortrait(std::string opponentAvatar);
    void SetUserProfilePortraitRankFrames(const std::string& localRank, const User* opponent);
    void FadeOutSummary();
    void AnimatePillarRise();

    using Part = Engine::Ref<Engine::SceneObject>;
    std::vector<BattleInfoUI> _battleInfoUis;
    Engine::Ref<LoadingViewUI> _loadingViewUI;
    Part _rewardsContainer;
    Engine::Prototype<BattleEndRewardItem> _rewardsTemplate;
    Part _winMusic, _loseMusic;  // play while active
    std::vector<Engine::Ref<Engine::Image>> _localTeamPortraits, _opponentTeamPortraits;
    Engine::Ref<BattleEndPortraits> _localTeamPortraitsTemplate, _opponentTeamPortraitsTemplate;
    Part _summaryObject;
    Engine::Ref<Engine::CanvasGroup> _summaryCanvasGroup;
    Engine::Ref<UIButton> _summaryContinueButton;
    Engine::Ref<Engine::Text> _clickToContinueText;
    std::vector<Engine::Ref<BattleEndPillar>> _localMonsterPillars;  // one for each of the player's portraits
    Part _pillarRoot;
    Engine::Ref<Engine::Image> _postBattleBackground;
    Engine::SpriteRef _winBackgroundSprite, _loseBackgroundSprite;
    Part _postBattleWinnerLight;
    Engine::Ref<BattleEndPostBattle> _postBattle;
    Engine::Ref<UIButton> _postBattleContinueButton;
    std::string _battlePassExpName = "battlepass_exp", _pointsName = "points";
    float _pillarAnimationDuration = 1;  // seconds
    float _pillarMoveDistance = 200;

    EndData _endData;
    Engine::TweenRef _summaryFadeTweener, _clickTween, _pillarTween;
    bool _summaryFadedOut = false;
    Engine::Subscription _rewardsListener;
    bool _hasRewards = false;
};

}  // namespace Ostrels
