/*
 * Checks the game's texts in every supported language and collects one line for each mistake. Two
 * sources are covered: a fixed table of terms, each followed by the places its text must keep, and
 * the names and descriptions of the items in the game data. Both checks read whatever language is
 * current, so the language is switched first, and the one from before is set again at the end. The
 * game data has to be loaded, because its fragments are dereferenced without asking.
 */
#include "apps/templates/RequiredTerms.h"

#include <algorithm>
#include <sstream>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/Localization.h"

namespace Ostrels {
namespace {

// Each with the places that its text keeps for values.
constexpr const char* Terms[] = {
    "Accessories/remove_accessory",
    "Accessories/remove_accessory_description",
    "BattleMessages/accessory_disabled {[NAME]}",
    "BattleMessages/battle_end_duration {[DURATION]}",
    "BattleMessages/boosts_removed",
    "BattleMessages/modify_skills_cooldown {[AMOUNT]}",
    "BattleMessages/skill_disabled_bench_faint",
    "BattleMessages/skill_disabled_cooldown",
    "BattleMessages/skill_disabled_sp",
    "BattleMessages/source_condition_counter {[ELEMENT]} {[STATUS_TYPE]}",
    "BattleMessages/source_ignores_boost {[BOOST_CATEGORY]} {[BOOST_STAT_TYPE]} {[SOURCE]}",
    "BattleMessages/source_mimic_tamer {[TAMER_SKILL]}",
    "BattleMessages/source_status_add {[SOURCE]} {[STATUS]}",
    "BattleMessages/source_status_over {[SOURCE]}",
    "BattleMessages/source_status_remove {[SOURCE]} {[STATUS]}",
    "BattlePass/claim_button",
    "BattlePass/claim_locked_button",
    "BattlePass/insufficient_currency_message {[CURRENCY]}",
    "BattlePass/insufficient_currency_title {[CURRENCY]}",
    "BattlePass/level_text",
    "BattleUI/base_stage",
    "BattleUI/confirm_switch",
    "BattleUI/monster_launches {[monsterName]}",
    "BattleUI/monster_use_skill {[monsterName]} {[skillName]}",
    "BattleUI/switch_ostrel_message {[remaining]}",
    "BattleUI/turn {[turnNumber]}",
    "Buttons/add",
    "Buttons/add_to_learnset",
    "Buttons/all",
    "Buttons/back",
    "Buttons/cancel",
    "Buttons/change",
    "Buttons/close",
    "Buttons/confirm",
    "Buttons/delete",
    "Buttons/deselect",
    "Buttons/edit",
    "Buttons/no",
    "Buttons/ok",
    "Buttons/remove",
    "Buttons/save",
    "Buttons/select",
    "Buttons/upgrade",
    "Buttons/yes",
    "Errors/client_default_reset_message",
    "Errors/client_socket_error_message",
    "Errors/client_unauthorized_message",
    "Errors/client_user_initialization_message",
    "Errors/error_burning_item",
    "Errors/error_buying_item",
    "Errors/error_exchange",
    "Errors/error_failed_start_practice",
    "Errors/error_learning_skill",
    "Errors/error_unclear_answer",
    "Errors/error_username_empty",
    "Errors/gamedata_invalid_data_message",
    "Errors/gamedata_invalid_schema_message",
    "Errors/gamedata_missing_url_message",
    "Errors/gamedata_remote_config_message",
    "Errors/gamedata_request_error_message",
    "Errors/gamedata_server_unavailable_message",
    "Errors/matchmaking_code_taken",
    "Errors/matchmaking_error",
    "Errors/matchmaking_new_gamedata",
    "Errors/user_failed_open_login_url",
    "Errors/user_failed_request_login_token",
    "Errors/user_failed_validate_login_token",
    "Errors/user_init_failed_message",
    "Errors/user_login_token_expired",
    "Errors/user_request_timeout_message",
    "Gacha/button_draw {0}",
    "Gacha/click_to_continue",
    "Gacha/milestone_box_already_opened",
    "Gacha/milestones_accumulatedDraws {0}",
    "Gacha/milestones_countdownText",
    "Gacha/milestones_drawsTarget {0}",
    "Gacha/milestones_title",
    "Gacha/popup_msg_notEnoughCurrency",
    "Gacha/popup_title_notEnoughCurrency",
    "General/condition",
    "General/copies {[quantity]}",
    "General/critical",
    "General/skill",
    "Hub/error_on_login",
    "Hub/nickname_rule",
    "Hub/no_season",
    "Hub/placeholder_nickname",
    "Hub/update_nickname",
    "Inventory/destroy_popup_description {[consumable]} {[quantity]}",
    "Inventory/destroy_popup_title {[itemName]}",
    "Inventory/destroy_selected_popup_description",
    "Inventory/learn_popup_description {[monster]}",
    "Inventory/learn_popup_title {[itemName]}",
    "Inventory/select_to_burn",
    "Inventory/selected_plural {[AMOUNT]}",
    "Inventory/selected_singular {[AMOUNT]}",
    "ItemPackages/get_amount_from {[AMOUNT]}",
    "ItemPackages/get_many_from",
    "Items/duplicated",
    "Leaderboard/in_placements",
    "Leaderboard/score_points {[points]}",
    "Matchmaking/cancel_search_button",
    "Matchmaking/seconds_left {[seconds]}",
    "Missions/button_claim",
    "Missions/button_completed",
    "Missions/completed_missions",
    "Missions/description",
    "Missions/exp {0}",
    "Missions/title",
    "MyTeam/placeholder_update_team_name",
    "MyTeam/popup_msg_invalidpreset",
    "MyTeam/popup_title_invalidpreset",
    "MyTeam/title_update_team_name",
    "Shop/account_limit {[COUNT]}",
    "Shop/exchange_successful",
    "Shop/free",
    "Shop/limit_reached",
    "Shop/not_enough {[CURRENCY]}",
    "Shop/sold_out",
    "Stats/elements",
    "Stats/none",
    "TrainingCenter/contract",
    "TrainingCenter/count_presets_created {[PRESETCOUNT]}",
    "TrainingCenter/create_preset",
    "TrainingCenter/error_min_count_skill",
    "TrainingCenter/own_look",
    "TrainingCenter/preset_number {[number]}",
    "TrainingCenter/presets",
    "TrainingCenter/remove_skill",
    "TrainingCenter/rename_placeholder",
    "TrainingCenter/rename_title",
    "TrainingCenter/title",
    "Tutorial/welcome_animation_text_10",
};

// Takes a row apart at its blanks: the first word is the term, each further word a place.
// "BattleUI/turn {[turnNumber]}" gives the term "BattleUI/turn" and one place. A place with a
// blank inside would therefore be read as two.
void Check(const char* row, const std::string& language, std::vector<std::string>& problems) {
    std::istringstream words(row);
    std::string term, place;
    words >> term;
    const std::string text = Core::Localization()->GetTranslation(term, false);
    const std::string where = "texts: \"" + term + "\" in " + language;
    // Ends here for a missing text, so that its places are not reported one by one as well.
    if (text.empty()) return problems.push_back(where + " is missing");
    // Found places are cut out of this copy; the text itself stays whole for the message below.
    std::string rest = text;
    while (words >> place) {
        // Each word of the row uses up one occurrence. A place that stands twice in the text has
        // to stand twice in its row too, or the second one is left over and reported below.
        const size_t at = rest.find(place);
        if (at == std::string::npos) problems.push_back(where + " has no " + place);
        if (at != std::string::npos) rest.erase(at, place.size());
    }
    // What is left now is not in the row. If the text for "BattleUI/turn {[turnNumber]}" reads
    // "Turn {[turn]}", it is reported twice: once because {[turnNumber]} is not in it, and once
    // because {[turn]} remains. Upper and lower case count.
    if (rest.find("{[") != std::string::npos || rest.find("{0}") != std::string::npos)
        problems.push_back(where + " has a place that nothing fills: " + text);
}

/// What a player would see of the text that should not be there; nothing when it is sound.
std::string FindFlaw(const std::string& text) {
    if (text.empty()) return "is empty";
    // Takes an unsigned char because isalnum is undefined for negative values, which the bytes of
    // letters beyond ASCII can have where char is signed.
    const auto isOfTerm = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '/'; };
    // A bare term has a slash and otherwise nothing but letters, digits and underscores.
    // "Skills/fire_ball" is caught, while "5 HP/turn" passes because of its blanks.
    if (text.find('/') != std::string::npos && std::ranges::all_of(text, isOfTerm)) return "shows its term";
    // No row tells here which places are allowed, so each one counts as a flaw, unlike in the
    // check of the table.
    if (text.find("{[") != std::string::npos || text.find("{0}") != std::string::npos)
        return "has a place that nothing fills";
    // Empty means sound; the caller reports whatever else comes back.
    return "";
}

/// The texts of everything that the game data name, made as the game makes them.
class GameDataTexts {
public:
    // Keeps references only, so the language and the list have to outlive the object. FindProblems
    // uses it as a temporary within one statement, where both do.
    GameDataTexts(const std::string& language, std::vector<std::string>& problems)
        : _language(language), _problems(problems) {}

    // Names for each fragment the functions that make its texts. A new kind of game data needs a
    // line here, or its texts go unchecked.
    void Check() {
        using namespace LocalizationKeys;
        // Turns a term into a function that makes an item's text from its id. That function refers
        // to the term instead of copying it, so use it inside the CheckAll call it is made for and
        // don't store it.
        const auto byId = [](const Term& term) { return [&term](const auto& item) { return term(item.Id()); }; };
        // The same for terms whose key is the id with an ending: with "_start", an item "burn"
        // asks for "burn_start". It refers to its term in the same way.
        const auto after = [](const Term& term, const char* suffix) {
            return [&term, suffix](const auto& item) { return term(item.Id() + suffix); };
        };
        const auto name = [](const auto& item) { return item.GetName(); };
        const auto description = [](const auto& item) { return item.GetDescription(); };
        CheckAll<ItemsData>(name, description);
        // Packages have Name and Description instead of GetName and GetDescription, so the two
        // shared lambdas don't fit them.
        CheckAll<ItemPackagesData>([](const auto& package) { return package.Name(); },
                                   [](const auto& package) { return package.Description(); });
        CheckAll<AbilitiesData>([](const auto& ability) { return SkillExt::GetName(ability); },
                                [](const auto& ability) { return SkillExt::GetDescription(ability); });
        CheckAll<MonstersData>(byId(GetMonsterTranslation), byId(GetMonsterDescription));
        CheckAll<SkillsData>(byId(GetSkillTranslation), byId(GetSkillDescription));
        CheckAll<AccessoriesData>(byId(GetAccessoryTranslation), byId(GetAccessoryDescription));
        CheckAll<TamersData>(byId(GetTamerName), byId(GetTamerDescription));
        CheckAll<TamerSkillsData>(byId(GetTamerSkillTranslation), byId(GetTamerSkillDescription));
        CheckAll<SkinsData>(byId(GetSkinTranslation), byId(GetSkinDescription));
        // Five texts for each status: besides name and description, the battle messages for its
        // start, its end and immunity to it.
        CheckAll<StatusesData>(byId(GetStatusTranslation), byId(GetStatusDescription),
                               after(GetBattleMessageTranslation, "_start"), after(GetBattleMessageTranslation, "_end"),
                               after(GetBattleMessageTranslation, "_immune"));
        // A stage's description comes from the same term as its name, with an ending added to the
        // id.
        CheckAll<StagesData>(byId(GetStageTranslation), after(GetStageTranslation, "_description"));
        // Only a name is asked for here. Adding a second function to such a line makes that text
        // required for each item.
        CheckAll<TraitsData>(byId(GetTraitTranslation));
        CheckAll<ElementsData>(byId(GetElementTranslation));
        CheckAll<GachasData>(byId(GetGachaName), byId(GetGachaDescription));
        CheckAll<RanksData>(byId(GetRankTranslation), byId(GetRankRewardTranslation));
        CheckAll<PracticeBattleBotsData>(byId(GetPracticeBotName));
    }

private:
    // The caller names the fragment, and the compiler deduces the text functions, so a line can
    // have any number of them.
    template <class Fragment, class... Texts>
    void CheckAll(const Texts&... texts) {
        const Fragment& fragment = *GameCore::GameData()->Fragment<Fragment>();
        // The fold over the comma calls the functions from left to right for one item before it
        // goes on to the next. Problems of one item therefore stand together, in the order in
        // which its functions were given.
        for (const auto& item : fragment.Items()) (Check(fragment, item->Id(), texts(*item)), ...);
    }
    // Reports the fragment, the item's id, the language and the text itself, since an id alone may
    // occur in several fragments.
    void Check(const IGameDataFragment& fragment, const std::string& id, const std::string& text) {
        const std::string flaw = FindFlaw(text);
        if (flaw.empty()) return;
        _problems.push_back("texts: " + std::string(fragment.GetName()) + " / " + id + " in " + _language + ": \"" +
                            text + "\" " + flaw);
    }

    const std::string& _language;
    std::vector<std::string>& _problems;
};

}  // namespace

// Changes the language of the running game while it works, so anything that reads texts during the
// call sees the language being checked.
std::vector<std::string> RequiredTerms::FindProblems() {
    Localization& localization = *Core::Localization();
    // A copy, because ChangeLanguage in the loop replaces what is current.
    const std::string before = localization.GetCurrentLanguage();
    std::vector<std::string> problems;
    for (const std::string& language : localization.GetSupportedLanguages(false)) {
        // Has to come before both checks: they are told the language only for their messages and
        // read the texts from the current one.
        localization.ChangeLanguage(language);
        for (const char* const row : Terms) Check(row, language, problems);
        GameDataTexts(language, problems).Check();
    }
    localization.ChangeLanguage(before);
    return problems;
}

}  // namespace Ostrels
