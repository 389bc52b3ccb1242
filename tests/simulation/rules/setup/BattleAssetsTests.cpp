/*
 * Turns a small inline JSON document into battle assets and looks them up by path in an asset
 * database. The type classes are initialised first, then GameData parses the text and
 * CreateDynamicAssets fills the database. The lookups after that cover assets wrapped from items,
 * defaults that no item asked for, and paths that must stay empty.
 */
#include "simulation/rules/setup/BattleAssets.h"

#include <gtest/gtest.h>

#include "simulation/data/DataAssets.h"
#include "simulation/data/GameData.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "tests/simulation/LogCapture.h"

namespace Ostrels {
namespace {

TEST(BattleAssetsTests, WrapsItemsAndCataloguesAndAddsDefaults) {
    DataTypeClasses classes;
    classes.Initialize();
    const LogCapture log;
    SimKit::AssetDatabase db;
    {
        // The GameData ends with this block, so the lookups below work on assets that have
        // outlived it.
        GameData data;
        data.Initialize(R"({"Accessories":[{"id":"hat","rarity":"a","attack":5}],"AbilityTargets":[],
            "Status":[{"id":"burn","type":"Condition"},{"id":"dizzy","type":"Volatile"}],
            "ElementalAffinities":[{"id":"fire","grass":"effective","water":"ineffective","ice":"normal"}]})");
        BattleAssets::CreateDynamicAssets(db, data);
    }
    // The type_identity argument lets T be deduced, as a lambda's template parameter is awkward to
    // name in a call.
    const auto find = [&]<class T>(std::type_identity<T>, std::string_view path) {
        return SimKit::AssetCast<T>(db.FindByPath(path));
    };

    const auto* hat = find(std::type_identity<AccessoryAsset>(), "accessory_hat");
    ASSERT_NE(hat, nullptr);
    EXPECT_EQ(hat->Id(), "hat");
    EXPECT_EQ(hat->GetValue().GetStat(StatType::Attack), 5);
    EXPECT_EQ(hat->GetValue().GetStat(StatType::Speed), 0);
    // Both paths begin with status_, but the item's type decides the asset class.
    EXPECT_NE(find(std::type_identity<ConditionAsset>(), "status_burn"), nullptr);
    EXPECT_NE(find(std::type_identity<VolatileAsset>(), "status_dizzy"), nullptr);

    for (const char* path : {"accessory_default", "trait_default", "stage_default", "element_default",
                             "tamerSkill_default", "tamer_default", "boosts_default", "AbilityTargets"})
        EXPECT_NE(db.FindByPath(path), nullptr) << path;
    EXPECT_EQ(find(std::type_identity<TamerAsset>(), "tamer_default")->GetValue().Rarity, "B");
    for (const char* path : {"abilities_asset", "skill_default", "battleConfiguration_default"})
        EXPECT_EQ(db.FindByPath(path), nullptr) << path;

    const auto* affinities = find(std::type_identity<ElementalAffinitiesAsset>(), "elementalAffinities_asset");
    ASSERT_NE(affinities, nullptr);
    EXPECT_EQ(affinities->GetAffinity("fire", "grass"), AttackEffectiveness::SuperEffective);
    EXPECT_EQ(affinities->GetAffinity("fire", "water"), AttackEffectiveness::NotVeryEffective);
    // No entry means Normal: wood is not in fire's row, and water has no row, so fire's
    // ineffective against water is not mirrored.
    EXPECT_EQ(affinities->GetAffinity("fire", "wood"), AttackEffectiveness::Normal);
    EXPECT_EQ(affinities->GetAffinity("water", "fire"), AttackEffectiveness::Normal);
}

}  // namespace
}  // namespace Ostrels
