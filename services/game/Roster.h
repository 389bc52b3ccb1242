#pragma once
#include <optional>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"
#include "services/game/Backend.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels::Online {

// The creatures of one player: what they have learned, how they are set up, and the teams made of them. Whatever can't
// be done ends the request with a Refusal.
class Roster {
public:
    struct Preset {
        std::string Id;
        std::string Name;
        std::string Creature;
        std::string Skin;  // id of the inventory's entry; empty: its own look
        bool IsFavorite = false;
        std::vector<std::string> Accessories;  // ids of the inventory's entries by slot; empty: nothing there
        std::vector<std::string> Skills;       // ids of learned skills by slot; empty: nothing there
        int64_t Order = 0;

        bool IsValid() const;
        /// False while it is only numbered: then its creature goes by the name of its kind.
        bool HasOwnName() const;
    };
    struct Team {
        std::string Id;
        std::string Name;
        std::string Tamer;  // ids of the inventory's entries; may be empty
        std::string Skill;
        std::vector<std::string> Presets;
        int64_t Order = 0;
    };

    Roster(const Backend& backend, std::string user) : _backend(backend), _user(std::move(user)) {}

    bool HasCreature(const std::string& creature) const;
    // With a few skills that it knows from the start, or those given, and a preset, whose id is returned.
    std::string AddCreature(const std::string& creature, std::vector<std::string> skills = {},
                            const std::string& presetName = {});
    bool Knows(const std::string& creature, const std::string& skill) const;
    // The ids of what it has learned, oldest first.
    std::vector<std::string> LearnedBy(const std::string& creature) const;
    // The id of what it has learned.
    std::string Teach(const std::string& creature, const std::string& skill);

    // Creates the preset when it has no id.
    Preset Save(Preset preset);
    std::vector<Preset> Presets() const;
    // Creates the team when it has no id.
    Team Save(Team team);
    std::vector<Team> Teams() const;
    std::optional<Team> FindTeam(const std::string& id) const;

    // What GET /training-center tells.
    Common::JsonNode ToJson() const;
    Common::JsonNode Describe(const Preset& preset) const;
    Common::JsonNode Describe(const Team& team) const;

    bool CanPlay(const Team& team) const;
    // What the team brings into a match, all by keys: creatures, tamer and the tamer's skill.
    void Enlist(const Team& team, BattleSetup::SimUser& user) const;

private:
    struct LearnedSkill {
        std::string Id;
        std::string Key;
    };

    std::vector<LearnedSkill> SkillsOf(const std::string& creature) const;
    std::optional<Preset> FindPreset(const std::string& id) const;
    std::vector<Preset> ReadPresets(const std::string& condition, const std::string& value) const;
    std::vector<Team> ReadTeams(const std::string& condition, const std::string& value) const;
    void CheckSkin(const Preset& preset) const;
    void CheckSkills(const Preset& preset) const;
    void WearAccessories(const Preset& preset, bool isNew) const;
    std::string KeyOfItem(const std::string& id) const;

    const Backend& _backend;
    const std::string _user;
};

// At its full strength, with neither skills nor accessories yet.
BattleSetup::SimMonster MakeMonster(const GameContent::Creature& creature);

}  // namespace Ostrels::Online
