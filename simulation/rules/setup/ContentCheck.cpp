/*
 * Reports problems in a game-data document and in the timelines and animations that go with it.
 * CheckContent parses the files and runs two checkers, whose reports pass through one callback
 * that also turns the result to false. GameDataCheck first gathers ids from the fragments, then
 * loads item after item through the data classes while it watches the log and the keys being read,
 * and at last looks for the items that the program needs. TimelineCheck works on the parsed
 * documents alone: it derives which timelines the skills need, then compares the creatures' models
 * with what the timelines play.
 */
#include "simulation/rules/setup/ContentCheck.h"

#include <algorithm>
#include <array>
#include <set>
#include <sstream>

#include "common/json/JsonFile.h"
#include "simulation/data/GameData.h"
#include "simulation/rules/abilities/AbilityRules.h"
#include "simulation/rules/setup/BattleContent.h"
#include "simulation/rules/timelines/TimelinesAsset.h"

namespace Ostrels {
namespace {

using Common::JsonNode;
using Report = std::function<void(const ContentProblem&)>;

// Step timelines are named "<kind>_<id>_<effect>", which must fit the 62 bytes that a battle keeps for a name.
constexpr size_t LongestId = 28;

// Texts of a key: one, several parted by commas, or an array.
std::vector<std::string> TextsOf(const JsonNode& item, std::string_view key) {
    // An absent key gives no texts, so optional references pass unnoticed. Array elements are
    // taken as they stand; a plain text is split, trimmed of spaces and freed of empty parts, so
    // "a, b,," gives "a" and "b".
    std::vector<std::string> texts;
    const JsonNode* value = item.Find(key);
    if (!value) return texts;
    if (value->IsArray()) {
        for (const JsonNode& element : value->Children()) texts.push_back(element.Text());
        return texts;
    }
    std::istringstream parts(value->Text());
    for (std::string part; std::getline(parts, part, ',');) {
        part.erase(0, part.find_first_not_of(' '));
        // For a part of nothing but spaces the line above has erased everything; npos + 1 wraps to
        // 0 here, which is a valid position even in an empty text.
        part.erase(part.find_last_not_of(' ') + 1);
        if (!part.empty()) texts.push_back(part);
    }
    return texts;
}

// A key whose texts are ids of items elsewhere.
struct Reference {
    std::string_view Fragment;
    std::string_view Type;  // only items of this class; empty: all
    std::string_view Key;
    std::string_view Target;
    // A second fragment in which the id may be found instead. A learn set's "skills", for example,
    // may name a skill or an element.
    std::string_view OrTarget = {};
};
// Each row is applied to the items of its fragment by CheckReferences. Where Type is given, the
// same key means different things in different classes: "arg1" is a status for AddStatus but a
// condition for CombinedType.
constexpr Reference References[] = {
    {"Monsters", "", "elements", "Elements"},
    {"MonstersLearnSet", "", "id", "Monsters"},
    {"MonstersLearnSet", "", "skills", "Skills", "Elements"},
    {"OstrelsLocked", "", "id", "Monsters"},
    {"Skills", "", "element", "Elements"},
    {"Skills", "", "target", "SkillTargets"},
    {"Elements", "", "statusImmunities", "Status"},
    {"ElementalAffinities", "", "id", "Elements"},
    {"Status", "", "counterElement", "Elements"},
    {"Abilities", "AddStatus", "arg1", "Status"},
    {"Abilities", "RemoveStatus", "arg2", "Status"},
    {"Abilities", "MonsterStatusImmunity", "arg2", "Status"},
    {"Conditionals", "CombinedType", "arg1", "Conditionals"},
    {"Conditionals", "CombinedType", "arg3", "Conditionals"},
    {"Conditionals", "CombinedType", "arg5", "Conditionals"},
    {"Conditionals", "MonsterHasElement", "arg2", "Elements"},
    {"Conditionals", "SkillIsElement", "arg2", "Elements"},
    {"Conditionals", "MonsterHasStatus", "arg2", "Status"},
    {"Conditionals", "StatusIs", "arg2", "Status"},
    {"BattleConfigurations", "", "damageConfig", "DamageConfigurations"},
    {"BattleConfigurations", "", "boostConfig", "BoostConfigurations"},
    {"BattleConfigurations", "", "stageEndBattle", "Stages"},
    {"PracticeBattleBots", "", "tamer", "Tamers"},
    {"PracticeBattleBots", "", "tamerSkill", "TamerSkills"},
    {"PracticeBattleBots", "", "presets", "PracticeBattleBotsPresets"},
    {"PracticeBattleBotsPresets", "", "monster", "Monsters"},
    {"PracticeBattleBotsPresets", "", "accessories", "Accessories"},
    {"PracticeBattleBotsPresets", "", "skills", "Skills"},
};
// These rows describe the entries of an item's "ab" array, in whichever fragment the item is.
// CheckSlot applies all of them without comparing Fragment or Type.
constexpr Reference SlotReferences[] = {
    {"ab", "", "id", "Abilities"},         {"ab", "", "targets", "AbilityTargets"},
    {"ab", "", "invoker", "Conditionals"}, {"ab", "", "container", "Conditionals"},
    {"ab", "", "context", "Conditionals"},
};

// Only there an ability can be asked about a skill.
constexpr std::string_view SkillTriggers[] = {
    "on_monster_use_skill_hit",      "on_monster_use_skill_ability",  "on_monster_before_use_skill",
    "on_monster_after_use_skill",    "on_monster_cause_skill_damage", "on_monster_take_skill_damage",
    "on_monster_lands_skill",        "on_monster_take_skill",         "on_monster_faint_by_skill",
    "on_monster_prevent_take_skill",
};
// Types of conditionals, not ids: AsksAboutSkill looks up a conditional's type before it compares
// with these.
constexpr std::string_view SkillConditions[] = {"SkillIsCategory", "SkillIsElement", "SkillTargetNumber",
                                                "MonsterHasSkillElement"};

// Items that the program asks for by their ids.
struct Needed {
    // With an empty Key it is enough that the item exists; otherwise the text under Key must equal
    // Value.
    std::string_view Fragment, Id, Key, Value;
};
// A row holds one key, so an item with two demands, such as "card_rest", takes two rows.
constexpr Needed NeededItems[] = {
    {"Skills", "card_switch", "category", "switch"},   {"Skills", "card_rest", "category", "rest"},
    {"Skills", "card_rest", "target", "monster_self"}, {"BattleConfigurations", "default", "", ""},
    {"BattleConfigurations", "practice", "", ""},      {"Scenarios", "arcade_park", "", ""},
};

// Kinds of which a battle has an item "default" without it being authored.
bool HasDefaultItem(std::string_view fragment) {
    static constexpr std::string_view fragments[] = {"Accessories", "Elements",    "Stages",
                                                     "Tamers",      "TamerSkills", "Traits"};
    return std::ranges::find(fragments, fragment) != std::end(fragments);
}

// Lives for one run and owns the log sink from constructor to destructor. Only one may exist per
// thread at a time, since the destructor clears the thread's current checker instead of restoring
// an earlier one. The document and the report function are held by reference and must outlive it.
class GameDataCheck final : JSONReadObserver {
public:
    GameDataCheck(const JsonNode& document, const Report& report) : _document(document), _report(report) {
        current = this;
        // The sink captures nothing and finds its checker through the thread-local pointer, so
        // messages logged on another thread are not reported here. Info messages are dropped; all
        // other levels count as problems.
        _previousSink = SimKit::Log::SetSink([](SimKit::LogLevel level, std::string_view text) {
            if (level != SimKit::LogLevel::Info && current) current->OnLog(text);
        });
    }
    ~GameDataCheck() override {
        SimKit::Log::SetSink(_previousSink);
        current = nullptr;
    }

    void Run() {
        const DataTypeClasses* classes = DataTypeClasses::Instance();
        if (!classes) return Say("", "the data classes are not initialized");
        const auto fragments = classes->CreateFragments();
        // All ids must be known before the first item is checked, because references may point to
        // a fragment that comes later in the list, or back into the same one.
        for (const auto& fragment : fragments) CollectIds(fragment->GetName());
        for (const auto& fragment : fragments) CheckFragment(*fragment);
        for (const Needed& needed : NeededItems) CheckNeeded(needed);
    }

private:
    // The place of a problem comes from _fragment and _item, so whoever moves on to another item
    // must set both before anything is reported or logged.
    void Say(std::string_view key, std::string text) { _report({_fragment, _item, std::string(key), std::move(text)}); }

    void OnLog(std::string_view text) {
        // A log message carries no key, so the last key read is taken as its subject, but only if
        // the message mentions it. After a read of "element", a message containing "element" is
        // reported under that key, any other under the item as a whole.
        const bool aboutKey = !_lastKey.empty() && text.find(_lastKey) != std::string_view::npos;
        Say(aboutKey ? _lastKey : "", std::string(text));
    }

    void OnRead(const JsonNode& object, std::string_view key, const JsonNode* value, bool kindFits) override {
        // Remembered even when the key is absent, since a message about a missing value may
        // follow. The sets below record only values that exist.
        _lastKey = key;
        if (!value) return;
        _read.insert(value);
        _readObjects.insert(&object);
        if (!kindFits) Say(key, "the value " + value->ToText().substr(0, 80) + " is of a wrong kind");
    }

    void CollectIds(std::string_view name) {
        std::set<std::string, std::less<>>& ids = _ids[std::string(name)];
        const JsonNode* items = _document.Find(name);
        // Anything but an array is passed over silently here, because CheckFragment reports it.
        if (items && items->IsArray())
            for (const JsonNode& item : items->Children()) {
                ids.insert(item.GetText("id"));
                // emplace keeps the first entry of a repeated id, in line with the rule that the
                // second item is left out.
                if (name == "Abilities") _abilityTypes.emplace(item.GetText("id"), item.GetText("type"));
                if (name == "Conditionals") _conditionals.emplace(item.GetText("id"), &item);
            }
    }

    void CheckFragment(IGameDataFragment& fragment) {
        _fragment = fragment.GetName();
        _item.clear();
        _lastKey.clear();
        const JsonNode* items = _document.Find(_fragment);
        if (!items) return Say("", "the document has no such fragment");
        if (!items->IsArray()) return Say("", "is not an array");
        std::set<std::string> seen;
        for (size_t i = 0; i < items->Count(); ++i) {
            const JsonNode& item = items->Children()[i];
            const std::string id = item.GetText("id");
            // Without an id the position has to identify the item, counted from 1: the third one
            // becomes "item 3".
            _item = id.empty() ? "item " + std::to_string(i + 1) : id;
            if (id.empty()) {
                Say("id", "is missing, so the item is left out");
                continue;
            }
            // A repeated item is still loaded and checked below, so its other problems show up in
            // the same run.
            if (!seen.insert(id).second) Say("id", "occurs twice; the second item is left out");
            if (id == "default" && HasDefaultItem(_fragment)) Say("id", "is taken: the game adds this item itself");
            if (id.size() > LongestId) Say("id", "is longer than " + std::to_string(LongestId) + " bytes");
            Load(fragment, item);
            CheckReferences(item);
        }
    }

    // Reads the item alone, so that everything logged is about it.
    void Load(IGameDataFragment& fragment, const JsonNode& item) {
        // The fragment expects an array of items, hence the wrapping. The reads recorded in OnRead
        // are addresses of nodes within this array, so CheckUnread must walk its child and not the
        // item of the document.
        auto alone = std::make_shared<JsonNode>(JsonNode::Kind::Array);
        alone->Append(item);
        // Addresses can be used again once an earlier array is freed. Entries left from the
        // previous item could then make an unread key look read.
        _read.clear();
        _readObjects.clear();
        fragment.Deserialize(alone);
        // The keys of an affinity are the elements themselves.
        if (fragment.Count() == 1 && _fragment != "ElementalAffinities") CheckUnread(alone->Children()[0]);
    }

    void CheckUnread(const JsonNode& object) {
        for (size_t i = 0; i < object.Count(); ++i) {
            const JsonNode& value = object.Children()[i];
            // Keys are judged only in objects from which at least one existing key was read. If
            // nobody reads "extra": {"x": 1}, then "extra" is reported but "x" is not, as nothing
            // was read from the inner object.
            if (object.IsObject() && _readObjects.contains(&object) && !_read.contains(&value))
                Say(object.Keys()[i], "nobody reads this key");
            CheckUnread(value);
        }
    }

    void CheckReferences(const JsonNode& item) {
        for (const Reference& reference : References)
            if (reference.Fragment == _fragment && (reference.Type.empty() || reference.Type == item.GetText("type")))
                CheckReference(item, reference);
        if (const JsonNode* slots = item.Find("ab"))
            for (const JsonNode& slot : slots->Children()) CheckSlot(slot);
        // An affinity has the ids of elements as its keys, which the table of references cannot
        // express. Only "id" and "enabled" are ordinary keys there.
        if (_fragment == "ElementalAffinities")
            for (const std::string& element : item.Keys())
                if (element != "id" && element != "enabled" && !_ids["Elements"].contains(element))
                    Say(element, "there is no such item in Elements");
        if (_fragment == "Skills" && item.GetInt("numberOfHits") < 1) Say("numberOfHits", "must be at least 1");
    }

    void CheckSlot(const JsonNode& slot) {
        for (const Reference& reference : SlotReferences) CheckReference(slot, reference);
        CheckSkillConditions(slot);
        const std::string id = slot.GetText("id");
        const auto type = _abilityTypes.find(id);
        // The unknown id has already been reported through SlotReferences, and without a type
        // nothing more can be asked about the ability.
        if (type == _abilityTypes.end()) return;
        // Created only to ask for its class and its AutoCalculateTargets, so the rules follow the
        // data classes and need no list of types. A null result would make the cast below null too
        // and lead to the branch for abilities that are not effects.
        const auto ability = DataTypeClasses::Instance()->CreateItem(type->second);
        const bool ofSkill = _fragment == "Skills";
        if (ofSkill && slot.Find("invoker"))
            Say("ab", id + ": skills fire without an invoker, ask the context instead");
        if (const auto* effect = dynamic_cast<const AbilityEffectData*>(ability.get())) {
            if (!ofSkill && !slot.Find("trigger")) Say("ab", id + " never fires without a trigger");
            // The switch card swaps creatures by itself.
            if (!effect->AutoCalculateTargets() && !slot.Find("targets") && type->second != "Switch")
                Say("ab", id + " does nothing without targets");
        } else if ((_fragment == "Accessories" || _fragment == "Status" || _fragment == "Traits") &&
                   !slot.Find("invoker")) {
            Say("ab", id + " speaks for every creature, not only for its holder, without an invoker condition");
        }
    }

    void CheckSkillConditions(const JsonNode& slot) {
        // A slot without a trigger gives no round of this loop and so no complaint. With several
        // triggers each is judged by itself, so one that carries a skill does not excuse another
        // that has none.
        for (const std::string& trigger : TextsOf(slot, "trigger")) {
            if (std::ranges::find(SkillTriggers, trigger) != std::end(SkillTriggers)) continue;
            for (const char* key : {"invoker", "container", "context"})
                for (const std::string& id : TextsOf(slot, key))
                    if (AsksAboutSkill(id)) Say("ab", id + " asks about a skill, but " + trigger + " has none");
        }
    }
    // True if the conditional is of a skill type itself, or is a CombinedType with such a
    // conditional as arg1, arg3 or arg5. Those arguments are judged by their own type alone.
    // Unknown ids give false, since CheckReference reports them.
    bool AsksAboutSkill(const std::string& id) const {
        const auto typeIs = [this](const std::string& condition, const auto& types) {
            const auto found = _conditionals.find(condition);
            return found != _conditionals.end() &&
                   std::ranges::find(types, found->second->GetText("type")) != std::end(types);
        };
        if (typeIs(id, SkillConditions)) return true;
        if (!typeIs(id, std::array{"CombinedType"})) return false;
        // Dereferencing the result is valid because the check for CombinedType has just found this
        // id in the map.
        const JsonNode& combined = *_conditionals.find(id)->second;
        return typeIs(combined.GetText("arg1"), SkillConditions) || typeIs(combined.GetText("arg3"), SkillConditions) ||
               typeIs(combined.GetText("arg5"), SkillConditions);
    }

    void CheckReference(const JsonNode& object, const Reference& reference) {
        for (const std::string& id : TextsOf(object, reference.Key)) {
            // Indexing creates an empty set for a name that was never collected, so a misspelt
            // Target in a table shows up as every id being missing.
            if (_ids[std::string(reference.Target)].contains(id)) continue;
            if (!reference.OrTarget.empty() && _ids[std::string(reference.OrTarget)].contains(id)) continue;
            Say(reference.Key, "there is no " + id + " in " + std::string(reference.Target));
        }
    }

    void CheckNeeded(const Needed& needed) {
        _fragment = needed.Fragment;
        _item = needed.Id;
        const JsonNode* items = _document.Find(needed.Fragment);
        if (!items) return;  // reported as a whole
        for (const JsonNode& item : items->Children()) {
            if (item.GetText("id") != needed.Id) continue;
            if (!needed.Key.empty() && item.GetText(needed.Key) != needed.Value)
                Say(needed.Key, "must be " + std::string(needed.Value));
            // The first item with the id decides, as a later one with the same id is left out by
            // the game.
            return;
        }
        Say("", "the game needs this item");
    }

    static thread_local GameDataCheck* current;

    const JsonNode& _document;
    const Report& _report;
    SimKit::Log::Sink _previousSink;
    std::map<std::string, std::set<std::string, std::less<>>, std::less<>> _ids;
    std::map<std::string, std::string, std::less<>> _abilityTypes;
    std::map<std::string, const JsonNode*, std::less<>> _conditionals;
    std::string _fragment, _item, _lastKey;
    // Nodes are told apart by address, not by content, so two equal values under different keys
    // are tracked separately.
    std::set<const JsonNode*> _read, _readObjects;
};
thread_local GameDataCheck* GameDataCheck::current = nullptr;

// --- Timelines and animations ---

constexpr std::string_view EffectEvents[] = {"step_start", "show_source", "step_apply", "hide_source", "step_end"};
// CheckEvents wants each event of such a list exactly once in a timeline.
constexpr std::string_view SkillEvents[] = {"skill_start", "skill_launched", "skill_hit"};
constexpr std::string_view StageEvents[] = {"stage_change_start", "stage_change", "stage_change_end"};
constexpr std::string_view EffectTimelines[] = {"effect_switch_in",
                                                "effect_switch_out",
                                                "effect_faint",
                                                "effect_damage",
                                                "effect_reflect_damage",
                                                "effect_miss_attack",
                                                "effect_prevent_skill_hit",
                                                "effect_prevent_faint",
                                                "effect_prevent_use_skill",
                                                "effect_intercept_skill",
                                                "effect_recover_hp",
                                                "effect_recover_sp",
                                                "effect_remove_hp",
                                                "effect_remove_sp",
                                                "effect_defeat_monster",
                                                "effect_modify_skills_cooldown",
                                                "status_add",
                                                "effect_remove_status",
                                                "status_counter",
                                                "effect_add_boost_attack_positive",
                                                "effect_add_boost_attack_negative",
                                                "effect_add_boost_defense_positive",
                                                "effect_add_boost_defense_negative",
                                                "effect_add_boost_speed_positive",
                                                "effect_add_boost_speed_negative",
                                                "effect_ignores_boost",
                                                "effect_remove_boosts",
                                                "effect_disable_accessory",
                                                "effect_mimic_tamer"};

// Keeps pointers to the nodes of the documents given to the constructor, which must therefore stay
// alive and unchanged until Run is done.
class TimelineCheck {
public:
    TimelineCheck(const JsonNode& gameData, const JsonNode& timelines, const JsonNode& animations, const Report& report)
        : _gameData(gameData), _report(report) {
        for (const JsonNode& timeline : List(timelines, "timelines"))
            if (!_timelines.emplace(timeline.GetText("name"), &timeline).second)
                Say(timeline.GetText("name"), "name", "occurs twice");
        for (const JsonNode& model : List(animations, "models")) _models.emplace(model.GetText("name"), &model);
    }

    void Run() {
        for (const std::string_view name : EffectTimelines) CheckEvents(std::string(name), EffectEvents);
        CheckEvents("stage_change", StageEvents);
        // An empty list of events still requires the timeline to exist and checks its frame rate,
        // its loops and nothing else.
        CheckEvents("turn_timeline", {});
        CheckEvents("waiting_timeline", {});
        for (const JsonNode& skill : List(_gameData, "Skills")) CheckEvents(TimelineOf(skill), SkillEvents);
        for (const JsonNode& monster : List(_gameData, "Monsters")) CheckModel(monster.GetText("id"));
    }

private:
    // Returns a reference because the constructor stores addresses of the elements, which a copy
    // would leave dangling. An absent list becomes a shared empty one, so callers can loop without
    // a test.
    static const std::vector<JsonNode>& List(const JsonNode& document, std::string_view key) {
        static const std::vector<JsonNode> none;
        const JsonNode* list = document.Find(key);
        return list ? list->Children() : none;
    }

    void Say(const std::string& item, std::string_view key, std::string text, const char* file = "timelines") {
        _report({file, item, std::string(key), std::move(text)});
    }

    std::string TimelineOf(const JsonNode& skill) const {
        const std::string id = skill.GetText("id"), category = skill.GetText("category");
        // A timeline named after the skill wins. Only the categories "status" and "damage" have a
        // fallback; for any other the id is returned even if no such timeline exists, and
        // CheckEvents then reports it as needed.
        if (_timelines.contains(id) || (category != "status" && category != "damage")) return id;
        if (category == "status") return "default_status";
        std::string name = "default_damage_" + skill.GetText("element") + "_" + skill.GetText("rarity");
        // Element and rarity may be written with capitals while the timeline names are in lower
        // case: "Fire" and "Rare" lead to "default_damage_fire_rare". Only ASCII letters change,
        // independent of the locale.
        for (char& c : name) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
        return name;
    }

    void CheckEvents(const std::string& name, std::span<const std::string_view> events) {
        // Many skills can share one default timeline; its problems are reported at the first of
        // them only.
        if (!_checked.insert(name).second) return;
        const auto found = _timelines.find(name);
        if (found == _timelines.end()) return Say(name, "", "a battle needs this timeline");
        const JsonNode& timeline = *found->second;
        const int64_t frameRate = timeline.GetLong("frameRate");
        if (frameRate < 1 || frameRate > 65536) Say(name, "frameRate", "must lie between 1 and 65536");
        for (const std::string_view event : events) {
            int count = 0;
            for (const JsonNode& placed : List(timeline, "events")) {
                if (placed.GetText("name") != event) continue;
                ++count;
                // An event exactly at the end is still allowed: with length 40, time 40 passes and
                // 41 is reported.
                if (placed.GetLong("time") > timeline.GetLong("length"))
                    Say(name, "events", std::string(event) + " comes after the end");
            }
            if (count != 1) Say(name, "events", "must have " + std::string(event) + " once");
        }
        for (const JsonNode& loop : List(timeline, "loops"))
            if (loop.GetText("id") == "skill_hits") Say(name, "loops", "each hit plays the whole timeline already");
    }

    // Creatures can play what every timeline asks of them.
    void CheckModel(const std::string& monster) {
        const auto model = _models.find(monster);
        if (model == _models.end()) return Say(monster, "", "the creature has no model", "animations");
        std::set<std::string> animations;
        for (const JsonNode& animation : List(*model->second, "animations"))
            animations.insert(animation.GetText("name"));
        // These two are demanded of each model, whether or not a timeline mentions them.
        std::set<std::string> wanted{"idle", "idle_break"};
        for (const auto& [name, timeline] : _timelines)
            for (const JsonNode& clip : List(*timeline, "animations"))
                if (!animations.contains(clip.GetText("name"))) wanted.insert(clip.GetText("fallback"));
        for (const std::string& name : wanted)
            if (!animations.contains(name)) Say(monster, "animations", "lacks \"" + name + "\"", "animations");
    }

    const JsonNode& _gameData;
    const Report& _report;
    std::map<std::string, const JsonNode*> _timelines, _models;
    std::set<std::string> _checked;
};

}  // namespace

std::string ContentProblem::ToString() const {
    std::string text = Fragment;
    // Empty parts are skipped together with their separator, so a problem of a whole fragment
    // reads "Skills: ..." without stray slashes.
    for (const std::string* part : {&Item, &Key})
        if (!part->empty()) text += " / " + *part;
    return text + ": " + Text;
}

bool CheckContent(const std::string& path, const Report& report, const std::filesystem::path& content) {
    bool sound = true;
    // Both checkers keep a reference to this wrapper, so it has to outlive them. It is the only
    // place where the result becomes false, so problems must go through it and not straight to
    // report.
    const Report count = [&](const ContentProblem& problem) {
        sound = false;
        report(problem);
    };
    JsonNode gameData, timelines, animations;
    std::string problem;
    if (!Common::TryReadJsonFile(path, gameData, problem)) {
        count({path, "", "", problem});
        return false;
    }
    // The temporary is destroyed at the end of this statement, which gives the log back before the
    // other files are read.
    GameDataCheck(gameData, count).Run();

    bool complete = true;
    for (auto [name, document] : {std::pair("timelines.json", &timelines), std::pair("animations.json", &animations)}) {
        const std::string file = BattleContent::FindFile(path, content, name).string();
        // A failure does not end the loop, so one run tells about both files.
        if (Common::TryReadJsonFile(file, *document, problem)) continue;
        count({file, "", "", problem});
        complete = false;
    }
    const auto read = [&](auto asset, const char* file, const JsonNode& document) {
        if (!asset.TryRead(document, problem)) count({file, "", "", problem});
    };
    if (complete) {
        read(TimelinesAsset(), "timelines", timelines);
        read(AnimationsAsset(), "animations", animations);
    }
    // Needs only that both files were parsed. It runs even if an asset above refused its document,
    // so that its more detailed findings are reported as well.
    if (complete) TimelineCheck(gameData, timelines, animations, count).Run();
    return sound;
}

}  // namespace Ostrels
