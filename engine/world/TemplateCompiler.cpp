/*
 * Turns the JSON text of a template into a flat list of nodes with compiled fields. A tree pass
 * first lays the styles and used templates beneath each object's own text, merges them from the
 * bottom up and drafts the components. A second pass compiles the drafted fields, when the whole
 * tree is there, so a reference may point forward to a later object. Scopes tie the passes
 * together: a drafted field remembers the scope of the text it came from, and its references are
 * looked up there. Problems are gathered along the way, and a single one is enough to withhold the
 * template.
 */
#include "engine/world/TemplateCompiler.h"

#include <algorithm>
#include <list>
#include <unordered_map>

#include "engine/world/ClassTable.h"
#include "engine/world/SceneObject.h"

namespace Engine {

using Common::JsonNode;

namespace {

/// Ids are known inside the template that gives them. What a template does not know itself, it may mean in its user.
struct Scope {
    std::string File;
    // The scope of the text that uses this template. Lookups and the check for circular use both
    // walk outward along it.
    const Scope* Outer = nullptr;
    std::unordered_map<std::string, uint32_t> Ids;
    std::unordered_map<uint32_t, std::vector<const Scope*>> Used;  // what the object at a node was made from
};

/// One text that an object is made from: its own, a style, or a used template.
struct Layer {
    JsonNode Text;
    // Where the ids of this text are entered and its references looked up. A style has no scope of
    // its own and shares that of the text naming it.
    Scope* Names;
};

/// Children that a user of a template adds to it, waiting for the slot.
struct Filling {
    const std::vector<Layer>* Layers;
    // Index of the layer whose children are to be placed; lower indices are nearer to the user.
    size_t Next;
    // What the children placed here may in turn take into a slot of their own, so that fillings
    // pass through several templates.
    const Filling* Outer;
    // Set through a const pointer by the object with the slot. While it is false, BuildKids
    // appends the children after those of the template.
    mutable bool IsPlaced = false;
};

struct FieldDraft {
    std::string Name;
    JsonNode Value;
    // Taken from the layer that gave the value, since the same "#id" can mean different objects in
    // a template and in its user.
    const Scope* Names;
};

struct PartDraft {
    const ClassInfo* Class;
    // Index of the last layer that spoke of this component. AddPart compares it to tell a second
    // mention within one layer from a change made by a higher one.
    size_t Layer;
    bool IsNamed = true;  // false while only short forms speak of it
    bool IsEnabled = true;
    std::vector<FieldDraft> Fields;
};

struct Anchor {
    const char* Name;
    glm::vec2 Min, Max, Pivot;
};

// Coordinates run from 0,0 at the bottom left to 1,1 at the top right. Where Min and Max differ on
// an axis, the rectangle stretches along it: "stretch-top" goes from 0 to 1 across and stays at 1
// in height. The pivot lies on the same edge as the anchor, or in the middle of a stretched axis.
constexpr Anchor Anchors[] = {
    {"center", {0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}},
    {"top", {0.5f, 1}, {0.5f, 1}, {0.5f, 1}},
    {"bottom", {0.5f, 0}, {0.5f, 0}, {0.5f, 0}},
    {"left", {0, 0.5f}, {0, 0.5f}, {0, 0.5f}},
    {"right", {1, 0.5f}, {1, 0.5f}, {1, 0.5f}},
    {"top-left", {0, 1}, {0, 1}, {0, 1}},
    {"top-right", {1, 1}, {1, 1}, {1, 1}},
    {"bottom-left", {0, 0}, {0, 0}, {0, 0}},
    {"bottom-right", {1, 0}, {1, 0}, {1, 0}},
    {"stretch", {0, 0}, {1, 1}, {0.5f, 0.5f}},
    {"stretch-top", {0, 1}, {1, 1}, {0.5f, 1}},
    {"stretch-middle", {0, 0.5f}, {1, 0.5f}, {0.5f, 0.5f}},
    {"stretch-bottom", {0, 0}, {1, 0}, {0.5f, 0}},
    {"stretch-left", {0, 0}, {0, 1}, {0, 0.5f}},
    {"stretch-center", {0.5f, 0}, {0.5f, 1}, {0.5f, 0.5f}},
    {"stretch-right", {1, 0}, {1, 1}, {1, 0.5f}},
};

// Gathered over the layers into one object and turned into numbers once, by ReadPlacement, when
// the top layer has had its say.
constexpr std::string_view PlacementKeys[] = {"anchor", "pivot", "pos", "size", "margin", "rotation", "scale"};

bool IsPlacementKey(std::string_view key) {
    return std::find(std::begin(PlacementKeys), std::end(PlacementKeys), key) != std::end(PlacementKeys);
}

/// The keys with one meaning everywhere, and what each holds.
constexpr std::pair<std::string_view, JsonNode::Kind> Keys[] = {
    {"id", JsonNode::Kind::String},    {"name", JsonNode::Kind::String},      {"tag", JsonNode::Kind::String},
    {"class", JsonNode::Kind::String}, {"set", JsonNode::Kind::Object},       {"use", JsonNode::Kind::String},
    {"with", JsonNode::Kind::Object},  {"style", JsonNode::Kind::String},     {"kids", JsonNode::Kind::Array},
    {"active", JsonNode::Kind::Bool},  {"prototype", JsonNode::Kind::Bool},   {"plain", JsonNode::Kind::Bool},
    {"slot", JsonNode::Kind::Bool},    {"standsFor", JsonNode::Kind::String},
};

/// "$name" names a parameter; "$5" is a price.
bool IsParameter(const JsonNode& value) {
    // The whole text has to be the name: "Hello $name" does not begin with the sign and stays as
    // it is, while "$name!" asks for a parameter called "name!". A lone "$" is plain text.
    return value.IsString() && value.Text().size() > 1 && value.Text()[0] == '$' && std::isalpha(value.Text()[1]);
}

}  // namespace

// Made afresh for one text: Compile moves the nodes out and leaves scopes and drafts behind, so an
// instance is not fit for a second run.
class TemplateCompiler final : public FieldCompiler {
public:
    TemplateCompiler(AssetCatalogue& catalogue, std::vector<std::string>& problems)
        : _catalogue(catalogue), _problems(problems) {}

    std::shared_ptr<const Template> Compile(const std::string& name, const JsonNode& root) {
        auto made = std::make_shared<Template>();
        made->_name = name;
        Scope& scope = NewScope(name, nullptr);
        JsonNode text = root;
        // Works on a copy, as filling in parameters rewrites the text. The outermost template has
        // no user, so its parameters take their declared values.
        FillParameters(text, JsonNode(), scope);
        BuildNode(text, scope, nullptr, 0, false);
        if (!_nodes.empty()) {
            AddCaretakers();
            // The counter is a member because FindNode answers "#" with it: the object whose
            // fields are being compiled.
            for (_node = 0; _node < _nodes.size(); ++_node) CompileParts();
        }
        made->_nodes = std::move(_nodes);
        // Problems that were in the caller's list beforehand count too, so pass an empty one. Each
        // way for BuildNode to stop before adding the root reports a problem, hence a template
        // that is returned has at least node 0.
        return _problems.empty() ? made : nullptr;
    }

    bool CompileValues(const ClassInfo& info, const JsonNode& values, std::vector<BoundField>& fields) {
        // A fresh scope without ids: a reference such as "#id" finds nothing here and is reported.
        _names = &NewScope(info.Name, nullptr);
        return CompileFields(info, values, *this, fields);
    }

    bool CompileRecord(const ClassInfo& info, const JsonNode& values, void* record) {
        std::vector<BoundField> fields;
        // Leaves before the record is touched, so values that do not compile change nothing in it.
        if (!CompileValues(info, values, fields)) return false;
        // Binding asks for an instance, but a record belongs to no object; this one has neither a
        // source nor objects.
        const TemplateInstance none;
        for (const BoundField& field : fields) field.Bind(field.Field->Member(record), none);
        return true;
    }

    // --- What fields ask

    FieldBinding Fail(const std::string& reason) override {
        // Joins the places from the outside in, giving for example "ui/Menu/Title/Label: reason".
        // Compilation goes on after a problem, so one run can report several. The empty binding
        // lets a caller report and return in one statement.
        std::string place;
        for (const std::string& part : _place) place += (place.empty() ? "" : "/") + part;
        _problems.push_back(place.empty() ? reason : place + ": " + reason);
        return {};
    }
    const ClassTable& Classes() const override { return _catalogue.Classes(); }

    uint32_t FindNode(std::string_view reference) override {
        if (reference == "#") return _node;
        if (!reference.starts_with('#')) {
            Fail("expected a reference like \"#id\", found \"" + std::string(reference) + "\"");
            return NotFound;
        }
        std::string_view path = reference.substr(1);
        uint32_t node = NotFound;
        const size_t slash = path.find('/');
        // Looks in the scope of the text first, then in its users, and the innermost hit wins. For
        // "#list/row" the object "list" is found in a scope, then "row" among the templates that
        // "list" was made from. If the second step fails, the search goes on outward with the full
        // path.
        for (const Scope* scope = _names; scope && node == NotFound; scope = scope->Outer) {
            node = FindIn(*scope, path.substr(0, slash));
            if (node != NotFound && slash != std::string_view::npos) {
                node = FindInside(*scope, node, path.substr(slash + 1));
            }
        }
        if (node == NotFound) Fail("there is no object \"" + std::string(reference) + "\"");
        return node;
    }

    // Counts drafts, as the finished parts of later nodes do not exist yet. CompileParts keeps the
    // order of the drafts, so an index handed out here also fits Template::Node::Parts.
    uint32_t ComponentCount(uint32_t node) const override { return static_cast<uint32_t>(_parts[node].size()); }
    const ClassInfo& ComponentClass(uint32_t node, uint32_t component) const override {
        return *_parts[node][component].Class;
    }

    std::shared_ptr<const void> FindAsset(std::string_view address, const AssetFieldType& type) override {
        const AssetValue asset = _catalogue.Find(address, type.Type());
        if (!asset) Fail("there is no " + ReadableTypeName(type.Type()) + " \"" + std::string(address) + "\"");
        return asset.Data;
    }

    PrototypeSource FindPrototype(std::string_view reference, const ReferenceFieldType& type) override {
        PrototypeSource source;
        // Stays NotFound until a component of the wanted type turns up. With a "#id" the node
        // belongs to the template being compiled and Source stays null; with an address, Source
        // holds the other template and the node is its root.
        source.Node = NotFound;
        if (reference.starts_with('#')) {
            const uint32_t node = FindNode(reference);
            // FindNode has already reported the missing object; falling through would add a second
            // problem for the same cause.
            if (node == NotFound) return source;
            for (const PartDraft& part : _parts[node]) {
                if (type.Matches(Classes().Sample(*part.Class))) source.Node = node;
            }
        } else {
            source.Source = _catalogue.Find<Template>(reference);
            if (!source.Source) {
                Fail("there is no template \"" + std::string(reference) + "\"");
                return source;
            }
            for (const Template::Part& part : source.Source->Nodes()[0].Parts) {
                if (type.Matches(Classes().Sample(*part.Class))) source.Node = 0;
            }
        }
        if (source.Node == NotFound) {
            // Drops the template that was found but does not fit, so the result does not look
            // usable.
            source.Source = nullptr;
            Fail("\"" + std::string(reference) + "\" has no " + type.TargetName());
        }
        return source;
    }

    bool TrySymbol(std::string_view text, JsonNode& value) override {
        const AssetCatalogue::SymbolResult result = _catalogue.ReadSymbol(text, value);
        // An unknown symbol is reported and still answered with true: the text has the form of a
        // symbol, and only NoSymbol yields false.
        if (result == AssetCatalogue::SymbolResult::Unknown) Fail("nothing is known as \"" + std::string(text) + "\"");
        return result != AssetCatalogue::SymbolResult::NoSymbol;
    }

private:
    Scope& NewScope(const std::string& file, const Scope* outer) {
        _scopes.push_back({file, outer, {}, {}});
        return _scopes.back();
    }

    static uint32_t FindIn(const Scope& scope, std::string_view id) {
        const auto found = scope.Ids.find(std::string(id));
        return found == scope.Ids.end() ? NotFound : found->second;
    }

    static uint32_t FindInside(const Scope& scope, uint32_t node, std::string_view path) {
        const auto used = scope.Used.find(node);
        if (used == scope.Used.end()) return NotFound;
        const size_t slash = path.find('/');
        for (const Scope* inner : used->second) {
            const uint32_t found = FindIn(*inner, path.substr(0, slash));
            // Only the first template that knows the leading id is followed. If the rest of the
            // path fails there, the others are not tried.
            if (found == NotFound) continue;
            return slash == std::string_view::npos ? found : FindInside(*inner, found, path.substr(slash + 1));
        }
        return NotFound;
    }

    // --- Building on other texts

    /// Writes the values that the user gave, or else the template's own, in place of "$name".
    void FillParameters(JsonNode& text, const JsonNode& given, const Scope& scope) {
        JsonNode values(JsonNode::Kind::Object);
        if (const JsonNode* declared = text.Find("params")) {
            if (!declared->IsObject()) Fail("\"params\" must be an object");
            for (size_t i = 0; i < declared->Keys().size(); ++i) {
                const std::string& name = declared->Keys()[i];
                const JsonNode* value = given.Find(name);
                // A null from the user counts as given and replaces the declared value, which lets
                // a user switch a key off: ReadLayer skips a null for the keys in its table, and
                // AddFields takes the field back.
                values.Add(name, value ? *value : declared->Children()[i]);
            }
        }
        for (const std::string& name : given.Keys()) {
            if (!values.Find(name)) Fail("\"" + scope.File + "\" has no parameter \"" + name + "\"");
        }
        // Must go before the replacement and before the layer is read, where "params" would be
        // reported as an unknown key.
        text.Remove("params");
        ReplaceParameters(text, values);
    }

    void ReplaceParameters(JsonNode& text, const JsonNode& values) {
        if (IsParameter(text)) {
            const JsonNode* value = values.Find(std::string_view(text.Text()).substr(1));
            if (value) {
                const JsonNode copy = *value;
                text = copy;
            } else {
                Fail("there is no parameter \"" + text.Text() + "\"");
            }
            // The inserted value is not searched again. A "$name" inside "with" was already
            // replaced from the user's own parameters, since the user's text is filled in before
            // its "use" is followed.
            return;
        }
        for (JsonNode& child : text.Children()) ReplaceParameters(child, values);
    }

    /// All texts behind an object, its own first. False when one of them is missing.
    bool CollectLayers(const JsonNode& text, Scope& scope, std::vector<Layer>& layers,
                       std::vector<const Scope*>& used) {
        layers.push_back({text, &scope});
        // The list grows while it is walked, so styles and templates named by a lower text are
        // followed too. A text with style S and template T gives 0 own text, 1 S, 2 T, and then
        // whatever S and T build on. A lower index wins, so a style overrides the template beside
        // it.
        for (size_t i = 0; i < layers.size(); ++i) {
            Scope& names = *layers[i].Names;
            // Copies, because the push_back calls below may move the layers and leave pointers
            // into them dangling.
            const JsonNode use = layers[i].Text.Find("use") ? *layers[i].Text.Find("use") : JsonNode();
            const JsonNode with = layers[i].Text.Find("with") ? *layers[i].Text.Find("with") : JsonNode();
            const std::string style = layers[i].Text.GetText("style");
            if (!style.empty()) {
                const JsonNode* styles = _catalogue.TemplateText("styles");
                const JsonNode* entry = styles ? styles->Find(style) : nullptr;
                if (!entry) {
                    Fail("there is no style \"" + style + "\"");
                    return false;
                }
                layers.push_back({*entry, &names});
            }
            if (use.IsNull()) continue;
            std::string chain = use.Text();
            // Follows the users outward, which also catches a template that uses itself from
            // somewhere among its children, as their scopes hang on the same chain. If A uses B
            // and B uses A, the chain grows from "A" to "B > A" to "A > B > A" and is then
            // reported. Without this check the building would not end.
            for (const Scope* user = &names; user; user = user->Outer) {
                chain = user->File + " > " + chain;
                if (user->File != use.Text()) continue;
                Fail("the template uses itself: " + chain);
                return false;
            }
            const JsonNode* source = _catalogue.TemplateText(use.Text());
            if (!source) {
                Fail("it uses the template \"" + use.Text() + "\", which is missing or cannot be read");
                return false;
            }
            Scope& inner = NewScope(use.Text(), &names);
            JsonNode copy = *source;
            FillParameters(copy, with, inner);
            used.push_back(&inner);
            layers.push_back({std::move(copy), &inner});
        }
        return true;
    }

    // --- Objects

    void BuildNode(const JsonNode& text, Scope& scope, const Filling* filling, uint32_t parent, bool isPlain) {
        // The outermost object is named after its file, a child after the first key that can tell
        // it apart. The names of the nodes are not settled yet at this point.
        const Inside inside(*this, _place.empty() ? scope.File : PlaceName(text));
        if (!text.IsObject()) {
            Fail("expected an object");
            return;
        }
        std::vector<Layer> layers;
        std::vector<const Scope*> used;
        if (!CollectLayers(text, scope, layers, used)) return;

        // The index is taken before any child is built, so nodes stand in depth-first order with
        // parents first. _parts grows in step and shares the index.
        const uint32_t node = static_cast<uint32_t>(_nodes.size());
        _nodes.emplace_back().Parent = parent;
        _parts.emplace_back();
        // Holds the templates of all levels beneath this object, so the text can reach by path
        // into a template that its own template is based on.
        scope.Used[node] = used;
        // A template that starts from another one means that one's parts by paths, too.
        for (const Layer& layer : layers) {
            // The own scope is complete already, and a scope shared by several layers, such as a
            // template and its style, must be filled once. If this object uses B and B starts from
            // C, then B's scope receives C here, and a path written inside B can lead into C.
            if (layer.Names == &scope || layer.Names->Used.contains(node)) continue;
            for (const Scope* inner : used)
                if (inner->Outer == layer.Names) layer.Names->Used[node].push_back(inner);
        }

        JsonNode placement(JsonNode::Kind::Object);
        size_t mainPart = SIZE_MAX;
        // From the lowest layer up to the object's own text, so later values replace earlier ones.
        // The placement, the main component and the plain flag are carried from layer to layer,
        // and the children inherit the final flag.
        for (size_t i = layers.size(); i-- > 0;) ReadLayer(layers[i], i, node, placement, mainPart, isPlain);
        // Valid only until the children are built: they append to _nodes, which may move its
        // elements. That is why End is set through the index.
        Template::Node& made = _nodes[node];
        made.IsRect = !isPlain || placement.Find("anchor") || placement.Find("size");
        if (made.Name.empty()) made.Name = DefaultName(layers, node);
        ReadPlacement(placement, made);

        BuildKids(layers, layers.size() - 1, filling, node, isPlain);
        // Read from the object's own text, not from its layers. The filling comes after the
        // children that the object already has.
        if (text.GetBool("slot") && filling) {
            filling->IsPlaced = true;
            BuildKids(*filling->Layers, filling->Next, filling->Outer, node, isPlain);
        }
        // With two children, the first of which has one child, the root 0 ends at 4, node 1 at 3,
        // node 2 at 3 and node 3 at 4.
        _nodes[node].End = static_cast<uint32_t>(_nodes.size());
    }

    /// The children of a layer; those of the layer above go into its slot, or else after them.
    void BuildKids(const std::vector<Layer>& layers, size_t layer, const Filling* outer, uint32_t parent,
                   bool isPlain) {
        // Lives on the stack while the children below it are built, which is as long as anyone
        // points to it. For layer 0 the subtraction wraps around, but that filling is neither
        // passed on nor followed.
        const Filling above{&layers, layer - 1, outer};
        if (const JsonNode* kids = layers[layer].Text.Find("kids")) {
            for (const JsonNode& kid : kids->Children()) {
                // Children of the top layer get the outer filling instead, since their slot is
                // meant for whoever uses the template they are written in. BuildNode hands the
                // filling on, so a slot may lie at any depth.
                BuildNode(kid, *layers[layer].Names, layer > 0 ? &above : outer, parent, isPlain);
            }
        }
        if (layer > 0 && !above.IsPlaced) BuildKids(layers, layer - 1, outer, parent, isPlain);
    }

    static std::string PlaceName(const JsonNode& text) {
        for (const char* key : {"id", "name", "use", "class"}) {
            if (const JsonNode* value = text.Find(key)) return value->Text();
        }
        return "kid";
    }

    std::string DefaultName(const std::vector<Layer>& layers, uint32_t node) const {
        const std::string& file = layers[0].Names->File;
        // "ui/Button" gives "Button". Without a slash, rfind returns npos, and adding one makes
        // that 0, so the whole name is kept.
        if (node == 0) return file.substr(file.rfind('/') + 1);
        // The nearest layer with an id or a used template decides. The first component serves as a
        // name only when none has either, so this has to run after the layers are read.
        for (const Layer& layer : layers) {
            if (const JsonNode* id = layer.Text.Find("id")) return id->Text();
            if (const JsonNode* use = layer.Text.Find("use")) return use->Text().substr(use->Text().rfind('/') + 1);
        }
        return _parts[node].empty() ? "Object" : _parts[node][0].Class->Name;
    }

    void ReadLayer(const Layer& layer, size_t index, uint32_t node, JsonNode& placement, size_t& mainPart,
                   bool& isPlain) {
        if (!layer.Text.IsObject()) {
            Fail("\"" + layer.Names->File + "\" builds on something that is no object");
            return;
        }
        Template::Node& made = _nodes[node];
        for (size_t i = 0; i < layer.Text.Count(); ++i) {
            const std::string& key = layer.Text.Keys()[i];
            const JsonNode& value = layer.Text.Children()[i];
            // Keys in the table that have no branch below, such as "kids", "use" or "style", are
            // only checked for their kind here and read elsewhere. A capital letter marks a class,
            // and whatever is left must be a short form or is reported.
            const auto* const known = std::ranges::find(Keys, key, &std::pair<std::string_view, JsonNode::Kind>::first);
            if (known != std::end(Keys) && value.GetKind() != known->second) {
                // A parameter without a value says nothing.
                if (!value.IsNull()) Fail("\"" + key + "\" must be " + KindName(known->second));
            } else if (key == "id") {
                // Ids are unique within a scope, not within the tree. One object may carry an id
                // in its template and another in its user, both leading to the same node.
                if (!layer.Names->Ids.emplace(value.Text(), node).second) {
                    Fail("two objects have the id \"" + value.Text() + "\"");
                }
            } else if (key == "name") {
                made.Name = value.Text();
            } else if (key == "tag") {
                made.Tag = value.Text();
            } else if (key == "active") {
                made.IsActive = value.Bool();
            } else if (key == "prototype") {
                made.IsPrototype = value.Bool();
            } else if (key == "plain") {
                isPlain = value.Bool();
            } else if (key == "rect") {
                ReadRect(value, placement);
            } else if (IsPlacementKey(key)) {
                placement.Set(key, value);
            } else if (key == "class") {
                AddPart(value.Text(), JsonNode(JsonNode::Kind::Object), layer, index, node, true);
                // A fallback for when AddPart refused the class. With no component at all the
                // subtraction wraps to SIZE_MAX, which still means that there is no main
                // component. Otherwise the loop picks the last component of that class.
                mainPart = _parts[node].size() - 1;
                for (size_t part = 0; part < _parts[node].size(); ++part) {
                    if (_parts[node][part].Class->Name == value.Text()) mainPart = part;
                }
            } else if (std::isupper(key[0])) {
                AddPart(key, value, layer, index, node, true);
            } else if (const Shorthand* shorthand = Classes().FindShorthand(key)) {
                JsonNode fields(JsonNode::Kind::Object);
                if (shorthand->Field.empty()) {
                    fields = value;
                } else {
                    fields.Add(shorthand->Field, value);
                }
                AddPart(shorthand->Class, fields, layer, index, node, false);
            } else if (known == std::end(Keys)) {
                Fail("nothing is known as \"" + key + "\"");
            }
        }
        // A size from below an anchor was meant for another one: it counts only where the new one does not stretch.
        if (layer.Text.Find("size")) {
            // For a template with anchor "center" and size [300, 80] whose user says only
            // "stretch-top", the mark is set. ReadPlacement then ignores the 300, as the width now
            // follows the parent, and keeps the height of 80.
            placement.Remove("sizeIsOlder");
        } else if (layer.Text.Find("anchor") && placement.Find("size")) {
            placement.Set("sizeIsOlder", true);
        }

        // Read after the loop, so "set" may be written before "class", and it wins over the same
        // field given elsewhere in this layer. The main component may also come from a lower
        // layer.
        const JsonNode* set = layer.Text.Find("set");
        if (!set || !set->IsObject()) return;
        if (mainPart < _parts[node].size()) {
            AddFields(_parts[node][mainPart], *set, layer);
        } else {
            Fail("\"set\" needs a \"class\"");
        }
    }

    /// Adds a component. A layer changes the component that a lower layer brought, and adds one where it names the
    /// class again; short forms always join.
    void AddPart(const std::string& name, const JsonNode& fields, const Layer& layer, size_t index, uint32_t node,
                 bool isNew) {
        const ClassInfo* info = Classes().Find(name);
        if (!info || !info->Make) {
            Fail(info ? "objects cannot have a " + name : "there is no class " + name);
            return;
        }
        std::vector<PartDraft>& parts = _parts[node];
        // Naming a class joins a component from a lower layer or one known just from short forms.
        // If this layer has already named it, as with "class": "Label" beside "Label": {...}, a
        // second component is added.
        auto part = std::find_if(parts.begin(), parts.end(), [info, index, isNew](const PartDraft& known) {
            return known.Class == info && (!isNew || known.Layer != index || !known.IsNamed);
        });
        if (part == parts.end()) part = parts.insert(part, {info, index, isNew, true, {}});
        // A short form from a higher layer clears the mark, so that naming the class later in that
        // same layer joins the component instead of adding another.
        part->IsNamed = isNew || (part->IsNamed && part->Layer == index);
        part->Layer = index;
        if (fields.IsObject()) {
            AddFields(*part, fields, layer);
        } else if (fields.IsBool()) {
            part->IsEnabled = fields.Bool();
        } else {
            Fail("expected the fields of " + name);
        }
    }

    void AddFields(PartDraft& part, const JsonNode& fields, const Layer& layer) {
        for (size_t i = 0; i < fields.Count(); ++i) {
            const std::string& name = fields.Keys()[i];
            if (name == "enabled") {
                part.IsEnabled = fields.Children()[i].Bool();
                continue;
            }
            // Keeps one entry per name. The new one goes to the end with the scope of its own
            // layer, so the old value disappears together with the place its references led to.
            std::erase_if(part.Fields, [&name](const FieldDraft& known) { return known.Name == name; });
            // Null takes back what a lower layer says.
            if (fields.Children()[i].IsNull()) continue;
            part.Fields.push_back({name, fields.Children()[i], layer.Names});
        }
    }

    /// Replaces symbols by the components that look after them, once it is settled which texts count.
    void AddCaretakers() {
        // Has to wait for the finished tree, since a higher layer may still replace the text, and
        // must come before CompileParts, which reads the drafts.
        for (const Caretaker& caretaker : Classes().Caretakers()) {
            const std::string start = caretaker.Symbol + ":";
            for (std::vector<PartDraft>& parts : _parts) {
                for (size_t i = 0; i < parts.size(); ++i) {
                    if (parts[i].Class->Name != caretaker.Class) continue;
                    const auto field = std::ranges::find(parts[i].Fields, caretaker.Field, &FieldDraft::Name);
                    if (field == parts[i].Fields.end() || !field->Value.IsString()) continue;
                    // For the symbol "loc", the text "loc:menu.title" qualifies, while "loc: see
                    // below" has a space and stays ordinary text.
                    if (!field->Value.Text().starts_with(start) || field->Value.Text().find(' ') != std::string::npos)
                        continue;
                    // A copy, as erasing the field and then adding to the parts both invalidate
                    // what it was read from. "loc:menu.title" leaves "menu.title" as the value for
                    // the caretaker, with its scope kept.
                    const FieldDraft symbol{caretaker.ComponentField, field->Value.Text().substr(start.size()),
                                            field->Names};
                    parts[i].Fields.erase(field);
                    parts.push_back({Classes().Find(caretaker.Component), 0, true, true, {symbol}});
                }
            }
        }
    }

    // --- Places

    void ReadRect(const JsonNode& value, JsonNode& placement) {
        // Starts afresh: everything from lower layers goes, rotation and scale included, and so do
        // placement keys that stand before "rect" in the same layer.
        placement = JsonNode(JsonNode::Kind::Object);
        if (value.IsString()) {
            placement.Add("anchor", value);
        } else if (value.IsArray() && value.Count() == 4) {
            const auto& n = value.Children();
            placement.Add("anchor", "center");
            placement.Add("pos", JsonNode(JsonNode::Kind::Array)).Children() = {n[0], n[1]};
            placement.Add("size", JsonNode(JsonNode::Kind::Array)).Children() = {n[2], n[3]};
        } else {
            Fail("\"rect\" is an anchor or [x, y, width, height]");
        }
    }

    /// Numbers of a placement key; one number stands for all.
    bool TryNumbers(const JsonNode& placement, const char* key, size_t least, size_t most, float* numbers) {
        const JsonNode* value = placement.Find(key);
        if (!value) return false;
        if (value->IsNumber()) {
            // Fills as many as the key can hold: "scale": 2 becomes 2, 2, 2.
            std::fill_n(numbers, most, value->Float());
            return true;
        }
        // False means either that the key is absent, which is fine, or that it is malformed, which
        // is reported. Entries beyond those given keep what the caller put there, and after a
        // malformed array some may already be overwritten.
        bool isGood = value->IsArray() && value->Count() >= least && value->Count() <= most;
        for (size_t i = 0; isGood && i < value->Count(); ++i) {
            isGood = value->Children()[i].IsNumber();
            numbers[i] = value->Children()[i].Float();
        }
        if (!isGood) Fail("\"" + std::string(key) + "\" needs " + std::to_string(most) + " numbers");
        return isGood;
    }

    void ReadPlacement(const JsonNode& placement, Template::Node& made) {
        float n[4] = {};
        // A single number turns around z, so it is handled before TryNumbers, which would spread
        // it over all three axes.
        if (const JsonNode* rotation = placement.Find("rotation"); rotation && rotation->IsNumber()) {
            made.Rotation = EulerRotation({0, 0, rotation->Float()});
        } else if (TryNumbers(placement, "rotation", 3, 3, n)) {
            made.Rotation = EulerRotation({n[0], n[1], n[2]});
        }
        if (TryNumbers(placement, "scale", 2, 3, n)) made.Scale = {n[0], n[1], n[2] == 0 ? 1 : n[2]};
        // Clears what the scale left behind; otherwise a position of two numbers would take its z
        // from there.
        std::fill_n(n, 4, 0.0f);
        if (TryNumbers(placement, "pos", 2, 3, n)) made.Position = {n[0], n[1], n[2]};
        if (!made.IsRect) return;

        const JsonNode* anchor = placement.Find("anchor");
        if (anchor && anchor->IsString()) {
            const auto known = std::find_if(std::begin(Anchors), std::end(Anchors),
                                            [anchor](const Anchor& a) { return anchor->Text() == a.Name; });
            if (known == std::end(Anchors)) {
                Fail("there is no anchor \"" + anchor->Text() + "\"");
                return;
            }
            made.AnchorMin = known->Min;
            made.AnchorMax = known->Max;
            made.Pivot = known->Pivot;
        } else if (TryNumbers(placement, "anchor", 4, 4, n)) {
            made.AnchorMin = {n[0], n[1]};
            made.AnchorMax = {n[2], n[3]};
        }
        if (TryNumbers(placement, "pivot", 2, 2, n)) made.Pivot = {n[0], n[1]};

        // Between two anchors the size follows the parent, unless the author says otherwise.
        const glm::bvec2 follows = glm::notEqual(made.AnchorMin, made.AnchorMax);
        // SizeDelta is what the rectangle has beyond the span of its anchors: 0 fills a stretched
        // axis exactly, and 100 is the plain size on an axis with a single anchor.
        for (int axis = 0; axis < 2; ++axis) made.SizeDelta[axis] = follows[axis] ? 0.0f : 100.0f;
        if (TryNumbers(placement, "size", 2, 2, n)) {
            for (int axis = 0; axis < 2; ++axis) {
                if (!follows[axis] || !placement.Find("sizeIsOlder")) made.SizeDelta[axis] = n[axis];
            }
        }
        float margin[4] = {};
        if (!TryNumbers(placement, "margin", 4, 4, margin)) return;
        for (int axis = 0; axis < 2; ++axis) {
            // The order is left, bottom, right, top. With "stretch" and [10, 20, 30, 40] the width
            // becomes 0 - 40 = -40 and x moves by 10 * 0.5 - 30 * 0.5 = -10. In a parent 200 wide
            // that spans 10 to 170. On an axis that does not stretch the size stays, and only the
            // position moves.
            const float low = margin[axis], high = margin[axis + 2], pivot = made.Pivot[axis];
            if (follows[axis]) made.SizeDelta[axis] -= low + high;
            made.Position[axis] += low * (1 - pivot) - high * pivot;
        }
    }

    // --- Fields

    void CompileParts() {
        std::vector<std::string> path;
        // Climbs to the root, which is index 0 and is named by its file instead, then turns the
        // path around so that problems read from the outside in.
        for (uint32_t node = _node; node > 0; node = _nodes[node].Parent) path.push_back(_nodes[node].Name);
        path.push_back(_scopes.front().File);
        _place.assign(path.rbegin(), path.rend());

        for (const PartDraft& draft : _parts[_node]) {
            Template::Part part{draft.Class, {}, draft.IsEnabled};
            JsonNode given(JsonNode::Kind::Object);
            const Inside inside(*this, draft.Class->Name);
            for (const FieldDraft& field : draft.Fields) {
                // Set anew for each field, because fields of one component may come from different
                // layers and their references from different scopes.
                _names = field.Names;
                CompileField(*draft.Class, field.Name, field.Value, *this, part.Fields);
                // The value is a mere mark: this object tells CheckRequired which fields were
                // given.
                given.Add(field.Name, true);
            }
            CheckRequired(*draft.Class, given, *this);
            _nodes[_node].Parts.push_back(std::move(part));
        }
        _place.clear();
    }

    AssetCatalogue& _catalogue;
    std::vector<std::string>& _problems;
    // A list, since its elements stay where they are as it grows. Layers, field drafts, outer
    // links and _names point into it. The first entry is the scope of the text being compiled.
    std::list<Scope> _scopes;
    std::vector<Template::Node> _nodes;
    std::vector<std::vector<PartDraft>> _parts;  // by node
    uint32_t _node = 0;                          // whose fields are being read
    const Scope* _names = nullptr;               // where their references lead
};

std::shared_ptr<const Template> CompileTemplate(const std::string& name, const JsonNode& root,
                                                AssetCatalogue& catalogue, std::vector<std::string>& problems) {
    return TemplateCompiler(catalogue, problems).Compile(name, root);
}

bool CompileRecord(const ClassInfo& info, const JsonNode& values, AssetCatalogue& catalogue, void* record,
                   std::vector<std::string>& problems) {
    return TemplateCompiler(catalogue, problems).CompileRecord(info, values, record);
}

bool CompileValues(const ClassInfo& info, const JsonNode& values, AssetCatalogue& catalogue,
                   std::vector<BoundField>& fields, std::vector<std::string>& problems) {
    return TemplateCompiler(catalogue, problems).CompileValues(info, values, fields);
}

}  // namespace Engine
