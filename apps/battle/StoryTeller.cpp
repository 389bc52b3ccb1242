/*
 * Tells a match as sentences for people at a terminal, with or without colours. OnStart must come
 * first: it fills the lists of users and teams from which later callbacks take names and colours.
 * OnEvent sorts events by Id and passes them to a method that forms the sentence, while OnTick
 * prints a table of the creatures once a turn. A few fields carry state between callbacks, so that
 * a skill with several hits is announced once and remarks that come too early wait for it.
 */
#include <cctype>
#include <cstdio>

#include "apps/battle/Teller.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/steps/BattleStepAsset.h"

namespace Ostrels {

namespace {

// "status_deep_sleep" without its first word: "Deep Sleep".
std::string Title(std::string_view id, bool withPrefix = false) {
    // Without an underscore, find gives npos, and adding 1 wraps it to 0, so nothing is removed.
    if (withPrefix) id.remove_prefix(std::min(id.size(), id.find('_') + 1));
    std::string title;
    for (const char c : id) {
        // A letter at the start or after a space is raised; the underscore itself becomes that
        // space.
        const bool first = title.empty() || title.back() == ' ';
        title += c == '_' ? ' ' : first ? static_cast<char>(std::toupper(static_cast<unsigned char>(c))) : c;
    }
    return title;
}

const char* StatName(StatType stat) {
    // Indexed by the value of StatType; the first value has no name.
    static constexpr const char* names[] = {"", "attack", "defense", "speed", "HP", "SP"};
    return names[static_cast<int>(stat)];
}

class StoryTeller final : public Teller {
public:
    explicit StoryTeller(bool colours) : _colours(colours) {}

    void OnStart(const BattleSetup& setup, int seed) override {
        std::string sides;
        for (const BattleSetup::SimTeam& team : setup.Teams) {
            if (!sides.empty()) sides += " against ";
            for (const BattleSetup::SimUser& user : team.Users) {
                if (&user != &team.Users.front()) sides += " and ";
                // The distance from the first team is the team's index, which picks its colour
                // here and is kept for later lines.
                sides += Paint(user.Nickname, TeamColour(static_cast<int>(&team - setup.Teams.data())));
                // Users are numbered across teams in the order of the setup. Other methods look
                // them up by BattlePlayer::Id, so the ids must count the same way.
                _users.push_back(user.Nickname);
                _userTeams.push_back(static_cast<int>(&team - setup.Teams.data()));
            }
        }
        std::printf("%s (seed %d)\n", sides.c_str(), seed);
    }

    void OnLog(LogLevel level, std::string_view text) override {
        // Info texts are left out of the story; more serious ones are marked with an exclamation
        // mark.
        if (level != LogLevel::Info) Say("! " + std::string(text));
    }

    void OnEvent(SimFrame& f, const Event& event) override {
        // The Id decides the type to cast to, so each case must cast to the event whose ID it
        // names.
        switch (event.Id) {
            case EventOnSpawnTimeline::ID:
                // Both look at the same timeline: this one for steps that belong to it, the next
                // for its name and targets.
                TellFailure(f, static_cast<const EventOnSpawnTimeline&>(event).timelineRef);
                return TellSwitch(f, static_cast<const EventOnSpawnTimeline&>(event));
            case EventAnalyticsOnSkillEvent::ID:
                return TellSkill(f, static_cast<const EventAnalyticsOnSkillEvent&>(event));
            case EventOnFinishUseSkill::ID:
                // From here on the next start of a skill is announced again.
                _toldSkill = false;
                return;
            case EventOnAttackHit::ID:
                return TellHit(f, static_cast<const EventOnAttackHit&>(event));
            case EventOnDealDamage::ID:
                return TellAmount<EventOnDealDamage>(f, event, "loses", "HP");
            case EventOnHeal::ID:
                return TellAmount<EventOnHeal>(f, event, "recovers", "HP");
            case EventOnRecoverSP::ID:
                return TellAmount<EventOnRecoverSP>(f, event, "gains", "SP");
            case EventOnRemoveSP::ID:
                return TellAmount<EventOnRemoveSP>(f, event, "loses", "SP");
            case EventOnStatusEvent::ID:
                return TellStatus(f, static_cast<const EventOnStatusEvent&>(event));
            case EventOnBoost::ID: {
                const auto& boost = static_cast<const EventOnBoost&>(event);
                if (boost.BoostData.Amount == 0) return;
                char change[16];
                // The plus flag shows the sign of gains as well, so 2 gives " +2.". The longest
                // int needs 14 characters with the terminator.
                std::snprintf(change, sizeof change, " %+d.", boost.BoostData.Amount);
                return Say("  " + Name(f, boost.MonsterRef) + "'s " + StatName(boost.BoostData.Stat) + change);
            }
            case EventOnBoostsRemoved::ID:
                return Say("  " + Name(f, static_cast<const EventOnBoostsRemoved&>(event).MonsterRef) +
                           " loses all boosts.");
            case EventOnDamagePrevented::ID:
                return Say("  " + Name(f, static_cast<const EventOnDamagePrevented&>(event).TargetMonsterRef) +
                           " is protected.");
            case EventOnDisableAccessory::ID: {
                const auto& disabled = static_cast<const EventOnDisableAccessory&>(event);
                return Say("  " + Name(f, disabled.MonsterRef) + "'s " + AssetName(f, disabled.Accessory.Asset.Id) +
                           " stops working.");
            }
            case EventOnMonsterFaint::ID:
                return Say("  " + Name(f, static_cast<const EventOnMonsterFaint&>(event).MonsterRef) + " faints!");
            case EventOnStageChange::ID: {
                const auto& change = static_cast<const EventOnStageChange&>(event);
                // Other stage events pass without a line.
                if (change.EventType == StageEventType::Changed)
                    Say("The stage is now " + AssetName(f, change.Stage.Asset.Id) + ".");
                return;
            }
            default:
                return;
        }
    }

    void OnTick(SimFrame& f) override {
        const BattleState* state = f.GetSingleton<BattleState>();
        // Waiting can last many ticks, so the turn is remembered in the same call that tells it.
        // The field starts at -1, which lets turn 0 be told.
        if (state && state->Phase == BattlePhase::Waiting && _toldTurn != state->Turn)
            TellTurn(f, _toldTurn = state->Turn);
    }

    void OnResult(const BattleResult& result) override {
        // This text stays only if the match isn't over; a draw and a win each replace it.
        std::string end = "The match was stopped";
        if (result.Over && result.Draw) end = "Nobody wins";
        if (result.Over && !result.Draw) {
            end.clear();
            // Joins all users of the winning team, as in "A and B wins".
            for (size_t i = 0; i < _users.size(); ++i)
                if (_userTeams[i] == result.WinnerTeam) end += (end.empty() ? "" : " and ") + _users[i];
            end += " wins";
            if (result.Surrender) end += ", the other side gave up";
        }
        std::printf("\n%s after %d turn%s.\n", Paint(end, "1").c_str(), result.Turns, result.Turns == 1 ? "" : "s");
    }

private:
    void TellTurn(SimFrame& f, int turn) {
        // Turns count from 0 inside and from 1 on the screen.
        std::printf("\n%s\n", Paint("Turn " + std::to_string(turn + 1), "1").c_str());
        for (auto [monsterRef, onBattle, monster] : f.Each<OnBattle, BattleMonster>()) {
            // At least 1, because Bar divides by the maximum.
            const int hp = monster->GetHP(f), maximum = std::max(1, monster->GetMaxHP(f));
            std::string statuses;
            const auto add = [&](const StatusInstance& status) {
                // An instance without an asset holds no status and is skipped.
                if (status.StatusAsset) statuses += "  " + AssetName(f, status.StatusAsset.Id);
            };
            // Both components are used without a check, so every creature on battle must have
            // them.
            add(f.Get<ConditionStatus>(monsterRef)->Status);
            for (const StatusInstance& status : f.Resolve(f.Get<VolatileStatuses>(monsterRef)->Statuses)) add(status);
            const std::string name = PlainName(f, *monster);
            // The padding is worked out from the plain name, because the colour codes in Name
            // would count as width. A name of 5 characters gets 12 spaces; one of 17 or more gets
            // none.
            std::printf("  %s%*s %s %3d/%-3d HP  %2d/%-2d SP%s\n", Name(f, monsterRef).c_str(),
                        std::max(0, 17 - static_cast<int>(name.size())), "", Bar(hp, maximum).c_str(), hp, maximum,
                        monster->GetSP(f), monster->GetMaxSP(f), statuses.c_str());
        }
    }

    // Creatures come and go with timelines of their own.
    void TellSwitch(SimFrame& f, const EventOnSpawnTimeline& timeline) {
        // Only the end of the name counts, so a creature's own timeline matches whatever stands
        // before it.
        const std::string_view name = timeline.timelineName.View();
        const bool enters = name.ends_with("switch_in"), leaves = name.ends_with("switch_out");
        if (!enters && !leaves) return;
        for (const EntityRef monsterRef : timeline.targets) {
            const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
            // A creature that faints has a line of its own and isn't also called back.
            if (!monster || monster->Faint()) continue;
            const BattlePlayer* player = f.Get<BattlePlayer>(monster->BattlePlayerRef);
            // The owner opens the sentence already, so OwnName is used here; Name might say whose
            // creature it is a second time.
            Say(_users[player->Id] + (enters ? " sends " : " calls ") +
                Paint(OwnName(f, *monster), TeamColour(_userTeams[player->Id])) + (enters ? "." : " back."));
        }
    }

    // Each way in which a skill turns out otherwise than aimed is a step with a timeline.
    void TellFailure(SimFrame& f, EntityRef timelineRef) {
        ForStepOf<BattleStepMissAttack>(f, timelineRef, [&](const BattleStep& step, const BattleStepMissAttack& miss) {
            // Both kinds of miss share one step type; the path of the step's asset tells them
            // apart.
            const bool nobody = f.FindAsset(step.Asset)->Path == "StepMissAttackNoTarget";
            Say(Name(f, miss.SkillInstance.OwnerRef) + " uses " + AssetName(f, miss.SkillInstance.Asset.Id) +
                (nobody ? ", but nobody is there." : " and misses."));
        });
        ForStepOf<BattleStepPreventUseSkill>(f, timelineRef, [&](const BattleStep&, const auto& prevented) {
            const BattleStepSourceData& reason = prevented.TimelineStepState.SourceData;
            // The name is empty when no asset has this guid, and the sentence then ends without a
            // cause.
            const std::string cause = AssetName(f, reason.GetAssetGuid());
            // With a skill as the source, the sentence names that skill as unusable; any other
            // source is given in brackets as the reason.
            if (reason.Field() == BattleStepSourceData::SKILL)
                Say(Name(f, prevented.MonsterRef) + " can't use " + cause + " now.");
            else
                Say(Name(f, prevented.MonsterRef) + " is held back" + (cause.empty() ? "." : " (" + cause + ")."));
        });
        ForStepOf<BattleStepRedirectAttackState>(f, timelineRef, [&](const BattleStep&, const auto& redirected) {
            // Before a skill begins, it is not told yet what is taken.
            std::string text = "  " + Name(f, redirected.SourceMonsterRef) + " steps in and takes it.";
            // Kept texts are printed by TellSkill right after the sentence that names the skill.
            _toldSkill ? Say(text) : _afterSkill.push_back(std::move(text));
        });
        ForStepOf<BattleStepPreventFaint>(f, timelineRef, [&](const BattleStep&, const auto& prevented) {
            Say("  " + Name(f, prevented.MonsterRef) + " holds on.");
        });
        // Shared by the two defeat steps below, which keep their targets in fields of different
        // names.
        const auto tellDefeat = [&](ListPtr<EntityRef> targets, const BattleStepSourceData& reason) {
            const std::string cause = AssetName(f, reason.GetAssetGuid());
            for (const EntityRef target : f.Resolve(targets))
                Say("  " + Name(f, target) + " loses all HP" + (cause.empty() ? "." : " (" + cause + ")."));
        };
        ForStepOf<BattleStepDefeatMonsterState>(f, timelineRef, [&](const BattleStep&, const auto& defeat) {
            tellDefeat(defeat.Targets, defeat.TimelineStepState.SourceData);
        });
        ForStepOf<BattleStepDefeatMonsterWithStatState>(f, timelineRef, [&](const BattleStep&, const auto& defeat) {
            tellDefeat(defeat.SelectedTargets, defeat.TimelineStepState.SourceData);
        });
    }
    template <class State, class Tell>
    static void ForStepOf(SimFrame& f, EntityRef timelineRef, Tell tell) {
        // Goes through all steps of the type and keeps those that belong to the given timeline,
        // since a timeline has no list of its steps here.
        for (auto [stepRef, state, step] : f.Each<State, BattleStep>())
            if (state->TimelineStepState.TimelineRef == timelineRef) tell(*step, *state);
    }

    void TellSkill(SimFrame& f, const EventAnalyticsOnSkillEvent& use) {
        // Each hit of a skill starts anew.
        if (use.EventType != SkillEventType::Start || std::exchange(_toldSkill, true)) return;
        TellUse(f, use);
        // The exchange empties the list as it hands it over, so no remark is told again with the
        // next skill.
        for (const std::string& text : std::exchange(_afterSkill, {})) Say(text);
    }
    void TellUse(SimFrame& f, const EventAnalyticsOnSkillEvent& use) const {
        // The definition may be null; then the general sentence is used.
        const SkillAsset* skill = use.SourceData.GetSkillDefinition(f);
        if (skill && skill->Category() == SkillCategory::Rest) return Say(Name(f, use.MonsterRef) + " rests.");
        std::string targets;
        // Empty references and the user itself are left out. The first target follows "on" and the
        // others a comma: "A uses X on B, C."
        for (const EntityRef target : use.TargetRefs)
            if (target && target != use.MonsterRef) targets += (targets.empty() ? " on " : ", ") + Name(f, target);
        Say(Name(f, use.MonsterRef) + " uses " + AssetName(f, use.SourceData.Asset.Id) + targets + ".");
    }

    void TellHit(SimFrame& f, const EventOnAttackHit& hit) {
        std::string text = "  " + Name(f, hit.TargetRef) + " takes " + std::to_string(hit.Damage) + " damage";
        if (hit.IsCritical) text += ", a critical hit";
        // Effectiveness values outside these two pairs add nothing to the sentence.
        if (hit.Effectiveness == AttackEffectiveness::SuperEffective ||
            hit.Effectiveness == AttackEffectiveness::SuperNeutral)
            text += ", very effective";
        if (hit.Effectiveness == AttackEffectiveness::NotVeryEffective ||
            hit.Effectiveness == AttackEffectiveness::NeutralNotVery)
            text += ", not very effective";
        Say(text + ".");
    }

    // What has no cause belongs to every turn and is seen in its bars.
    template <class E>
    void TellAmount(SimFrame& f, const Event& event, const char* verb, const char* unit) {
        // The cast holds only if E is the type that the event's Id names; the cases in OnEvent
        // pair the two.
        const auto& change = static_cast<const E&>(event);
        // Applied is the amount that took effect, so a change that did nothing gives no line.
        if (change.Applied == 0 || change.SourceData.Field() == BattleStepSourceData::NONE) return;
        std::string cause = AssetName(f, change.SourceData.GetAssetGuid());
        if (!cause.empty()) cause = " (" + cause + ")";
        Say("  " + Name(f, change.MonsterRef) + " " + verb + " " + std::to_string(change.Applied) + " " + unit + cause +
            ".");
    }

    void TellStatus(SimFrame& f, const EventOnStatusEvent& change) {
        const std::string status = AssetName(f, change.Status.StatusAsset.Id);
        // Events other than these three give no line.
        if (change.EventType == StatusEventType::Start)
            Say("  " + Name(f, change.MonsterRef) + " gets " + status + ".");
        if (change.EventType == StatusEventType::End)
            Say("  " + Name(f, change.MonsterRef) + " is rid of " + status + ".");
        if (change.EventType == StatusEventType::Immune)
            Say("  " + Name(f, change.MonsterRef) + " is immune to " + status + ".");
    }

    std::string Name(SimFrame& f, EntityRef entity) const {
        const BattleMonster* monster = f.Get<BattleMonster>(entity);
        // Sentences may name an entity that isn't a creature or is gone, so this gives a word that
        // still fits.
        if (!monster) return "nobody";
        const BattleTeam* team = f.Get<BattleTeam>(monster->BattleTeamRef);
        return Paint(PlainName(f, *monster), TeamColour(team->Id));
    }
    // Tells whose it is when others have one of the kind, too.
    std::string PlainName(SimFrame& f, const BattleMonster& monster) const {
        // Creatures of all players are compared, not just those on battle. If two players have the
        // key "ember_fox", each one is called "A's Ember Fox" after its owner; one player's pair
        // doesn't count here.
        for (auto [otherRef, other] : f.Each<BattleMonster>())
            if (other->BattlePlayerRef != monster.BattlePlayerRef && other->Key == monster.Key)
                return _users[f.Get<BattlePlayer>(monster.BattlePlayerRef)->Id] + "'s " + OwnName(f, monster);
        return OwnName(f, monster);
    }
    // A player's second creature of a kind has a number.
    static std::string OwnName(SimFrame& f, const BattleMonster& monster) {
        int number = 1;
        // Each comparison adds 0 or 1: the number grows by one for every creature of the same
        // player and kind with a lower index. With indices 0 and 2, the first stays without a
        // number and the second gets 2.
        for (auto [otherRef, other] : f.Each<BattleMonster>())
            number += other->BattlePlayerRef == monster.BattlePlayerRef && other->Key == monster.Key &&
                      other->Index < monster.Index;
        return Title(monster.Key.View()) + (number > 1 ? " " + std::to_string(number) : "");
    }
    static std::string AssetName(SimFrame& f, int64_t guid) {
        // Callers take the empty text of an unknown guid as a sign to leave the cause out.
        const Asset* asset = f.FindAsset(guid);
        return asset ? Title(asset->Path, true) : "";
    }
    std::string Bar(int value, int maximum) const {
        constexpr int width = 20;
        // Rounded up, so a creature with any HP left shows at least one mark: 1 of 300 gives 319 /
        // 300 = 1, while 0 gives 299 / 300 = 0.
        const int full = (value * width + maximum - 1) / maximum;
        std::string bar;
        for (int i = 0; i < width; ++i) bar += _colours ? (i < full ? "█" : "░") : (i < full ? "#" : ".");
        // Green above half, yellow above a quarter, red below. The limits fall to the lower
        // colour: 50 of 100 is yellow and 25 is red. Multiplying instead of dividing keeps this
        // exact in whole numbers.
        return Paint(bar, value * 2 > maximum ? "32" : value * 4 > maximum ? "33" : "31");
    }
    // The text ends with a full reset, so painted text inside painted text would end the outer
    // colour early. Pass plain text.
    std::string Paint(const std::string& text, const char* code) const {
        return _colours ? "\x1b[" + std::string(code) + "m" + text + "\x1b[0m" : text;
    }
    static const char* TeamColour(int team) {
        static constexpr const char* colours[] = {"96", "95", "94", "93"};
        // From the fifth team on, the colours start over.
        return colours[team % 4];
    }
    static void Say(const std::string& text) { std::puts(text.c_str()); }

    bool _colours;
    std::vector<std::string> _users;  // by BattlePlayer::Id
    // Filled together with the users, so one index fits both lists.
    std::vector<int> _userTeams;
    int _toldTurn = -1;
    bool _toldSkill = false;  // the one being used
    // Remarks that came before their skill was announced, in the order they arrived.
    std::vector<std::string> _afterSkill;
};

}  // namespace

std::unique_ptr<Teller> MakeStoryTeller(bool colours) {
    return std::make_unique<StoryTeller>(colours);
}

}  // namespace Ostrels
