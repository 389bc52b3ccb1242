// Names and descriptions of abilities. A description is a text with placeholders, filled from the ability's arguments.
#include <cstdlib>
#include <string>

#include "client/LocalizationKeys.h"
#include "client/TextColors.h"
#include "client/state/gamedata/Extensions.h"

namespace Ostrels {
namespace {

using Common::JsonNode;
using LocalizationKeys::LocKeyValue;
using Values = std::vector<LocKeyValue>;

constexpr const char* Positive = "ability_positive";
constexpr const char* Negative = "ability_negative";
constexpr const char* Status = "ability_status";

// The size is in percent: 100 is the normal size, and callers pass 110 or 150 to make a part stand
// out.
std::string Coloured(const std::string& text, const char* colorId, int32_t size) {
    return TextColors::GetTextWitColorAndPercentageSize(text, colorId, size, {0, 0, 0, 0});
}

/// What the texts of one class of abilities need.
struct Description {
    // Follows the ability's key and so chooses between variants of its text.
    std::string Suffix;
    // The names have to match the placeholders in the translated texts.
    Values Placeholders;
};

bool IsPercentage(const JsonNode& data, const char* argument) {
    return data.GetText(argument) == GetKey(NumericValueMode::Percentage);
}
std::string Number(const JsonNode& data, const char* argument) {
    return std::to_string(data.GetInt(argument));
}

// If arg2 is set, a separate text ending in "_max" is used and no amount is filled in; otherwise
// arg1 is the amount. Gaining and removing share this and differ only in colour.
Description DescribeSp(const JsonNode& data, const char* colorId) {
    if (data.GetBool("arg2")) return {"_max", {}};
    return {"", {{"AMOUNT", Coloured(Number(data, "arg1"), colorId, 100)}}};
}

// arg3 tells the unit and arg4 the amount: 25 becomes "25%" for a percentage and "25" otherwise.
Description DescribeHeal(const JsonNode& data) {
    const std::string unit = IsPercentage(data, "arg3") ? "%" : "";
    return {"", {{"AMOUNT", Coloured(Number(data, "arg4") + unit, Positive, 100)}}};
}

// The status id becomes the suffix, so each status needs a text of its own.
Description DescribeStatus(const JsonNode& data) {
    const std::string status = data.GetText("arg1");
    // The data gives one duration.
    return {"_" + status,
            {{"STATUS", Coloured(LocalizationKeys::GetStatusTranslation(status), Status, 110)},
             {"DURATION", Number(data, "arg2")}}};
}

// The sign chooses both the text and the colour. An amount of -2 takes the "_negative" text and
// shows a large "-" followed by "2" and the name of the stat. The sign is drawn separately, hence
// the absolute value. Zero counts as positive.
Description DescribeBoost(const JsonNode& data) {
    const int32_t amount = data.GetInt("arg2");
    const char* const color = amount < 0 ? Negative : Positive;
    return {amount < 0 ? "_negative" : "_positive",
            {{"STAT", Coloured(amount < 0 ? "-" : "+", color, 150) +
                          Coloured(std::to_string(std::abs(amount)), color, 100) + " " +
                          Coloured(LocalizationKeys::GetStatTranslation(data.GetText("arg1")), color, 100)}}};
}

// arg1 is the power gained and arg3 the HP amount; arg2 tells the unit of arg3 only.
Description DescribeRecoil(const JsonNode& data) {
    const std::string unit = IsPercentage(data, "arg2") ? "%" : "";
    return {"",
            {{"POWER_AMOUNT", Coloured("+" + Number(data, "arg1"), Positive, 110)},
             {"HP_AMOUNT", Coloured(Number(data, "arg3") + unit, Negative, 110)}}};
}

Description DescribeTrick(const JsonNode& data) {
    return {"",
            {{"CRIT_CHANCE", Coloured(Number(data, "arg1") + "%", Positive, 110)},
             {"MISS_CHANCE", Coloured(Number(data, "arg2") + "%", Negative, 110)}}};
}

// arg3 tells how to read arg4. With 50 in arg4, a percentage gives "50%" and a plain value "50".
// For other modes the number is dropped, and the placeholder is filled with nothing rather than
// with colour markup around an empty text.
Description DescribeDamage(const JsonNode& data) {
    std::string amount = Number(data, "arg4");
    if (IsPercentage(data, "arg3")) {
        amount += "%";
    } else if (data.GetText("arg3") != GetKey(NumericValueMode::Value)) {
        amount.clear();
    }
    return {"", {{"AMOUNT", amount.empty() ? "" : Coloured(amount, Negative, 110)}}};
}

/// One number, with something before and after it.
template <const char* Before, const char* After>
Description DescribeAmount(const JsonNode& data) {
    // With 2 in arg1, Times in front gives "x2" and Percent behind gives "2%".
    return {"", {{"AMOUNT", Coloured(Before + Number(data, "arg1") + After, Positive, 110)}}};
}
// The bare number without colour, under the placeholder name given as the template argument.
template <const char* Name>
Description DescribePlainly(const JsonNode& data) {
    return {"", {{Name, Number(data, "arg1")}}};
}

// These are named arrays because a string literal can't be a template argument itself.
constexpr char Nothing[] = "";
constexpr char Percent[] = "%";
constexpr char Times[] = "x";
constexpr char Amount[] = "AMOUNT";
constexpr char Count[] = "COUNT";

// Describe is a plain function pointer, so a lambda in the table must not capture anything.
struct Row {
    std::string_view Type;
    Description (*Describe)(const JsonNode& data);
};
// Connects the "type" in an ability's data with the function that reads its arguments. The meaning
// of arg1 to arg4 differs from type to type, so a new type needs its own row. Without one, its
// texts get neither suffix nor placeholders.
constexpr Row Rows[] = {
    {"RecoverSp", [](const JsonNode& data) { return DescribeSp(data, Positive); }},
    {"RecoverHp", DescribeHeal},
    {"AddStatus", DescribeStatus},
    {"AddBoost", DescribeBoost},
    {"Piercing", DescribePlainly<Amount>},
    {"Quickness", DescribeAmount<Nothing, Nothing>},
    {"Recoil", DescribeRecoil},
    {"RevengeRush", DescribeAmount<Times, Nothing>},
    {"TrickstersBlow", DescribeTrick},
    {"Vampirism", DescribeAmount<Nothing, Percent>},
    {"Disarm", DescribePlainly<Count>},
    {"Avenger", DescribeAmount<Nothing, Percent>},
    {"RemoveSp", [](const JsonNode& data) { return DescribeSp(data, Negative); }},
    {"DealDamage", DescribeDamage},
};

// Abilities without data match no row, so the data is dereferenced only where it exists.
Description Describe(const AbilityData& ability) {
    const std::string type = ability.Data() ? ability.Data()->GetText("type") : "";
    for (const Row& row : Rows) {
        if (row.Type == type) return row.Describe(*ability.Data());
    }
    return {};
}

}  // namespace

std::string SkillExt::GetName(const SkillData& skill) {
    return LocalizationKeys::GetSkillTranslation(skill.Id());
}

// Power 40 gives "40" for one hit and "40×3" for three. Without a positive power the text is
// empty.
std::string SkillExt::GetPowerText(int32_t basePower, int32_t hits) {
    if (basePower <= 0) return {};
    return std::to_string(basePower) + (hits > 1 ? "×" + std::to_string(hits) : "");
}

std::string SkillExt::GetName(const AbilityData& ability) {
    const std::string type = ability.Data() ? ability.Data()->GetText("type") : "";
    // Only these two types have names that differ by variant. DescribeSp may also return a suffix,
    // but that one belongs to descriptions and must not get into the key of the name.
    const bool hasVariants = type == "AddBoost" || type == "AddStatus";
    return LocalizationKeys::GetAbilityTranslation(ability.Key() + (hasVariants ? Describe(ability).Suffix : ""));
}

// Builds the key in a fixed order: ability key, suffix, "_description" and, for damage, the
// measure. Key "k" with measure "m" gives "k_description_m".
std::string SkillExt::GetDescription(const AbilityData& ability) {
    const Description description = Describe(ability);
    std::string key = ability.Key() + description.Suffix + "_description";
    // What the damage is measured by tells its own story.
    if (ability.Data() && ability.Data()->GetText("type") == "DealDamage") {
        const std::string measure = ability.Data()->GetText("arg2");
        if (!measure.empty()) key += "_" + measure;
    }
    return LocalizationKeys::GetAbilityTranslation(key, description.Placeholders);
}

}  // namespace Ostrels
