/*
 * Builds the entities of a battle from its BattleSetup and binds players to them. Each update
 * first tries to build: configuration, step assets, stages, then teams with their users and
 * monsters, until a marker entity says that it is done. Player data that arrives becomes an
 * assignment entity, which the next update turns into a binding and a connection event. That event
 * waits for its cooldown, may ask for a checksum and is then destroyed.
 */
#include "simulation/rules/setup/BattleInitializationSystem.h"

#include "simulation/data/DataAssets.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/bot/BotAsset.h"
#include "simulation/rules/setup/BattleSetup.h"
#include "simulation/rules/steps/BattleStepAsset.h"

namespace Ostrels {

namespace {

// Keeps the reference when there is such an asset; tells the log otherwise.
template <class T, uint32_t Seed>
bool Find(SimFrame& f, AssetRef<T, Seed>& reference, const std::string& path, const std::string& error) {
    // On a miss the reference keeps its former value, so callers must look at the result before
    // they use it.
    const T* asset = f.FindAssetByPath<T>(path);
    if (asset)
        reference = asset;
    else
        Log::Error(error);
    return asset != nullptr;
}

// The asset of an item, or the default one of its kind.
template <class T>
const T* FindOrDefault(SimFrame& f, const std::string& prefix, const std::string& id, std::string_view kind) {
    // An empty id asks for the default at once: the prefix "tamer_" gives "tamer_default". An
    // unknown id is logged first and then replaced by the default, which can still be null.
    const std::string path = prefix + (id.empty() ? "default" : id);
    if (const T* asset = f.FindAssetByPath<T>(path)) return asset;
    Log::Error(std::string(kind) + " " + path + " not found");
    return f.FindAssetByPath<T>(prefix + "default");
}

// The order of the chain matters: damage and boost paths are read from the battle configuration,
// which the first lookup has to set. As && stops at the first failure, they are not read without
// it. A later attempt gets the same singleton again and repeats the lookups.
bool FindConfiguration(SimFrame& f, const BattleSetup& setup) {
    BattleConfig& config = *f.GetOrAddSingleton<BattleConfig>();
    return Find(f, config.BattleConfigAsset, "battleConfiguration_" + setup.MatchType,
                "Battle configuration asset " + setup.MatchType + " not found") &&
           Find(f, config.DamageConfigAsset, "damageConfiguration_" + f.BattleConfiguration()->DamageConfig,
                "Damage configuration not found") &&
           Find(f, config.BoostConfigAsset, "boostConfiguration_" + f.BattleConfiguration()->BoostConfig,
                "Boost configuration not found") &&
           Find(f, config.ElementalAffinitiesAsset, std::string(ElementalAffinitiesAsset::AssetPath),
                "Elemental affinities asset not found") &&
           Find(f, config.AbilitiesAsset, std::string(AbilitiesAsset::AssetPath), "Abilities asset not found") &&
           Find(f, config.ConditionalsAsset, std::string(ConditionalsAsset::AssetPath),
                "Conditionals asset not found") &&
           Find(f, config.AbilityTargetsAsset, std::string(AbilityTargetsAsset::AssetPath),
                "Ability targets asset not found") &&
           Find(f, config.SkillTargetsAsset, std::string(SkillTargetsAsset::AssetPath),
                "Skill Targets asset not found");
}

void CreateStepAssets(SimFrame& f) {
    for (const auto& steps : {FlowSteps(), EffectSteps()})
        for (const StepClass& step : steps) {
            const std::shared_ptr<BattleStepAsset> asset = step.Create();
            // The class name serves as the path, so a step can be looked up by its name.
            asset->Path = step.Name;
            f.AddAsset(asset);
        }
}

// The stages of the setup are put in random order and the end stage of the battle configuration
// follows them. A stage without an asset is logged and left out, so the list can be shorter than
// the setup's.
void CreateStages(SimFrame& f, const BattleSetup& setup) {
    const EntityRef stageRef = f.Create();
    BattleStage& stage = *f.Add<BattleStage>(stageRef);
    stage.CurrentStageIndex = 255;
    Find(f, stage.DefaultAsset, "stage_default", "stage_default not found in dynamic database");
    // Each instance points back to the stage entity. The duration is cut to a byte, so it has to
    // be at most 255.
    const auto append = [&](const StageAsset* asset, int turnDuration) {
        BattleStageInstance instance;
        instance.TurnDuration = static_cast<uint8_t>(turnDuration);
        instance.Asset = asset;
        instance.OwnerRef = stageRef;
        f.Resolve(stage.Stages).Add(instance);
    };

    // Pointers into the setup avoid copies of the ids; the setup must not change while they are in
    // use.
    std::vector<const std::string*> remaining;
    for (const std::string& id : setup.Stages) remaining.push_back(&id);
    while (!remaining.empty()) {
        // Draws without putting back, from the frame's own generator. Three stages take Next(0,
        // 3), Next(0, 2) and Next(0, 1), and the upper bound is never drawn.
        const auto drawn = remaining.begin() + f.RNG().Next(0, static_cast<int>(remaining.size()));
        if (const StageAsset* asset = f.FindAssetByPath<StageAsset>("stage_" + **drawn))
            append(asset, f.BattleConfiguration()->StageTurnDuration);
        else
            Log::Error("Stage " + **drawn + " not found in dynamic database");
        // Erased whether or not the asset was found; otherwise a missing stage would keep the loop
        // going.
        remaining.erase(drawn);
    }

    // Added after the draws, so that it stays the last one, with the longest duration that a byte
    // holds.
    const std::string& last = f.BattleConfiguration()->EndBattleStage;
    if (last.empty())
        Log::Error("End battle stage not found in the battle configuration");
    else if (const StageAsset* asset = f.FindAssetByPath<StageAsset>("stage_" + last))
        append(asset, 255);
    else
        Log::Error("stage_" + last + " not found in dynamic database");
}

// Fills the list up to at least two elements. One known element "a" gives a and the default, no
// element gives the default twice, and three known ones all stay. An unknown id counts as the
// default.
void AddElements(SimFrame& f, List<BaseDataAssetRef> elements, const BattleSetup::SimMonster& record) {
    const ElementAsset* defaultElement = f.FindAssetByPath<ElementAsset>("element_default");
    for (const std::string& id : record.Elements) {
        const ElementAsset* element = f.FindAssetByPath<ElementAsset>("element_" + id);
        if (!element) element = defaultElement;
        if (element)
            elements.Add(element);
        else
            Log::Error("Element " + id + " not found");
    }
    // Without a default asset there is nothing to fill up with, so the list stays short.
    if (!defaultElement && elements.Count() < 2) return Log::Error("Element default not found");
    while (elements.Count() < 2) elements.Add(defaultElement);
}

// The switch card comes first and the rest card last, around the skills of the record.
void AddSkills(SimFrame& f, EntityRef monsterRef, List<SkillInstance> skills, const BattleSetup::SimMonster& record) {
    const auto add = [&](const std::string& id, const std::string& error) {
        SkillInstance instance;
        instance.OwnerRef = monsterRef;
        // The slot is the position that the skill is about to get, so a missing skill leaves no
        // gap. With four skills found, the switch has slot 0, the skills 1 to 4 and the rest 5;
        // with one of them missing, the rest has 4.
        instance.SkillSlot = static_cast<uint8_t>(skills.Count());
        if (Find(f, instance.Asset, "skill_" + id, error)) skills.Add(instance);
    };
    add("card_switch", "Skill switch not found");
    for (const std::string& id : record.Skills)
        if (!id.empty()) add(id, "Skill " + id + " not found");
    add("card_rest", "Skill Rest not found");
}

// Needs a player entity that already has its BattlePlayer, since team and monster list are taken
// from there.
void CreateMonster(SimFrame& f, EntityRef playerRef, int index, const BattleSetup::SimMonster& record) {
    const EntityRef monsterRef = f.Create();
    const BattlePlayer& player = *f.Get<BattlePlayer>(playerRef);

    BattleMonster& monster = *f.Add<BattleMonster>(monsterRef);
    // The position in the user's list. BattleSetup::TryGetMonsterName uses Index to find the
    // record again, so it must match that order.
    monster.BenchIndex = monster.Index = static_cast<uint8_t>(index);
    // The statistics are cut to 16 bits without a check here; BattleSetup::FindProblem reports
    // values outside 0 to 65535.
    monster.Attack = static_cast<uint16_t>(record.Attack);
    monster.Defense = static_cast<uint16_t>(record.Defense);
    monster.Speed = static_cast<uint16_t>(record.Speed);
    monster.HP = Stat(static_cast<uint16_t>(record.HP));
    monster.SP = Stat(static_cast<uint16_t>(record.SP));
    // A monster starts with half its SP, rounded down: 25 gives 12. The CurrentSp of the record is
    // not used.
    monster.CurrentSP = Stat(static_cast<uint16_t>(record.SP / 2));
    monster.BattlePlayerRef = playerRef;
    monster.BattleTeamRef = player.TeamRef;
    monster.EntityRef = monsterRef;
    monster.Key = record.Id;
    monster.Skin = record.Skin;

    f.Add<ConditionStatus>(monsterRef);
    f.Add<VolatileStatuses>(monsterRef);
    f.Add<Boost>(monsterRef)->OwnerRef = monsterRef;
    AddElements(f, f.Resolve(monster.Elements), record);
    AddSkills(f, monsterRef, f.Resolve(monster.Skills), record);

    Accessories& accessories = *f.Add<Accessories>(monsterRef, {f.AllocateList<AccessoryInstance>()});
    for (const std::string& id : record.Accessories) {
        if (id.empty()) continue;
        AccessoryInstance accessory;
        accessory.Enabled = true;
        accessory.OwnerRef = monsterRef;
        // An accessory without an asset is logged and skipped, and the others are still added.
        if (Find(f, accessory.Asset, "accessory_" + id, "Accessory " + id + " not found"))
            accessories.AddAccessory(f, accessory);
    }

    Trait& trait = *f.Add<Trait>(monsterRef);
    trait.Data.Asset = f.FindAssetByPath<TraitAsset>("trait_default");
    trait.Data.OwnerRef = monsterRef;

    // The cache starts as a copy of the monster's values, so it has to be filled after the
    // statistics and elements above.
    BattleMonsterCache& cache = *f.Add<BattleMonsterCache>(monsterRef);
    cache.AttackCurrent = monster.Attack;
    cache.DefenseCurrent = monster.Defense;
    cache.SpeedCurrent = monster.Speed;
    cache.HpMax = monster.HP.InternalValue;
    cache.SpCurrent = monster.CurrentSP.InternalValue;
    cache.SpMax = monster.SP.InternalValue;
    for (const BaseDataAssetRef element : f.Resolve(monster.Elements)) f.Resolve(cache.Elements).Add(element);

    f.Add<BattleMonsterHistory>(monsterRef);
    f.Resolve(player.Monsters).Add(monsterRef);
}

// The BattlePlayer with its team must be there before the monsters, because CreateMonster reads
// both from the entity.
void CreatePlayer(SimFrame& f, const BattleSetup::SimUser& user, int userIndex, EntityRef teamRef) {
    const EntityRef playerRef = f.Create();
    BattlePlayer& player = *f.Add<BattlePlayer>(playerRef);
    // Counts users over all teams, as BattleSetup::FindUser does. Binding a player relies on the
    // two numbers being the same.
    player.Id = static_cast<uint8_t>(userIndex);
    player.TeamRef = teamRef;

    if (user.IsBot) {
        Bot bot;
        bot.InitializedAsBot = true;
        bot.Behaviour = BotAssetRef::FromGuid(f.AddAsset(std::make_shared<SimpleBot>()));
        f.Add<Bot>(playerRef, bot);
    }
    for (size_t i = 0; i < user.Monsters.size(); ++i)
        CreateMonster(f, playerRef, static_cast<int>(i), user.Monsters[i]);
    // A user without monsters gets no selection cursor.
    if (!user.Monsters.empty()) {
        MonsterSelectionInfo cursor;
        cursor.MonsterTurnIndex = 255;
        // 255 stands for no skill.
        cursor.SelectedSkillSlot = 255;
        cursor.BattlePlayerRef = playerRef;
        f.Add<MonsterSelectionInfo>(playerRef, cursor);
    }

    BattleTamer& tamer = *f.Add<BattleTamer>(playerRef);
    tamer.BattlePlayerRef = playerRef;
    tamer.BattleTeamRef = teamRef;
    tamer.TamerInstance = {FindOrDefault<TamerAsset>(f, "tamer_", user.Tamer.Id, "Tamer"), playerRef};
    TamerSkillInstance skill;
    skill.Asset = FindOrDefault<TamerSkillAsset>(f, "tamerSkill_", user.SkillId, "Tamer skill");
    skill.OwnerRef = playerRef;
    f.Resolve(tamer.Skills).Add(skill);
}

// Slot ids and user numbers run on through all teams, while a slot's Index starts again in each.
// Two teams of two slots have the ids 0, 1, 2, 3 and the indices 0, 1, 0, 1.
void CreateTeams(SimFrame& f, const BattleSetup& setup) {
    uint8_t slotId = 0;
    int userIndex = 0;
    for (size_t t = 0; t < setup.Teams.size(); ++t) {
        const EntityRef teamRef = f.Create();
        BattleTeam& team = *f.Add<BattleTeam>(teamRef);
        team.Id = static_cast<uint8_t>(t);
        for (int i = 0; i < setup.Teams[t].BattleSlotsCount; ++i) {
            BattleSlot slot;
            slot.Id = slotId++;
            slot.Index = static_cast<uint8_t>(i);
            slot.TeamRef = teamRef;
            f.Resolve(team.Slots).Add(slot);
        }
        for (const BattleSetup::SimUser& user : setup.Teams[t].Users) CreatePlayer(f, user, userIndex++, teamRef);
    }
}

// Does nothing once the marker exists. The configuration comes first, so a failed attempt leaves
// no stages or teams behind that the next one would double.
void Initialize(SimFrame& f) {
    if (f.GetSingletonEntity<InitializationComplete>()) return;
    const BattleSetup& setup = *f.Config().BattleSetup;
    if (!FindConfiguration(f, setup)) return;  // tried again in the next tick
    CreateStepAssets(f);
    CreateStages(f, setup);
    CreateTeams(f, setup);
    // Added last, after everything that it stands for.
    f.Add<InitializationComplete>(f.Create());
}

// Gives an empty string when the player's data can't be read as a RuntimePlayer.
std::string UserIdOf(SimFrame& f, PlayerRef player) {
    const auto record = RuntimePlayer::FromByteArray(f.GetPlayerData(player.Slot()));
    return record ? record->Id : std::string();
}

// Finds the user's number in the setup and the BattlePlayer with the same Id. The number counts
// only if FindUser succeeds, as it is set to 0 on a miss.
bool AssignPlayerToBattlePlayer(SimFrame& f, PlayerRef player) {
    const std::string userId = UserIdOf(f, player);
    int userIndex = -1;
    if (f.Config().BattleSetup->FindUser(userId, &userIndex)) {
        for (auto [playerRef, battlePlayer] : f.Each<BattlePlayer>()) {
            if (battlePlayer->Id != userIndex) continue;
            // The first binding stays: a later assignment for the same user changes nothing and
            // still succeeds.
            if (!battlePlayer->SimPlayerRef) {
                battlePlayer->SimPlayerRef = player;
                Log::Info("Player {0} assigned to player ref {1}", userId, player.Slot());
            }
            return true;
        }
    }
    Log::Error("Fail on create data for player " + userId + ", the player is not a participant of the battle");
    return false;
}

}  // namespace

void BattleInitializationSystem::Update(SimFrame& f) {
    // Runs before the assignments, so that players can be bound in the same tick in which the
    // battle is built.
    Initialize(f);
    for (auto [assignmentRef, assignment] : f.Each<PlayerAssignment>()) {
        if (!AssignPlayerToBattlePlayer(f, assignment->PlayerRef)) Log::Error("Cant' create player");
        // The event is created even when the binding failed.
        f.Add<PlayerConnectedEvent>(f.Create(), {assignment->PlayerRef, 1});
        f.Destroy(assignmentRef);
    }
    for (auto [connectedRef, connected] : f.Each<PlayerConnectedEvent>()) {
        // With a DeltaTime of 0.25 a cooldown of 1 reaches 0 after four updates, and the fifth
        // goes on below.
        if (connected->Cooldown > 0) {
            connected->Cooldown -= f.DeltaTime();
            continue;
        }
        // Only a verified frame asks for the checksum. The event is destroyed in either case, so
        // it leads to one request at most.
        if (!f.GetPlayerData(connected->PlayerRef.Slot()).empty() && f.IsVerified())
            f.Events.OnRequestCalculateChecksum(f.Number(), f.CalculateChecksum(), UserIdOf(f, connected->PlayerRef));
        f.Destroy(connectedRef);
    }
}

// Only notes the arrival; the binding is left to Update, which builds the battle first.
void BattleInitializationSystem::OnPlayerDataSet(Frame& frame, PlayerRef player) {
    Log::Info("Player data set {0}", player.Slot());
    frame.Add<PlayerAssignment>(frame.Create(), {player});
}

}  // namespace Ostrels
