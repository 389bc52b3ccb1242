/*
 * Gathers errors by going through the loaded content, and writes a starter template for a class
 * from its table of fields. The check listens to the log while it loads sprites, configurations
 * and templates and puts templates on show for a few frames, so errors logged on the way end up in
 * the report. The scaffold is built by recursion: a reference field becomes a child element, and
 * that child may bring fields and children of its own. Both work through the catalogue and the
 * class table of the given World, and the check also advances its frames.
 */
#include "engine/world/Authoring.h"

#include <set>

#include "engine/drawing/Sprite.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Log.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"

namespace Engine {

using Common::JsonNode;

ContentReport CheckContent(World& world, SceneObject* stage,
                           const std::function<void(const std::string& address, const SceneObject& shown)>& look) {
    ContentReport report;
    // The listener writes into the local report, so it has to be unsubscribed before the function
    // returns.
    const uint32_t listener = Log::Subscribe([&report](const LogMessage& message) {
        if (message.Level >= LogLevel::Error) report.Problems.push_back(message.Context + ": " + message.Text);
    });
    // The sprite itself is dropped; it is loaded for the errors that this logs.
    for (const std::string& address : world.Assets().List(typeid(Sprite))) world.Assets().Find<Sprite>(address);
    report.ConfigurationCount = world.Assets().FindAll("configuration").size();

    std::set<const ClassInfo*> used;
    for (const std::string& address : world.Assets().List(typeid(Template))) {
        if (address == "styles") continue;  // parts for other templates, and none itself
        // Counted before loading, so a template that cannot be read is in the total too.
        ++report.TemplateCount;
        const auto source = world.Assets().Find<Template>(address);
        if (!source) continue;
        // Classes come from the nodes of the template, not from the shown object, so they count as
        // used even when nothing could be instantiated.
        for (const Template::Node& node : source->Nodes()) {
            for (const Template::Part& part : node.Parts) used.insert(part.Class);
        }
        const Ref<SceneObject> shown = world.Instantiate(source, stage);
        world.RunFrames(3);
        if (shown && look) look(address, *shown);
        if (shown) shown->Destroy();
        // Runs after Destroy while the listener is still subscribed, so errors logged during the
        // removal are reported too.
        world.RunFrame();
    }
    Log::Unsubscribe(listener);
    for (const ClassInfo* info : world.Classes().All()) {
        // A class without Make cannot be put on an object, so it is no use to report it as unused.
        if (info->Make && !used.contains(info)) report.UnusedClasses.push_back(info->Name);
    }
    return report;
}

namespace {

/// "_buyButton" becomes "buyButton".
std::string IdOf(const std::string& field) {
    return field.starts_with('_') ? field.substr(1) : field;
}

class Scaffolder {
public:
    explicit Scaffolder(World& world) : _world(world) {}

    // Fields and children are filled side by side, since each reference adds to both: "#id" as the
    // value of the field and a child with that id.
    JsonNode Build(const ClassInfo& info) {
        JsonNode root(JsonNode::Kind::Object);
        root.Add("class", info.Name);
        root.Add("rect", "stretch");
        JsonNode fields(JsonNode::Kind::Object), kids(JsonNode::Kind::Array);
        FillFields(info, "", 0, fields, kids);
        root.Add("set", std::move(fields));
        root.Add("kids", std::move(kids));
        return root;
    }

private:
    // Ends the recursion where classes require each other. A child made for a field at depth 4
    // still gets its class, but with no fields filled in.
    static constexpr int Deepest = 4;
    static constexpr int RowsInColumn = 10;

    /// Binds the references of a class to new children.
    void FillFields(const ClassInfo& info, const std::string& prefix, int depth, JsonNode& fields, JsonNode& kids) {
        for (const FieldInfo& field : info.Fields) {
            // Below the first level only what must be there; a field that a later class names again counts once.
            if ((depth > 0 && field.Flags != Required) || info.FindField(field.Name) != &field) continue;
            // Prefixes keep ids apart: the field "_icon" of a child with the id "buyButton" gives
            // "buyButton_icon".
            JsonNode value = MakeValue(*field.Type, prefix + IdOf(field.Name), depth, kids);
            if (!value.IsNull()) fields.Set(field.Name, std::move(value));
        }
    }

    /// Null for a field that may keep its default.
    JsonNode MakeValue(const FieldType& type, const std::string& id, int depth, JsonNode& kids) {
        // A list gets one element as a sample, under the id of the list itself; if none can be
        // made, the field is left out.
        if (const auto* list = dynamic_cast<const ListFieldType*>(&type)) {
            JsonNode element = MakeValue(list->Element(), id, depth, kids);
            if (element.IsNull()) return {};
            JsonNode elements(JsonNode::Kind::Array);
            elements.Append(std::move(element));
            return elements;
        }
        if (const auto* record = dynamic_cast<const RecordFieldType*>(&type)) {
            JsonNode values(JsonNode::Kind::Object);
            // A record is no element of its own: its references join the same children, and the
            // depth stays as it is, so a record at the first level has its optional fields filled
            // too.
            FillFields(record->Info(), id + "_", depth, values, kids);
            return values.Count() > 0 ? values : JsonNode();
        }
        if (const auto* asset = dynamic_cast<const AssetFieldType*>(&type)) {
            const std::vector<std::string> known = _world.Assets().List(asset->Type());
            // The list is sorted, so this is the first address in order and stays the same from
            // run to run.
            return known.empty() ? JsonNode() : JsonNode(known.front());
        }
        const auto* reference = dynamic_cast<const ReferenceFieldType*>(&type);
        if (!reference && &type != &ObjectReferenceFieldType()) return {};
        JsonNode kid(JsonNode::Kind::Object);
        kid.Add("id", id);
        // On failure the unfinished child is dropped before it joins the others, and the field
        // keeps its default.
        if (reference && !FillStandIn(*reference, id, depth, kid)) return {};
        if (dynamic_cast<const PrototypeFieldType*>(&type)) kid.Add("prototype", true);
        // The count is taken before the append, so it is the index of this child, starting at 0.
        Place(kid, kids.Count());
        kids.Append(std::move(kid));
        return "#" + id;
    }

    /// Gives an element what the reference asks for: a library template, or else the class itself.
    bool FillStandIn(const ReferenceFieldType& reference, const std::string& id, int depth, JsonNode& kid) {
        // Library templates are tried first, in order of address, and the first that fits wins.
        // Building from a bare class is the fallback.
        for (const std::string& address : _world.Assets().List(typeid(Template))) {
            const JsonNode* const text = address.starts_with("lib/") ? _world.Assets().TemplateText(address) : nullptr;
            const ClassInfo* const shown = text ? _world.Classes().Find(text->GetText("standsFor")) : nullptr;
            const ClassInfo* const wanted = shown ? FindKind(*shown, reference) : nullptr;
            if (!wanted) continue;
            kid.Add("use", address);
            const JsonNode* const parameters = text->Find("params");
            JsonNode with(JsonNode::Kind::Object);
            if (parameters && parameters->Find("label")) with.Add("label", id);
            // The template stands for a base class here, so it is told which derived class the
            // reference needs.
            if (wanted != shown) with.Add("class", wanted->Name);
            if (with.Count() > 0) kid.Add("with", std::move(with));
            return true;
        }
        for (const ClassInfo* info : _world.Classes().All()) {
            if (!info->Make || !reference.Matches(_world.Classes().Sample(*info))) continue;
            JsonNode fields(JsonNode::Kind::Object), kids(JsonNode::Kind::Array);
            // The new element has its own array of children, so their places are counted from 0
            // again.
            if (depth < Deepest) FillFields(*info, id + "_", depth + 1, fields, kids);
            kid.Add(info->Name, std::move(fields));
            if (kids.Count() > 0) kid.Add("kids", std::move(kids));
            // An element that shows a text tells what it is there for.
            for (const Shorthand& shorthand : _world.Classes().Shorthands()) {
                const FieldInfo* field = shorthand.Class == info->Name ? info->FindField(shorthand.Field) : nullptr;
                if (field && field->Type == &ValueFieldType(ValueKind::Text)) kid.Add(shorthand.Key, id);
            }
            return true;
        }
        return false;
    }

    /// The class itself, or one derived from it, that the reference accepts; null when there is none.
    const ClassInfo* FindKind(const ClassInfo& base, const ReferenceFieldType& reference) const {
        if (reference.Matches(_world.Classes().Sample(base))) return &base;
        // The fields of a class begin with those of its base.
        const auto derives = [&base](const ClassInfo& info) {
            // Derivation is judged by the fields: with a base of {A, B}, a class of {A, B, C}
            // passes and {B, A} does not. A base without fields would match every class, so it is
            // refused. The size is compared first because std::equal reads as many fields of info
            // as the base has.
            return !base.Fields.empty() && info.Fields.size() >= base.Fields.size() &&
                   std::equal(
                       base.Fields.begin(), base.Fields.end(), info.Fields.begin(),
                       [](const FieldInfo& a, const FieldInfo& b) { return a.Name == b.Name && a.Type == b.Type; });
        };
        for (const ClassInfo* info : _world.Classes().All()) {
            if (info->Make && derives(*info) && reference.Matches(_world.Classes().Sample(*info))) return info;
        }
        return nullptr;
    }

    static void Place(JsonNode& kid, size_t index) {
        // Fills a column of ten before starting the next. Index 12 gives column 1, row 2 and so
        // the position 496, -240. Steps of 448 by 96 around elements of 400 by 80 leave gaps of 48
        // and 16.
        const int column = static_cast<int>(index) / RowsInColumn, row = static_cast<int>(index) % RowsInColumn;
        kid.Add("anchor", "top-left");
        JsonNode& position = kid.Add("pos", JsonNode(JsonNode::Kind::Array));
        position.Append(48 + column * 448);
        position.Append(-48 - row * 96);
        JsonNode& size = kid.Add("size", JsonNode(JsonNode::Kind::Array));
        size.Append(400);
        size.Append(80);
    }

    World& _world;
};

}  // namespace

// Sets problem only on failure, so a caller should go by the empty result and not by what problem
// held before.
std::string ScaffoldTemplate(World& world, const std::string& className, std::string& problem) {
    const ClassInfo* info = world.Classes().Find(className);
    if (!info || !info->Make) {
        problem = info ? "Objects cannot have a " + className : "There is no class " + className;
        return {};
    }
    return Scaffolder(world).Build(*info).ToText(true) + "\n";
}

}  // namespace Engine
