#include "client/match/session/LocalBattleController.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/match/session/BattleSimulation.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

constexpr const char* BotId = "bot";
constexpr const char* PracticeScene = "arcade_park";
constexpr int32_t PracticeSlots = 2;

BattleSetup::SimTeam MakePracticeTeam(BattleSetup::SimUser user) {
    return {PracticeSlots, {std::move(user)}};
}

}  // namespace

bool LocalBattleController::StartBattle(std::shared_ptr<const BattleSetup> setup, bool forceReloadScene) {
    if (const std::string problem = setup->FindProblem(*GameCore::GameData()->Data()); !problem.empty()) {
        Logger::LogError("No battle can be started from this: " + problem);
        return false;
    }
    BattleSimulation& battle = *GameCore::BattleSimulation();
    BattleExitBattle();
    _failListener = battle.OnFailStartGame.Subscribe([this](const std::string&) { OnFailStartGame(); });
    _exitListener = battle.OnBattleExit.Subscribe([this] { BattleExitBattle(); });
    _isListening = true;
    _isStarting = true;
    battle.StartBattle(BattleSimulation::BattleMode::Local, forceReloadScene, std::move(setup),
                       GameCore::User()->Info().Id());
    _isStarting = false;
    if (battle.CurrentState() == BattleSimulation::State::StartSimulation) return true;
    BattleExitBattle();
    return false;
}

bool LocalBattleController::StartRandomBattle(bool forceLoadScene) {
    const UserInfoContainer& player = GameCore::User()->Info();
    const auto setup = std::make_shared<BattleSetup>();
    setup->MatchType = "default";
    setup->PopulateWithRandomPlayers(*GameCore::GameData()->Data(),
                                     {{player.Id(), player.Name()}, {BotId, "Bot", true}});
    return StartBattle(setup, forceLoadScene);
}

bool LocalBattleController::StartPracticeBattle(const std::string& teamId, bool startAsSpectator) {
    const GameData& gameData = *GameCore::GameData()->Data();
    const auto setup = std::make_shared<BattleSetup>();
    setup->MatchType = "practice";
    setup->Scene = PracticeScene;
    setup->SetStages(gameData);
    BattleSetup::SimUser bot;
    bot.Id = BotId;
    bot.IsBot = true;
    if (startAsSpectator) {
        setup->Teams.push_back(MakePracticeTeam(bot));
    } else {
        TeamPtr team;
        if (!GameCore::User()->Teams().TryGetTeam(teamId, team)) {
            Logger::LogError("LocalBattleController: StartPracticeBattle: Team with id " + teamId + " not found.");
            return false;
        }
        setup->Teams.push_back(MakePracticeTeam(GetSimUser(*team)));
    }
    setup->Teams.push_back(MakePracticeTeam(bot));
    setup->PopulateBotsPlayers(gameData, [](BattleSetup::SimUser& user) {
        user.Nickname = LocalizationKeys::GetPracticeBotName(user.Nickname);
    });
    return StartBattle(setup, true);
}

BattleSetup::SimUser LocalBattleController::GetSimUser(Team& team) {
    const UserInfoContainer& player = GameCore::User()->Info();
    BattleSetup::SimUser user;
    user.Id = player.Id();
    user.Nickname = player.Name();
    user.TeamName = team.Name;
    if (const TamerSkillData* skill = team.GetSkillData()) user.SkillId = skill->Id();
    user.Tamer = team.GetTamer()->GetSimTamer();
    for (const UserMonsterPresetPtr& preset : team.Presets()) user.Monsters.push_back(preset->GetSimMonster());
    user.NumberOfMonsters = static_cast<int32_t>(user.Monsters.size());
    return user;
}

void LocalBattleController::OnFailStartGame() {
    if (_isStarting) return;  // whoever starts it hears of it by the answer
    BattleExitBattle();
    GameCore::BattleSimulation()->Exit();
    Core::App()->ShowErrorPopup("The battle could not be started");
}

void LocalBattleController::BattleExitBattle() {
    if (!std::exchange(_isListening, false)) return;
    _failListener.Disconnect();
    _exitListener.Disconnect();
}

}  // namespace Ostrels
