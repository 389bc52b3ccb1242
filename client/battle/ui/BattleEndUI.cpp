#include "client/battle/ui/BattleEndUI.h"

#include <algorithm>
#include <cmath>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/api/helpers/RankHelper.h"
#include "client/api/sources/SocketModule.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/ui/BattleViewObject.h"
#include "client/match/session/BattleSimulation.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "client/state/user/UserItems.h"
#include "client/widgets/ClockText.h"
#include "client/widgets/Fades.h"
#include "engine/audio/AudioMixer.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/Logger.h"
#include "framework/ui/TextTranslation.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {
namespace {

constexpr float SummaryFadeDuration = 0.5f, BlinkDuration = 1;
constexpr float RewardsPause = 3;  // seconds until they are asked for again
constexpr float WinnerAlpha = 1, LoserAlpha = 0.3f;
constexpr int32_t ManyPoints = 16, PlacementMatches = 5;

void SetText(const Engine::Ref<Engine::Text>& label, const std::string& text) {
    if (label) label->SetText(text);
}
void SetSprite(const Engine::Ref<Engine::Image>& image, const Engine::SpriteRef& sprite) {
    if (!image) return;
    image->SetSprite(sprite);
    image->SetEnabled(sprite != nullptr);
}
void SetActive(const Engine::Ref<Engine::SceneObject>& part, bool active) {
    if (part) part->SetActive(active);
}

std::string NameOf(const BattleSetup::SimUser* user) {
    return user && !user->Nickname.empty() ? user->Nickname : LocalizationKeys::GetTextTranslation("Unknown");
}

std::string ProfileRank() {
    const User* user = GameCore::User();
    return user ? user->Info().Rank() : "";
}

bool TryFindSprite(const std::string& address, Engine::SpriteRef& sprite) {
    sprite = Core::World()->Assets().Find<Engine::Sprite>(address);
    return sprite != nullptr;
}

}  // namespace

void BattleEndPortraits::SetWinLose(BattleOutcome outcome) {
    _winImage->SetActive(outcome == BattleOutcome::Won);
    _loseImage->SetActive(outcome == BattleOutcome::Lost);
    SetActive(_drawImage, outcome == BattleOutcome::Draw);
}

void BattleEndPillar::SetPillar(bool winner, const BattleSetup::SimMonster* monster, const std::string& animation) {
    _pillarLight->SetActive(winner);
    pillarImage->SetSprite(winner ? _winPillarSprite : _losePillarSprite);
    ObjectsUtils::DestroyAllChildrenImmediate(*_previewContainer);
    const std::string id = monster ? MonsterExt::GetModelId(*monster) : "";
    if (id.empty()) return;
    const Engine::SceneObject* model = ObjectsUtils::AddStretched(
        GetWorld().Assets().Find<Engine::Template>("Monsters/Menu/Models/" + id + ".prefab"), *_previewContainer);
    auto* shown = model ? model->Get<MonsterModelUI>() : nullptr;
    if (shown && !animation.empty()) shown->PlayAnimation(animation, true);
}

void BattleEndPostBattle::SetRating(const MatchService::MatchRewards& rewards) {
    SetActive(_rank, true);
    const std::string rankKey = RankHelper::GetRankFrameKey(rewards.Rank.New);
    const int32_t points = rewards.Division.NewDivisionPoints;
    const int32_t cap = std::max(static_cast<int32_t>(RankHelper::GetDivisionMilestones(rankKey).Max), 1);
    if (_ratingSlider) {
        _ratingSlider->Owner().SetActive(true);
        _ratingSlider->SetRange(0, static_cast<float>(cap));
        _ratingSlider->SetValue(static_cast<float>(std::clamp(points, 0, cap)));
    }
    std::string rating = std::to_string(points) + " / " + std::to_string(cap);
    if (rewards.Promoted || rewards.Demoted) {
        rating = LocalizationKeys::GetGeneralTranslation(rewards.Promoted ? "promoted" : "demoted");
    } else if (rewards.PlacementsPlayed <= PlacementMatches) {
        rating = LocalizationKeys::GetLeaderboardTranslation("in_placements") + " (" +
                 std::to_string(rewards.PlacementsPlayed) + "/" + std::to_string(PlacementMatches) + ")";
    }
    SetText(_ratingText, rating);
    SetText(_rankText, RankHelper::GetLocalizedRankName(rewards.Rank.New) + " " +
                           RankHelper::GetDivisionRoman(rewards.Division.NewDivision));
    if (_rankFrame) SetRankFrame(rankKey);
}

void BattleEndPostBattle::SetRankFrame(const std::string& newRank) {
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    Engine::SpriteRef frame;
    if (assets && assets->TryGetRankFrame(newRank, frame)) SetSprite(_rankFrame, frame);
}

void BattleEndRewardItem::InitializeReward(const std::string& rewardId, int32_t rewardQty) {
    _rewardNameText->SetText(
        LocalizationKeys::GetAmountOf(LocalizationKeys::GetBattleRewardTranslation, rewardId, rewardQty));
    Engine::SpriteRef icon;
    if (TryFindSprite("ItemRewards/ItemReward_" + rewardId + "_icon.png", icon)) _icon->SetSprite(icon);
}

void SoundOnEnable::MonoOnEnable() {
    if (GetWorld().Audio) GetWorld().Audio->PlayOneShot(_sound, _bus);
}

// --- The screen ---

std::string BattleEndUI::DescribeDuration(float seconds) {
    const std::string duration = ClockText(std::chrono::seconds(static_cast<int64_t>(seconds)));
    return LocalizationKeys::GetBattleMessageTranslation("battle_end_duration",
                                                         LocalizationKeys::LocKeyValue{"DURATION", duration});
}

void BattleEndUI::MonoAwake() {
    if (SocketModule* socket = GameCore::Socket())
        _rewardsListener = socket->Events().OnMatchRewardsReady.Subscribe(
            [this](const SocketIOResponse& response) { OnMatchRewardsReady(response); });
}

void BattleEndUI::MonoDestroy() {
    for (const auto& button : {_summaryContinueButton, _postBattleContinueButton})
        if (button) button->Engine::Button::OnClick().RemoveAll();
    for (const auto& tween : {_summaryFadeTweener, _clickTween, _pillarTween}) KillTween(tween);
}

void BattleEndUI::OnUIUpdateCustomData(std::any& customData) {
    if (const auto* data = std::any_cast<EndData>(&customData)) _endData = *data;
    _rewardsContainer->SetActive(false);
    static const BattleSetup none;
    const BattleSetup& setup = _endData.BattleData ? *_endData.BattleData : none;
    // The backend also tells them by itself, but perhaps before this screen was there to listen.
    if (BringsRewards()) WaitForMatchRewards();

    const BattleSimulation* battle = GameCore::BattleSimulation();
    const std::string localId = battle ? battle->LocalClientId() : "";
    const User* localUser = setup.FindUser(localId);
    const BattleSetup::SimTeam* localTeam = setup.FindUserTeam(localId);
    const auto other =
        std::ranges::find_if(setup.Teams, [localTeam](const BattleSetup::SimTeam& team) { return &team != localTeam; });
    const User* opponent = other != setup.Teams.end() && !other->Users.empty() ? &other->Users.front() : nullptr;
    const auto winner = static_cast<size_t>(_endData.WinnerTeam);
    const bool won = localTeam && winner < setup.Teams.size() && &setup.Teams[winner] == localTeam;
    const BattleOutcome outcome = _endData.Draw ? BattleOutcome::Draw : won ? BattleOutcome::Won : BattleOutcome::Lost;

    SetupMonsterPortraits(localUser, opponent, outcome);
    if (_localTeamPortraitsTemplate) _localTeamPortraitsTemplate->SetWinLose(outcome);
    if (_opponentTeamPortraitsTemplate)
        _opponentTeamPortraitsTemplate->SetWinLose(outcome == BattleOutcome::Draw  ? outcome
                                                   : outcome == BattleOutcome::Won ? BattleOutcome::Lost
                                                                                   : BattleOutcome::Won);
    const std::string duration = DescribeDuration(_endData.Duration);
    for (const BattleInfoUI& info : _battleInfoUis) {
        SetText(info.Duration, duration);
        SetText(info.UserName, NameOf(localUser));
        SetText(info.UserNamePostBattle, NameOf(localUser));
        SetText(info.OpponentUserName, NameOf(opponent));
    }
    const bool isHappy = outcome == BattleOutcome::Won;
    SetActive(_winMusic, isHappy);
    SetActive(_loseMusic, !isHappy);
    _summaryContinueButton->Setup([this] { FadeOutSummary(); });
    if (_clickToContinueText && !_clickTween)
        _clickTween = TweenExt::Run(
            FadeTo(_clickToContinueText.Get(), 0, BlinkDuration)->SetLoops(Engine::Tween::Endless, Engine::Loop::YoYo),
            this, UpdateMode::Any);
    SetActive(_postBattleWinnerLight, isHappy);
    if (_postBattleBackground) _postBattleBackground->SetSprite(isHappy ? _winBackgroundSprite : _loseBackgroundSprite);
    _postBattleContinueButton->Setup([] {
        if (BattleSimulation* simulation = GameCore::BattleSimulation()) simulation->Exit();
    });
    _postBattle->SetWinLose(outcome);
    ContextObjectUtils::AddRoutine(this, 0, SetUserProfilePortrait(opponent ? opponent->Avatar : ""), UpdateMode::Any);
    std::string localRank = localUser ? localUser->Rank : "";
    if (localRank.empty()) localRank = ProfileRank();
    SetUserProfilePortraitRankFrames(localRank, opponent);
}

void BattleEndUI::SetupMonsterPortraits(const User* localUser, const User* opponentUser, BattleOutcome outcome) {
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    const auto show = [assets](const BattleSetup::SimMonster& monster, const Engine::Ref<Engine::Image>& image,
                               float alpha) {
        if (!image) return;
        const std::string id = MonsterExt::GetPortraitId(monster);
        Engine::SpriteRef sprite;
        if (!assets || !assets->TryGetMonsterPortraitSprite(id, sprite))
            Logger::LogError("Failed to find monster portrait sprite for " + id);
        SetSprite(image, sprite);
        image->SetAlpha(alpha);
    };
    const auto own = localUser ? localUser->OrderedMonsters() : std::vector<BattleSetup::SimMonster>();
    const auto others = opponentUser ? opponentUser->OrderedMonsters() : std::vector<BattleSetup::SimMonster>();
    const bool won = outcome == BattleOutcome::Won;
    for (size_t i = 0; i < _localTeamPortraits.size(); ++i) {
        if (i < own.size()) {
            show(own[i], _localTeamPortraits[i], outcome == BattleOutcome::Lost ? LoserAlpha : WinnerAlpha);
        } else {
            SetSprite(_localTeamPortraits[i], nullptr);
        }
        if (i < _localMonsterPillars.size() && _localMonsterPillars[i])
            _localMonsterPillars[i]->SetPillar(won, i < own.size() ? &own[i] : nullptr, "idle");
    }
    for (size_t i = 0; i < std::min(others.size(), _opponentTeamPortraits.size()); ++i)
        show(others[i], _opponentTeamPortraits[i], won ? LoserAlpha : WinnerAlpha);
}

Enumerator BattleEndUI::SetUserProfilePortrait(std::string opponentAvatar) {
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    const Ostrels::User* user = GameCore::User();
    const std::string avatar = user ? user->Info().Avatar() : "";
    if (!avatar.empty()) {
        UserItemPtr item;
        while (!GameCore::User()->Items().TryGetItem(avatar, item)) co_yield NextStep;
        Engine::SpriteRef sprite;
        if (assets && assets->TryGetAvatar(item->ItemId, sprite)) {
            for (const BattleInfoUI& info : _battleInfoUis) {
                SetSprite(info.Portrait, sprite);
                SetSprite(info.PortraitPostBattle, sprite);
            }
        }
    }
    Engine::SpriteRef sprite;
    if (opponentAvatar.empty() || !assets || !assets->TryGetAvatar(opponentAvatar, sprite)) co_return;
    for (const BattleInfoUI& info : _battleInfoUis) SetSprite(info.OpponentPortrait, sprite);
}

void BattleEndUI::SetUserProfilePortraitRankFrames(const std::string& localRank, const User* opponent) {
    // All frames came with the battle's scene; one that is missing now never comes.
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    Engine::SpriteRef frame;
    if (assets && assets->TryGetRankFrame(RankHelper::GetRankFrameKey(localRank), frame)) {
        for (const BattleInfoUI& info : _battleInfoUis) {
            if (!info.CurrentUserRankFrame) continue;
            SetSprite(info.CurrentUserRankFrame, frame);
            SetSprite(info.CurrentUserRankFramePostBattle, frame);
        }
    }
    if (opponent && assets && assets->TryGetRankFrame(RankHelper::GetRankFrameKey(opponent->Rank), frame))
        for (const BattleInfoUI& info : _battleInfoUis) SetSprite(info.OpponentUserRankFrame, frame);
}

// --- Rewards ---

bool BattleEndUI::BringsRewards() const {
    using QueueType = MatchmakingService::QueueType;
    const std::string type = _endData.BattleData ? _endData.BattleData->MatchType : "";
    return type == MatchmakingExt::GetName(QueueType::QuickPlay) || type == MatchmakingExt::GetName(QueueType::Ranked);
}

void BattleEndUI::ShowWaitingForRewards() {
    _rewardsContainer->SetActive(true);
    _loadingViewUI->Show();
}

void BattleEndUI::OnMatchRewardsReady(const SocketIOResponse& response) {
    if (!BringsRewards()) return;  // they are those of a match that went on elsewhere
    if (response.Count() == 0 || !response.Arguments().Children()[0].IsObject())
        return Logger::LogError("The match's rewards came without an object: " + response.ToString());
    const auto rewards = response.GetValue<MatchService::MatchRewards>();
    ShowWaitingForRewards();
    CreateRewardTemplates(rewards);
}

void BattleEndUI::WaitForMatchRewards() {
    if (_hasRewards) return;
    const auto request = MatchService::GetMatchRewards(_endData.BattleData->RoomId);
    ShowWaitingForRewards();
    const Engine::Ref<BattleEndUI> self = this;
    request->OnComplete.Add([self](const auto& answer) {
        if (!self) return;
        if (!answer.HasError() && answer.Result.Rewards) return self->CreateRewardTemplates(answer.Result);
        Logger::LogError("Failed to get match rewards from endpoint");
        self->_loadingViewUI->Hide();
        // The line may be gone, and with it whoever would tell them.
        ContextObjectUtils::AddRoutine(
            self.Get(), RewardsPause, [self] { self->WaitForMatchRewards(); }, UpdateMode::Update);
    });
}

void BattleEndUI::AddReward(const std::string& id, int32_t quantity) {
    if (BattleEndRewardItem* line = GetWorld().Instantiate(_rewardsTemplate, _rewardsContainer.Get()))
        line->InitializeReward(id, quantity);
}

void BattleEndUI::CreateRewardTemplates(const MatchService::MatchRewards& rewards) {
    _hasRewards = true;
    // They may come twice: told by the backend, and asked for.
    for (Engine::SceneObject* line :
         std::vector(_rewardsContainer->Children().begin(), _rewardsContainer->Children().end()))
        if (line->Get<BattleEndRewardItem>()) {
            line->SetActive(false);
            line->Destroy();
        }
    AddReward(_battlePassExpName, rewards.BattlePassExp);
    if (_endData.BattleData &&
        _endData.BattleData->MatchType == MatchmakingExt::GetName(MatchmakingService::QueueType::Ranked)) {
        _postBattle->SetRating(rewards);
        CreateScoreReward(rewards);
    }
    if (rewards.Rewards) {
        for (const auto& item : rewards.Rewards->Rewards())
            if (item.UserItem) AddReward(item.UserItem->ItemId, item.Quantity);
    }
    _loadingViewUI->Hide();
}

void BattleEndUI::CreateScoreReward(const MatchService::MatchRewards& rewards) {
    // Each division begins at 0, so a step between two counts the whole of the lower one.
    int32_t delta = rewards.Division.NewDivisionPoints - rewards.Division.CurrentDivisionPoints;
    const auto wholeOf = [](const std::string& rank) {
        return static_cast<int32_t>(RankHelper::GetDivisionMilestones(RankHelper::GetRankFrameKey(rank)).Max);
    };
    if (rewards.Promoted) delta += wholeOf(rewards.Rank.Current);
    if (rewards.Demoted) delta -= wholeOf(rewards.Rank.New);
    AddReward(_pointsName + (std::abs(delta) < ManyPoints ? "Normal" : "High") + (delta > 0 ? "Up" : "Down"), delta);
}

// --- From what happened to what it gave ---

void BattleEndUI::FadeOutSummary() {
    if (_summaryFadedOut || !_summaryCanvasGroup) return;
    KillTween(_summaryFadeTweener);
    AnimatePillarRise();
    _summaryFadeTweener = FadeTo(_summaryCanvasGroup.Get(), 0, SummaryFadeDuration);
    _summaryFadeTweener->OnComplete([this] { _summaryObject->SetActive(false); });
    TweenExt::Run(_summaryFadeTweener, this, UpdateMode::Any);
    _summaryFadedOut = true;
}

void BattleEndUI::AnimatePillarRise() {
    if (!_pillarRoot) return;
    const glm::vec2 place = _pillarRoot->AnchoredPosition();
    _pillarRoot->SetAnchoredPosition(place - glm::vec2(0, _pillarMoveDistance));
    _pillarTween = Engine::Tween::AnchoredPosition(_pillarRoot.Get(), place, _pillarAnimationDuration)
                       ->SetEase(Engine::Ease::OutBack);
    TweenExt::Run(_pillarTween, this, UpdateMode::Any);
}

}  // namespace Ostrels
