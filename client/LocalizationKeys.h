// The terms of the game's texts, to be called like functions:
//
//     LocalizationKeys::GetSkillTranslation(skillKey)
//     LocalizationKeys::GetTurnTranslation({"turnNumber", "3"})
//
// A key goes into its term as it is. A term without a translation stands for itself, unless said otherwise. Values fill
// the placeholders {[Key]} of a text.
#pragma once
#include <cstdint>
#include <span>
#include <string>

#include "framework/ui/Localization.h"
#include "simulation/data/EnumWords.h"

namespace Ostrels::LocalizationKeys {

using LocKeyValue = Localization::LocKeyValue;
using LocKeyValues = std::span<const LocKeyValue>;

// Any term as a whole, such as "Inventory/select_to_burn".
std::string GetTranslation(const std::string& term);
// Fills one placeholder: with {"turnNumber", "3"}, the text "Turn {[turnNumber]}" reads "Turn 3".
// It passes the value on as a span of length one.
std::string GetTranslation(const std::string& term, const LocKeyValue& value);
// The span only views the values, so they must live until the call returns.
std::string GetTranslation(const std::string& term, LocKeyValues values);
/// Nothing in place of a term without a translation, if asked for.
std::string GetTranslation(const std::string& term, std::same_as<bool> auto returnTermOnNotFound);
// Empty as well while there is no localization module. Callers test for the empty string to choose
// a substitute, as GetLanguageName does with the language's own code.
std::string GetTranslationOrNothing(const std::string& term);
/// False, and the term, when there is no translation.
bool TryGetTranslation(const std::string& term, std::string& translation);

/// The texts of all keys of one kind. A thing whose name has a plural of its own has it under the key with "_many".
struct Term {
    // Joined to the key with nothing in between, so it has to bring its own slash or underscore,
    // as "Items/" and "Items/category_" do. The pointer is kept, not the text, hence string
    // literals.
    const char* Prefix;
    // Empty by default, so a kind that needs no ending is written with its prefix alone.
    const char* Suffix = "";

    // The bare term without a lookup, for callers that extend it or have to tell a missing text
    // from a found one. GetMonsterDescription.For("ember") is "Monsters/ember_description".
    std::string For(const std::string& key) const { return Prefix + key + Suffix; }
    std::string operator()(const std::string& key) const { return GetTranslation(For(key)); }
    // The value fills a placeholder in the text found; it takes no part in building the term.
    std::string operator()(const std::string& key, const LocKeyValue& value) const {
        return GetTranslation(For(key), value);
    }
    std::string operator()(const std::string& key, LocKeyValues values) const {
        return GetTranslation(For(key), values);
    }
    // Takes a real bool and nothing that merely converts to one. With a plain bool parameter, a
    // string literal given as second argument would convert to true and be accepted silently.
    std::string operator()(const std::string& key, std::same_as<bool> auto returnTermOnNotFound) const {
        return GetTranslation(For(key), returnTermOnNotFound);
    }
};

// The operator for stats would hide those of Term, so the using line brings them back. A stat can
// thus be named by its enum value or by its key.
struct StatTerm : Term {
    using Term::operator();
    // The explicit string selects Term's operator for keys, so this one does not call itself.
    std::string operator()(StatType stat) const { return (*this)(std::string(GetKey(stat))); }
};

/// One text.
struct FixedTerm {
    // The complete term, prefix included. No key is added to it.
    const char* Whole;

    std::string operator()() const { return GetTranslation(Whole); }
    std::string operator()(const LocKeyValue& value) const { return GetTranslation(Whole, value); }
    // For texts with more than one placeholder, such as GetUseSkillTranslation, which needs
    // monsterName and skillName in the same call.
    std::string operator()(LocKeyValues values) const { return GetTranslation(Whole, values); }
};

// The battle. Callers give the values named.
inline constexpr Term GetBattleUITranslation{"BattleUI/"};
inline constexpr FixedTerm GetUseSkillTranslation{"BattleUI/monster_use_skill"};          // monsterName, skillName
inline constexpr FixedTerm GetTurnTranslation{"BattleUI/turn"};                           // turnNumber
inline constexpr FixedTerm GetSwitchOstrelTranslation{"BattleUI/switch_ostrel_message"};  // remaining
inline constexpr Term GetBattleMessageTranslation{"BattleMessages/"};
inline constexpr Term GetBattleRewardTranslation{"ItemRewards/"};
inline constexpr Term GetGeneralTranslation{"General/"};

// Buttons and errors
inline constexpr Term GetButtonTranslation{"Buttons/"};
// The same term as GetButtonTranslation("save"). Whoever renames such a term has to change it here
// and wherever its key is passed to the general form.
inline constexpr FixedTerm GetSaveButtonTranslation{"Buttons/save"};
inline constexpr FixedTerm GetCancelButtonTranslation{"Buttons/cancel"};
inline constexpr FixedTerm GetCloseButtonTranslation{"Buttons/close"};
inline constexpr FixedTerm GetBackButtonTranslation{"Buttons/back"};
inline constexpr FixedTerm GetConfirmButtonTranslation{"Buttons/confirm"};
inline constexpr FixedTerm GetOkButtonTranslation{"Buttons/ok"};
inline constexpr FixedTerm GetYesButtonTranslation{"Buttons/yes"};
inline constexpr FixedTerm GetNoButtonTranslation{"Buttons/no"};
inline constexpr FixedTerm GetDeleteButtonTranslation{"Buttons/delete"};
inline constexpr FixedTerm GetEditButtonTranslation{"Buttons/edit"};
inline constexpr FixedTerm GetAddButtonTranslation{"Buttons/add"};
inline constexpr FixedTerm GetRemoveButtonTranslation{"Buttons/remove"};
inline constexpr FixedTerm GetSelectButtonTranslation{"Buttons/select"};
inline constexpr FixedTerm GetDeselectButtonTranslation{"Buttons/deselect"};
inline constexpr FixedTerm GetUpgradeButtonTranslation{"Buttons/upgrade"};
inline constexpr FixedTerm GetChangeButtonTranslation{"Buttons/change"};
inline constexpr Term GetErrorTranslation{"Errors/"};
// These share the prefix of GetErrorTranslation, so an error key "gamedata_invalid_data_message"
// leads to this text as well.
inline constexpr FixedTerm GetGameDataInvalidData{"Errors/gamedata_invalid_data_message"};
inline constexpr FixedTerm GetGameDataRemoteConfigError{"Errors/gamedata_remote_config_message"};
inline constexpr FixedTerm GetGameDataMissingURL{"Errors/gamedata_missing_url_message"};
inline constexpr FixedTerm GetGameDataRequestError{"Errors/gamedata_request_error_message"};
inline constexpr FixedTerm GetGameDataServerUnavailableError{"Errors/gamedata_server_unavailable_message"};
inline constexpr FixedTerm GetGameDataInvalidSchema{"Errors/gamedata_invalid_schema_message"};
inline constexpr FixedTerm GetUserInitializationError{"Errors/user_init_failed_message"};
inline constexpr FixedTerm GetUserRequestTimeoutError{"Errors/user_request_timeout_message"};

// What the game consists of
inline constexpr Term GetMonsterTranslation{"Monsters/"};
// Name and description differ by the ending alone: "Monsters/ember" and
// "Monsters/ember_description". A key that itself ended in "_description" would run into another's
// text.
inline constexpr Term GetMonsterDescription{"Monsters/", "_description"};
inline constexpr Term GetSkillTranslation{"Skills/"};
inline constexpr Term GetSkillDescription{"Skills/", "_description"};
inline constexpr Term GetTamerSkillTranslation{"TamerSkills/"};
inline constexpr Term GetTamerSkillDescription{"TamerSkills/", "_description"};
inline constexpr Term GetTamerName{"Tamers/"};
inline constexpr Term GetTamerDescription{"Tamers/", "_description"};
inline constexpr Term GetAccessoryTranslation{"Accessories/"};
inline constexpr Term GetAccessoryDescription{"Accessories/", "_description"};
inline constexpr Term GetStatusTranslation{"Status/"};
inline constexpr Term GetStatusDescription{"Status/", "_description"};
inline constexpr Term GetItemName{"Items/"};
inline constexpr Term GetItemDescription{"Items/", "_description"};
inline constexpr Term GetCurrencyTranslation{"Currencies/"};
inline constexpr Term GetCurrencyDescription{"Currencies/", "_description"};
inline constexpr Term GetAvatarTranslation{"Avatars/"};
inline constexpr Term GetAvatarDescription{"Avatars/", "_description"};
inline constexpr Term GetSkinTranslation{"Skins/"};
inline constexpr Term GetSkinDescription{"Skins/", "_description"};
// Lies within the terms of GetItemName: the category "food" has "Items/category_food", which an
// item with the key "category_food" would share.
inline constexpr Term GetItemCategoryName{"Items/category_"};
inline constexpr Term GetStageTranslation{"Stages/"};
inline constexpr Term GetTraitTranslation{"Traits/"};
inline constexpr Term GetBoostTranslation{"Boosts/"};
inline constexpr Term GetElementTranslation{"Elements/"};
// The inner braces initialize the base Term, the outer ones StatTerm itself.
inline constexpr StatTerm GetStatTranslation{{"Stats/"}};
inline constexpr Term GetAbilityTranslation{"Abilities/"};
inline constexpr Term GetAbilityTargetTranslation{"AbilityTargets/"};
inline constexpr Term GetPracticeBotName{"PracticeBots/"};
inline constexpr Term GetMatchmakingTranslation{"Matchmaking/"};

// The menus
inline constexpr Term GetHubTranslation{"Hub/"};
// Has the same prefix as GetHubTranslation, so keys of both must differ unless they mean the same
// text.
inline constexpr Term GetLoginTranslation{"Hub/"};
inline constexpr Term GetLeaderboardTranslation{"Leaderboard/"};
inline constexpr FixedTerm GetPlayerScorePointsTranslation{"Leaderboard/score_points"};  // points
inline constexpr Term GetRankTranslation{"Leaderboard/rank_"};
// The key stands in the middle: rank "3" gives "Leaderboard/rank_3_reward", beside
// "Leaderboard/rank_3" for its name.
inline constexpr Term GetRankRewardTranslation{"Leaderboard/rank_", "_reward"};
inline constexpr Term GetGachaTranslation{"Gacha/"};
inline constexpr Term GetGachaName{"Gacha/", "_name"};
inline constexpr Term GetGachaDescription{"Gacha/", "_description"};
inline constexpr FixedTerm GetGachaMilestonesTitle{"Gacha/milestones_title"};
inline constexpr FixedTerm GetGachaDrawsCount{"Gacha/milestones_accumulatedDraws"};
inline constexpr FixedTerm GetGachaMilestoneDrawsTarget{"Gacha/milestones_drawsTarget"};
inline constexpr FixedTerm GetGachaMilestoneCountdown{"Gacha/milestones_countdownText"};
inline constexpr FixedTerm GetGachaNotEnoughCurrencyTitle{"Gacha/popup_title_notEnoughCurrency"};
inline constexpr FixedTerm GetGachaNotEnoughCurrencyMessage{"Gacha/popup_msg_notEnoughCurrency"};
inline constexpr Term GetShopTranslation{"Shop/"};
// Needs to stay without a suffix, because TryGetItemPackageDescription appends "_description" to
// the finished term.
inline constexpr Term GetItemPackageTranslation{"ItemPackages/"};
inline constexpr Term GetBattlePassTranslation{"BattlePass/"};
inline constexpr Term GetMissionsTranslation{"Missions/"};
// Shares its prefix with the missions, so GetMissionsTranslation("title") finds this text.
inline constexpr FixedTerm GetMissionsTitle{"Missions/title"};
inline constexpr FixedTerm GetMissionsDescription{"Missions/description"};
inline constexpr Term GetMissionName{"Missions/", "_name"};
inline constexpr Term GetMyTeamTranslation{"MyTeam/"};
inline constexpr Term GetMyTeamPopUpTitle{"MyTeam/popup_title_"};
inline constexpr Term GetMyTeamPopUpMessage{"MyTeam/popup_msg_"};
inline constexpr Term GetTrainingCenterTranslation{"TrainingCenter/"};
inline constexpr FixedTerm GetTrainingCenterScreenTitle{"TrainingCenter/title"};
inline constexpr FixedTerm GetPresetsCreated{"TrainingCenter/count_presets_created"};
inline constexpr Term GetTrainingCenterPopUpTitle{"TrainingCenter/popup_title_"};
inline constexpr Term GetTrainingCenterPopUpMessage{"TrainingCenter/popup_msg_"};
inline constexpr Term GetTutorialTranslation{"Tutorial/"};

/// As its speakers call it.
std::string GetLanguageName(const std::string& language);
/// The amount takes the place of {0}.
std::string FillNumber(std::string text, int32_t amount);
// Fills the text of "Gacha/button_draw". If that has no translation, the term comes back
// unchanged, as it holds no {0}.
std::string GetGachaDrawButton(int32_t amount);
/// "3 Lantern Tickets".
std::string GetAmountOf(const Term& names, const std::string& key, int64_t amount);

// On false, translation is overwritten all the same and holds the full term, such as
// "ItemPackages/starter".
bool TryGetItemPackageTranslation(const std::string& key, std::string& translation);
bool TryGetItemPackageDescription(const std::string& key, std::string& translation);

// Nothing when there is no translation.
std::string GetLongDescriptionName(const std::string& missionId);
std::string GetShortDescriptionName(const std::string& missionId);

// Declared further up because Term's operator calls it. Neither std::string nor bool would lead
// the lookup into this namespace later, so the earlier declaration has to stay.
std::string GetTranslation(const std::string& term, std::same_as<bool> auto returnTermOnNotFound) {
    return returnTermOnNotFound ? GetTranslation(term) : GetTranslationOrNothing(term);
}

}  // namespace Ostrels::LocalizationKeys
