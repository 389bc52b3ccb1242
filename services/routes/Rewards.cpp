/*
 * Answers the routes for gachas, battle passes, missions and the daily reward. Draws are handled
 * here: they are paid for, given out and added to a track, whose steps can be claimed one after
 * the other. For passes, missions and the daily reward, Progress holds the rules, and the handlers
 * just read the request and build the answer. Where items change, one Inventory goes through the
 * whole request, so that its TellChanges knows of everything taken and given.
 */
#include <algorithm>

#include "services/game/Inventory.h"
#include "services/game/Progress.h"
#include "services/routes/ForPlayer.h"
#include "services/routes/Tables.h"
#include "services/web/Input.h"

namespace Ostrels::Online {

using Common::JsonNode;
using Gacha = GameContent::Gacha;

namespace {

// --- Gachas ---

struct Track {
    // The draws since the track began or last started over, whether claimed for or not.
    int64_t Draws = 0;
    int64_t Claimed = 0;  // the draws of the last step that was claimed
};

// A player who never drew has no row and gets a track of zeros. The key is the gacha's Track and
// not its Id, so gachas that name the same track share one count.
Track ReadTrack(const Backend& backend, const std::string& user, const Gacha& gacha) {
    const auto rows =
        backend.Store.Run("SELECT draws, claimed FROM tracks WHERE user = ? AND track = ?", {user, gacha.Track});
    return rows.empty() ? Track{} : Track{NumberOf(rows[0][0]), NumberOf(rows[0][1])};
}

// Replaces the whole row, so the caller must pass both numbers, including the one that didn't
// change.
void StoreTrack(const Backend& backend, const std::string& user, const Gacha& gacha, const Track& track) {
    backend.Store.Run("INSERT OR REPLACE INTO tracks VALUES (?, ?, ?, ?)",
                      {user, gacha.Track, track.Draws, track.Claimed});
}

// Describes a gacha with the player's own counts. The game gets the track as a "milestone" whose
// id is the Track name, the same text that ClaimMilestone looks for.
JsonNode DescribeGacha(const Backend& backend, const std::string& user, const Gacha& gacha) {
    const Track track = ReadTrack(backend, user, gacha);
    JsonNode steps(JsonNode::Kind::Array);
    for (const auto& step : gacha.Steps) {
        JsonNode described;
        described.Add("id", step.Id);
        described.Add("qty", step.Draws);
        // With steps at 10, 30 and 50 draws, 10 claimed and 35 drawn, the first step is claimed,
        // the second can be claimed and the third is neither.
        described.Add("claimed", track.Claimed >= step.Draws);
        // More than one step can be open: at 55 draws in that example both 30 and 50 are, but
        // ClaimMilestone gives out the lower one first.
        described.Add("can_be_claimed", track.Claimed < step.Draws && track.Draws >= step.Draws);
        steps.Append(std::move(described));
    }
    JsonNode milestone;
    milestone.Add("id", gacha.Track);
    milestone.Add("count_id", gacha.Id);
    milestone.Add("count", track.Draws);
    milestone.Add("is_refreshable", gacha.IsTrackRefreshable);
    milestone.Add("last_count_claimed", track.Claimed);
    milestone.Add("milestones", std::move(steps));

    JsonNode described;
    described.Add("id", gacha.Id);
    described.Add("enable", true);
    described.Add("package_id", gacha.Package);
    described.Add("cover", gacha.Cover);
    described.Add("consumable_id", gacha.Price.Item);
    described.Add("consumable_qty", gacha.Price.Quantity);
    described.Add("multiple_draw", gacha.MultipleDraw);
    described.Add("daily_limit", gacha.DailyLimit);
    described.Add("daily_count", Progress(backend, user).DrawsToday(gacha));
    JsonNode& milestones = described.Add("gacha_milestones", JsonNode(JsonNode::Kind::Array));
    // A gacha without steps gets an empty list, not a milestone with nothing in it.
    if (!gacha.Steps.empty()) milestones.Append(std::move(milestone));
    return described;
}

JsonNode DescribeGachas(const Backend& backend, const std::string& user) {
    JsonNode answer;
    JsonNode& gachas = answer.Add("gachas", JsonNode(JsonNode::Kind::Array));
    for (const Gacha& gacha : backend.Content.Gachas) gachas.Append(DescribeGacha(backend, user, gacha));
    return answer;
}

// Draws one gacha up to MultipleDraw times in a single request. The limit is read from the gacha,
// so the gacha has to be found before `times` can be checked.
JsonNode Draw(const Backend& backend, const std::string& user, const Request& request) {
    const JsonNode body = ReadBody(request);
    const auto& gachas = backend.Content.Gachas;
    const auto gacha = std::ranges::find(gachas, ReadText(body, "gachaId"), &Gacha::Id);
    if (gacha == gachas.end()) throw Refusal("There is no such gacha");
    const int64_t times = ReadCount(body, "times", gacha->MultipleDraw);
    // The draws are counted before the price is taken and the packages are given.
    Progress(backend, user).CountDraws(*gacha, times);
    Inventory inventory(backend, user);
    // The whole price goes in one Take: 10 draws at 150 each take 1,500, and the player has to be
    // able to pay for all of them.
    inventory.Take({gacha->Price.Item, gacha->Price.Quantity * times});
    // One call for each draw, so the package is opened anew every time and not multiplied.
    for (int64_t i = 0; i < times; ++i) inventory.GivePackage(gacha->Package);
    Track track = ReadTrack(backend, user, *gacha);
    // Only Draws grows. Claimed is written back as it was read, or steps that were already claimed
    // would open again.
    track.Draws += times;
    StoreTrack(backend, user, *gacha, track);
    JsonNode answer = Succeeded("Drawn");
    inventory.TellChanges(answer);
    return answer;
}

// Claims the next step of a track. The request names the track only; which step it is follows from
// what the player has claimed so far.
JsonNode ClaimMilestone(const Backend& backend, const std::string& user, const Request& request) {
    const auto& gachas = backend.Content.Gachas;
    // Several gachas may name the same track, and then the first one in the content decides the
    // steps and whether the track starts over.
    const auto gacha = std::ranges::find(gachas, ReadText(ReadBody(request), "milestone_id"), &Gacha::Track);
    if (gacha == gachas.end()) throw Refusal("There is no such milestone");
    Track track = ReadTrack(backend, user, *gacha);
    // Takes the first step above the last claimed one, so Steps must be sorted by rising Draws;
    // with 50 listed before 30, the claim of 50 would shut out 30 for good.
    const auto step = std::ranges::find_if(gacha->Steps, [&](const auto& next) { return next.Draws > track.Claimed; });
    // Two cases end here: every step is claimed, or the next one is still out of reach, such as a
    // step at 30 with 29 draws.
    if (step == gacha->Steps.end() || step->Draws > track.Draws) throw Refusal("You have not drawn often enough");

    Inventory inventory(backend, user);
    inventory.GivePackage(step->Package);
    const bool isLast = step + 1 == gacha->Steps.end();
    // Claiming the last step of a refreshable track sets both numbers to 0, so draws beyond it
    // don't carry over: at 57 draws with the last step at 50, the new round starts at 0 and not at
    // 7. Otherwise the draws stay and only Claimed moves up.
    track = isLast && gacha->IsTrackRefreshable ? Track{} : Track{track.Draws, step->Draws};
    StoreTrack(backend, user, *gacha, track);
    JsonNode answer = Succeeded("Claimed");
    // This is the step just claimed, even if the track has started over and the stored number is 0
    // again.
    answer.Add("last_count_claimed", step->Draws);
    inventory.TellChanges(answer);
    return answer;
}

// --- Battle passes and missions ---

JsonNode UnlockPass(const Backend& backend, const std::string& user, const Request& request) {
    Inventory inventory(backend, user);
    // The Progress object is gone after this line but the pass is still read below, so Unlock must
    // return a reference to something that Progress doesn't own.
    const auto& pass = Progress(backend, user).Unlock(ReadText(ReadBody(request), "battlepassId"), inventory);
    JsonNode answer = Succeeded("Unlocked");
    answer.Add("battlepass_key", pass.Id);
    answer.Add("consumable_key", pass.Price.Item);
    answer.Add("consumable_qty", pass.Price.Quantity);
    // Counted after Unlock, on the same inventory that was handed to it, so that the number
    // includes what Unlock took.
    answer.Add("consumable_remaining", inventory.Count(pass.Price.Item));
    return answer;
}

JsonNode ClaimPassStep(const Backend& backend, const std::string& user, const Request& request) {
    const JsonNode body = ReadBody(request);
    const std::string pass = ReadText(body, "battlepassId");
    const int64_t reward = ReadCount(body, "reward");
    Inventory inventory(backend, user);
    // Progress decides whether the step can be claimed and puts the reward into this inventory,
    // which is why TellChanges below has to be called on the same one.
    Progress(backend, user).ClaimStep(pass, reward, inventory);
    JsonNode answer = Succeeded("Claimed");
    answer.Add("reward", reward);
    answer.Add("battlepass_key", pass);
    inventory.TellChanges(answer);
    return answer;
}

JsonNode ClaimMission(const Backend& backend, const std::string& user, const Request& request) {
    const int64_t exp = Progress(backend, user).ClaimMission(ReadText(ReadBody(request), "id"));
    JsonNode answer = Succeeded("Claimed");
    answer.Add("battlepass_exp", exp);
    // ClaimMission gets no inventory, unlike the other claims here, so a new one is made just for
    // TellChanges.
    Inventory(backend, user).TellChanges(answer);
    return answer;
}

// Answers /api/missions/claim/all. In spite of that path it claims the daily reward and doesn't go
// through the missions.
JsonNode ClaimDailyReward(const Backend& backend, const std::string& user) {
    Inventory inventory(backend, user);
    Progress(backend, user).ClaimDailyReward(inventory);
    JsonNode answer = Succeeded("Claimed");
    inventory.TellChanges(answer);
    return answer;
}

}  // namespace

// The handlers keep a reference to the backend, so it must outlive the routes. Progress and
// Inventory are made anew for each request and carry nothing over to the next.
std::vector<Route> RewardRoutes(const Backend& backend) {
    return {
        ForPlayer(backend, "GET", "/api/gacha",
                  [&backend](const std::string& user, const Request&) { return DescribeGachas(backend, user); }),
        ForPlayer(backend, "POST", "/api/gacha",
                  [&backend](const std::string& user, const Request& request) { return Draw(backend, user, request); }),
        ForPlayer(backend, "POST", "/api/gacha/use-milestone",
                  [&backend](const std::string& user, const Request& request) {
                      return ClaimMilestone(backend, user, request);
                  }),
        ForPlayer(backend, "GET", "/api/battlepass",
                  [&backend](const std::string& user, const Request&) {
                      return Progress(backend, user).BattlePassesToJson();
                  }),
        ForPlayer(
            backend, "POST", "/api/battlepass/unlock",
            [&backend](const std::string& user, const Request& request) { return UnlockPass(backend, user, request); }),
        ForPlayer(backend, "POST", "/api/battlepass/claim",
                  [&backend](const std::string& user, const Request& request) {
                      return ClaimPassStep(backend, user, request);
                  }),
        ForPlayer(
            backend, "GET", "/api/missions",
            [&backend](const std::string& user, const Request&) { return Progress(backend, user).MissionsToJson(); }),
        ForPlayer(backend, "POST", "/api/missions/claim",
                  [&backend](const std::string& user, const Request& request) {
                      return ClaimMission(backend, user, request);
                  }),
        ForPlayer(backend, "POST", "/api/missions/claim/all",
                  [&backend](const std::string& user, const Request&) { return ClaimDailyReward(backend, user); }),
    };
}

}  // namespace Ostrels::Online
