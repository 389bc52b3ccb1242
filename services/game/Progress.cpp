#include "services/game/Progress.h"

#include <algorithm>
#include <array>

#include "common/RandomId.h"
#include "services/web/Refusal.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

const GameContent::Mission* FindMission(const GameContent& content, const std::string& id) {
    const auto found = std::ranges::find(content.Missions, id, &GameContent::Mission::Id);
    return found == content.Missions.end() ? nullptr : &*found;
}

// The experience at which a step or repeated reward is reached.
int64_t ExpOf(const GameContent::BattlePass& pass, int64_t reward) {
    const auto steps = static_cast<int64_t>(pass.Steps.size());
    return reward <= steps ? pass.Steps[reward - 1].Exp : pass.Steps.back().Exp + (reward - steps) * pass.RepeatExp;
}

}  // namespace

// --- Missions ---

void Progress::DrawMissions() {
    const auto today =
        _backend.Store.Run("SELECT 1 FROM missions WHERE user = ? AND day = ? LIMIT 1", {_user, _backend.Today()});
    if (!today.empty()) return;
    std::vector<const GameContent::Mission*> pool;
    for (const auto& mission : _backend.Content.Missions) pool.push_back(&mission);
    for (int64_t i = 0; i < _backend.Content.DailyMissions && !pool.empty(); ++i) {
        const auto drawn = pool.begin() + DrawNumber(0, static_cast<int64_t>(pool.size()) - 1);
        _backend.Store.Run("INSERT INTO missions (id, user, day, mission) VALUES (?, ?, ?, ?)",
                           {Common::RandomId(), _user, _backend.Today(), (*drawn)->Id});
        pool.erase(drawn);
    }
}

void Progress::Count(const std::string& event, int64_t times) {
    DrawMissions();
    for (const auto& mission : _backend.Content.Missions) {
        if (mission.Event != event) continue;
        _backend.Store.Run("UPDATE missions SET count = MIN(count + ?, ?) WHERE user = ? AND day = ? AND mission = ?",
                           {times, mission.Count, _user, _backend.Today(), mission.Id});
    }
}

int64_t Progress::ClaimedMissions() const {
    return NumberOf(_backend.Store.Run("SELECT COUNT(*) FROM missions WHERE user = ? AND day = ? AND claimed",
                                       {_user, _backend.Today()})[0][0]);
}

JsonNode Progress::MissionsToJson() {
    DrawMissions();
    JsonNode answer;
    // What can be claimed comes first, what is done with last.
    std::array<std::vector<JsonNode>, 3> missions;
    int64_t total = 0, completed = 0;
    for (const Row& row : _backend.Store.Run(
             "SELECT id, mission, count, claimed FROM missions WHERE user = ? AND day = ? ORDER BY rowid",
             {_user, _backend.Today()})) {
        const GameContent::Mission* kind = FindMission(_backend.Content, TextOf(row[1]));
        if (!kind) continue;
        const int64_t count = NumberOf(row[2]);
        const bool isCompleted = count >= kind->Count, isClaimed = NumberOf(row[3]) != 0;
        ++total;
        completed += isCompleted;
        JsonNode mission;
        mission.Add("id", TextOf(row[0]));
        mission.Add("mission_id", kind->Id);
        mission.Add("current", JsonNode()).Add("count", count);
        mission.Add("target", JsonNode()).Add("count", kind->Count);
        mission.Add("status", isClaimed ? "claimed" : isCompleted ? "completed" : "active");
        mission.Add("is_completed", isCompleted);
        mission.Add("expires_at", DateText((_backend.Today() + 1) * Backend::DaySeconds));
        mission.Add("created_at", DateText(_backend.Today() * Backend::DaySeconds));
        mission.Add("conditions", "count=" + std::to_string(kind->Count));
        mission.Add("event_id", kind->Event);
        mission.Add("reward_id", "");
        mission.Add("exp", kind->Exp);
        mission.Add("battlepass_id", kind->BattlePass);
        mission.Add("is_claimed", isClaimed);
        missions[isClaimed ? 2 : isCompleted ? 0 : 1].push_back(std::move(mission));
    }
    JsonNode& list = answer.Add("missions", JsonNode(JsonNode::Kind::Array));
    for (auto& group : missions)
        for (JsonNode& mission : group) list.Append(std::move(mission));
    const bool isRewardClaimed =
        !_backend.Store.Run("SELECT 1 FROM daily_rewards WHERE user = ? AND day = ?", {_user, _backend.Today()})
             .empty();
    JsonNode& progress = answer.Add("progress", JsonNode());
    progress.Add("required", _backend.Content.RequiredMissions);
    progress.Add("total", total);
    progress.Add("claimed", ClaimedMissions());
    progress.Add("completed", completed);
    progress.Add("is_reward_claimed", isRewardClaimed);
    progress.Add("package_id", _backend.Content.DailyMissionsPackage);
    return answer;
}

int64_t Progress::ClaimMission(const std::string& id) {
    const auto rows =
        _backend.Store.Run("SELECT mission, count, claimed FROM missions WHERE id = ? AND user = ? AND day = ?",
                           {id, _user, _backend.Today()});
    const GameContent::Mission* kind = rows.empty() ? nullptr : FindMission(_backend.Content, TextOf(rows[0][0]));
    if (!kind) throw Refusal("You have no such mission today");
    if (NumberOf(rows[0][1]) < kind->Count) throw Refusal("This mission is not completed");
    if (NumberOf(rows[0][2]) != 0) throw Refusal("This mission's reward was claimed before");
    _backend.Store.Run("UPDATE missions SET claimed = 1 WHERE id = ?", {id});
    AddExp(kind->BattlePass, kind->Exp);
    return kind->Exp;
}

void Progress::ClaimDailyReward(Inventory& inventory) {
    if (ClaimedMissions() < _backend.Content.RequiredMissions) throw Refusal("Claim more missions first");
    const auto claimed = _backend.Store.Run(
        "INSERT INTO daily_rewards VALUES (?, ?) ON CONFLICT DO NOTHING RETURNING day", {_user, _backend.Today()});
    if (claimed.empty()) throw Refusal("Today's reward was claimed before");
    inventory.GivePackage(_backend.Content.DailyMissionsPackage);
}

// --- Battle passes ---

const GameContent::BattlePass& Progress::GetPass(const std::string& id) const {
    const auto& passes = _backend.Content.BattlePasses;
    const auto found = std::ranges::find(passes, id, &GameContent::BattlePass::Id);
    if (found == passes.end() || !found->IsEnabled) throw Refusal("There is no such battle pass");
    return *found;
}

Progress::Standing Progress::StandingIn(const GameContent::BattlePass& pass) const {
    const auto rows =
        _backend.Store.Run("SELECT exp, premium FROM passes WHERE user = ? AND pass = ?", {_user, pass.Id});
    return rows.empty() ? Standing{} : Standing{NumberOf(rows[0][0]), NumberOf(rows[0][1]) != 0};
}

bool Progress::IsClaimed(const GameContent::BattlePass& pass, int64_t reward) const {
    return !_backend.Store
                .Run("SELECT 1 FROM pass_claims WHERE user = ? AND pass = ? AND reward = ?", {_user, pass.Id, reward})
                .empty();
}

int64_t Progress::CountRepeats(const GameContent::BattlePass& pass) const {
    if (pass.RepeatCount <= 0) return 0;
    const int64_t claimed =
        NumberOf(_backend.Store.Run("SELECT COUNT(*) FROM pass_claims WHERE user = ? AND pass = ? AND reward > ?",
                                    {_user, pass.Id, static_cast<int64_t>(pass.Steps.size())})[0][0]);
    return (claimed / pass.RepeatCount + 1) * pass.RepeatCount;
}

JsonNode Progress::BattlePassesToJson() const {
    JsonNode list(JsonNode::Kind::Array);
    for (const auto& pass : _backend.Content.BattlePasses) list.Append(Describe(pass));
    JsonNode answer;
    answer.Add("battlepasses", std::move(list));
    return answer;
}

JsonNode Progress::Describe(const GameContent::BattlePass& pass) const {
    const Standing standing = StandingIn(pass);
    const auto steps = static_cast<int64_t>(pass.Steps.size());
    const auto describeReward = [&](int64_t reward, const std::string& package, bool isPremium) {
        JsonNode step;
        step.Add("id", package);
        step.Add("premium", isPremium);
        step.Add("is_claimed", IsClaimed(pass, reward));
        step.Add("can_be_claimed", standing.Exp >= ExpOf(pass, reward) && (standing.IsPremium || !isPremium));
        step.Add("reward_number", reward);
        return step;
    };
    JsonNode packages(JsonNode::Kind::Array), exp(JsonNode::Kind::Array), repeatables(JsonNode::Kind::Array);
    int64_t level = 0;
    for (int64_t i = 0; i < steps; ++i) {
        packages.Append(describeReward(i + 1, pass.Steps[i].Package, pass.Steps[i].IsPremium));
        exp.Append(pass.Steps[i].Exp);
        level += standing.Exp >= pass.Steps[i].Exp;
    }
    for (int64_t i = 1, count = CountRepeats(pass); i <= count; ++i)
        repeatables.Append(describeReward(steps + i, pass.RepeatPackage, false));

    JsonNode described;
    described.Add("id", pass.Id);
    described.Add("enabled", pass.IsEnabled);
    described.Add("packages", std::move(packages));
    described.Add("level", std::min(level, steps - 1));
    described.Add("current_exp", standing.Exp);
    described.Add("is_premium", standing.IsPremium);
    described.Add("unlock_consumable", pass.Price.Item);
    described.Add("unlock_qty", pass.Price.Quantity);
    described.Add("exp", std::move(exp));
    described.Add("repeatables", std::move(repeatables));
    described.Add("repeatables_exp", pass.RepeatExp);
    return described;
}

void Progress::AddExp(const std::string& pass, int64_t exp) {
    if (pass.empty() || exp <= 0) return;
    _backend.Store.Run(
        "INSERT INTO passes (user, pass, exp) VALUES (?, ?, ?) ON CONFLICT (user, pass) DO UPDATE SET exp = exp + "
        "excluded.exp",
        {_user, pass, exp});
}

const GameContent::BattlePass& Progress::Unlock(const std::string& id, Inventory& inventory) {
    const GameContent::BattlePass& pass = GetPass(id);
    if (StandingIn(pass).IsPremium) throw Refusal("This battle pass is unlocked already");
    inventory.Take(pass.Price);
    _backend.Store.Run(
        "INSERT INTO passes (user, pass, premium) VALUES (?, ?, 1) ON CONFLICT (user, pass) DO UPDATE SET premium = 1",
        {_user, id});
    return pass;
}

void Progress::ClaimStep(const std::string& id, int64_t reward, Inventory& inventory) {
    const GameContent::BattlePass& pass = GetPass(id);
    const auto steps = static_cast<int64_t>(pass.Steps.size());
    if (reward < 1 || reward > steps + CountRepeats(pass)) throw Refusal("There is no such reward");
    const Standing standing = StandingIn(pass);
    const bool isRepeated = reward > steps;
    if (standing.Exp < ExpOf(pass, reward)) throw Refusal("You have not come so far yet");
    if (!isRepeated && pass.Steps[reward - 1].IsPremium && !standing.IsPremium)
        throw Refusal("This reward needs the premium track");
    if (IsClaimed(pass, reward)) throw Refusal("This reward was claimed before");
    _backend.Store.Run("INSERT INTO pass_claims VALUES (?, ?, ?)", {_user, id, reward});
    inventory.GivePackage(isRepeated ? pass.RepeatPackage : pass.Steps[reward - 1].Package);
}

// --- Shop and draws ---

Progress::Purchases Progress::PurchasesOf(const GameContent::Offer& offer) const {
    const auto rows = _backend.Store.Run(
        "SELECT day, today, week, this_week, ever FROM purchases WHERE user = ? AND offer = ?", {_user, offer.Id});
    if (rows.empty()) return {};
    const Row& row = rows[0];
    return {NumberOf(row[0]) == _backend.Today() ? NumberOf(row[1]) : 0,
            NumberOf(row[2]) == _backend.ThisWeek() ? NumberOf(row[3]) : 0, NumberOf(row[4])};
}

Progress::Purchases Progress::CountPurchase(const GameContent::Offer& offer) {
    const Purchases made = PurchasesOf(offer);
    const auto isReached = [](int64_t count, int64_t limit) { return limit > 0 && count >= limit; };
    if (isReached(made.Today, offer.DailyLimit) || isReached(made.ThisWeek, offer.WeeklyLimit) ||
        isReached(made.Ever, offer.AccountLimit)) {
        throw Refusal("You can't buy that more often");
    }
    _backend.Store.Run(
        "INSERT OR REPLACE INTO purchases VALUES (?, ?, ?, ?, ?, ?, ?)",
        {_user, offer.Id, _backend.Today(), made.Today + 1, _backend.ThisWeek(), made.ThisWeek + 1, made.Ever + 1});
    Count("offer_bought");
    return made;
}

int64_t Progress::DrawsToday(const GameContent::Gacha& gacha) const {
    const auto rows = _backend.Store.Run("SELECT draws FROM draws WHERE user = ? AND gacha = ? AND day = ?",
                                         {_user, gacha.Id, _backend.Today()});
    return rows.empty() ? 0 : NumberOf(rows[0][0]);
}

void Progress::CountDraws(const GameContent::Gacha& gacha, int64_t times) {
    const int64_t today = DrawsToday(gacha) + times;
    if (gacha.DailyLimit > 0 && today > gacha.DailyLimit) throw Refusal("You can't draw that often in one day");
    _backend.Store.Run("INSERT OR REPLACE INTO draws VALUES (?, ?, ?, ?)", {_user, gacha.Id, _backend.Today(), today});
    Count("gacha_drawn", times);
}

}  // namespace Ostrels::Online
