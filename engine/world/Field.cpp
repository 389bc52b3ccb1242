/*
 * Turns authored JSON values into bindings, and members back into text for dumps. Work is split in
 * two: Compile checks a value and resolves its names against the template, then the binding it
 * returns writes the result into a member of each instance. An empty binding means failure, and
 * containers pass it upwards instead of binding half a value. References are kept as node and
 * component indices, because the objects differ from instance to instance. Lists, optionals and
 * records call the types of their contents, so values nest to any depth.
 */
#include "engine/world/Field.h"

#include <cxxabi.h>

#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include "engine/drawing/Color.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Curve.h"
#include "engine/world/Event.h"
#include "engine/world/FieldCompiler.h"
#include "engine/world/Template.h"

namespace Engine {

using Common::JsonNode;

namespace {

/// A binding that copies the same value into every instance.
template <class T>
FieldBinding Constant(T value) {
    // The value is captured by copy, so the JSON may go once compiling is done. Nothing checks the
    // cast: T has to be the exact type of the member.
    return [value = std::move(value)](void* member, const TemplateInstance&) { *static_cast<T*>(member) = value; };
}

// Texts are shown in quotes and other values by kind only. The number 300 for an unsigned byte
// gives "expected a whole number from 0 to 255, found a number".
FieldBinding WrongKind(const FieldType& type, const JsonNode& value, FieldCompiler& compiler) {
    const std::string shown = value.IsString() ? "\"" + value.Text() + "\"" : KindName(value.GetKind());
    return compiler.Fail("expected " + type.Name() + ", found " + shown);
}

/// The value behind a symbol, or the value itself.
const JsonNode& Resolve(const JsonNode& value, JsonNode& storage, FieldCompiler& compiler) {
    // The result refers either to value or to storage, so the caller declares storage beside it
    // and keeps both while it reads. A text that is no symbol comes back unchanged.
    return value.IsString() && compiler.TrySymbol(value.Text(), storage) ? storage : value;
}

std::string NumberText(double value) {
    char text[32];
    // Without a precision, to_chars writes the shortest text that reads back as the same double,
    // and that fits in 32 characters. It adds no terminating zero, so the string is built from
    // both ends.
    const auto [end, error] = std::to_chars(text, text + sizeof text, value);
    return error == std::errc{} ? std::string(text, end) : "?";
}

// --- Values

struct BoolType final : FieldType {
    std::string Name() const override { return "true or false"; }
    FieldBinding Compile(const JsonNode& value, FieldCompiler& compiler) const override {
        // Symbols are not looked up here, so a text is refused even if it names one.
        return value.IsBool() ? Constant(value.Bool()) : WrongKind(*this, value, compiler);
    }
    std::string ToText(const void* member) const override {
        return *static_cast<const bool*>(member) ? "true" : "false";
    }
};

struct TextType final : FieldType {
    std::string Name() const override { return "a text"; }
    FieldBinding Compile(const JsonNode& value, FieldCompiler& compiler) const override {
        JsonNode storage;
        // The type is checked after the symbol is resolved, so a symbol that stands for a number
        // is refused here and the message shows what was found behind it.
        const JsonNode& resolved = Resolve(value, storage, compiler);
        return resolved.IsString() ? Constant(resolved.Text()) : WrongKind(*this, resolved, compiler);
    }
    std::string ToText(const void* member) const override {
        return "\"" + *static_cast<const std::string*>(member) + "\"";
    }
};

template <class T>
struct NumberType final : FieldType {
    std::string Name() const override {
        if (std::is_floating_point_v<T>) return "a number";
        return "a whole number from " + std::to_string(std::numeric_limits<T>::min()) + " to " +
               std::to_string(std::numeric_limits<T>::max());
    }
    FieldBinding Compile(const JsonNode& value, FieldCompiler& compiler) const override {
        JsonNode storage;
        const JsonNode& resolved = Resolve(value, storage, compiler);
        // A number in quotes is refused, unless the text is a symbol with a number behind it.
        if (!resolved.IsNumber()) return WrongKind(*this, resolved, compiler);
        if constexpr (std::is_floating_point_v<T>) {
            return Constant(static_cast<T>(resolved.Double()));
        } else {
            T number{};
            const std::string& text = resolved.Text();
            // Whole numbers are parsed from their text and not from a double, which would lose
            // digits above 2^53. The range of T is checked by the parse itself: 300 does not fit a
            // uint8_t.
            const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
            // The parse has to use up the whole text. For "1.5" it stops at the point with 1 and
            // no error, so the comparison with the end is what refuses it.
            if (error != std::errc{} || end != text.data() + text.size()) return WrongKind(*this, resolved, compiler);
            return Constant(number);
        }
    }
    std::string ToText(const void* member) const override {
        if constexpr (std::is_floating_point_v<T>) {
            return NumberText(*static_cast<const T*>(member));
        } else {
            return std::to_string(*static_cast<const T*>(member));
        }
    }
};

struct ColorType final : FieldType {
    std::string Name() const override { return "a colour like \"#ffcc00\""; }
    FieldBinding Compile(const JsonNode& value, FieldCompiler& compiler) const override {
        JsonNode storage;
        const JsonNode& resolved = Resolve(value, storage, compiler);
        Color color;
        // TryParse is reached only for texts, and color is used only after it has succeeded.
        if (!resolved.IsString() || !Color::TryParse(resolved.Text(), color)) {
            return WrongKind(*this, resolved, compiler);
        }
        return Constant(color);
    }
    std::string ToText(const void* member) const override { return static_cast<const Color*>(member)->ToHex(); }
};

// Appends to numbers and may leave some behind when it fails, so callers pass an empty list and
// drop it on false. Both limits are inclusive.
bool TryReadNumbers(const JsonNode& value, size_t minimum, size_t maximum, std::vector<float>& numbers) {
    if (!value.IsArray() || value.Count() < minimum || value.Count() > maximum) return false;
    for (const JsonNode& number : value.Children()) {
        if (!number.IsNumber()) return false;
        numbers.push_back(number.Float());
    }
    return true;
}

struct CurveType final : FieldType {
    std::string Name() const override { return "a curve like [[0, 0], [1, 1]]"; }
    FieldBinding Compile(const JsonNode& value, FieldCompiler& compiler) const override {
        Curve curve;
        if (!value.IsArray()) return WrongKind(*this, value, compiler);
        for (const JsonNode& point : value.Children()) {
            std::vector<float> n;
            if (!TryReadNumbers(point, 2, 4, n)) return WrongKind(*this, point, compiler);
            // Curve::At takes the first point later than the time as the end of a segment, which
            // works only if the points are sorted. Equal times are refused too.
            if (!curve.Points.empty() && n[0] <= curve.Points.back().Time) {
                return compiler.Fail("the points of a curve must go forward in time");
            }
            // Fills up the slopes. [0, 5] becomes 0, 5, 0, 0 with flat slopes; [0, 5, 2] becomes
            // 0, 5, 2, 2 with one slope for both sides; four numbers give the slopes in and out
            // separately.
            n.resize(4, n.size() > 2 ? n[2] : 0);
            curve.Points.push_back({n[0], n[1], n[2], n[3]});
        }
        return Constant(std::move(curve));
    }
    std::string ToText(const void* member) const override {
        return "curve of " + std::to_string(static_cast<const Curve*>(member)->Points.size()) + " points";
    }
};

template <class T>
struct VectorType final : FieldType {
    static constexpr int Length = T::length();
    std::string Name() const override { return "a list of " + std::to_string(Length) + " numbers"; }
    FieldBinding Compile(const JsonNode& value, FieldCompiler& compiler) const override {
        std::vector<float> numbers;
        if (!TryReadNumbers(value, Length, Length, numbers)) return WrongKind(*this, value, compiler);
        T vector{};
        for (int i = 0; i < Length; ++i) {
            vector[i] = static_cast<typename T::value_type>(numbers[static_cast<size_t>(i)]);
            // Converting to a whole number drops the fraction, so a difference shows that there
            // was one: 1.5 becomes 1, and 1 is not 1.5. Vectors of floats get their numbers back
            // unchanged.
            if (static_cast<float>(vector[i]) != numbers[static_cast<size_t>(i)]) {
                return compiler.Fail("expected whole numbers");
            }
        }
        return Constant(vector);
    }
    std::string ToText(const void* member) const override {
        std::string text = "[";
        for (int i = 0; i < Length; ++i) {
            text += (i ? ", " : "") + NumberText(static_cast<double>((*static_cast<const T*>(member))[i]));
        }
        return text + "]";
    }
};

// One class serves enums of different sizes: it knows only the number of bytes and the names, and
// moves values through an int64_t.
struct EnumType final : FieldType {
    EnumType(size_t bytes, std::vector<EnumName> names) : Bytes(bytes), Names(std::move(names)) {}

    std::string Name() const override {
        if (Names.empty()) return "a whole number";
        std::string text = "one of";
        for (const auto& [name, value] : Names) text += std::string(text.ends_with("of") ? " " : ", ") + name;
        return text;
    }
    FieldBinding Compile(const JsonNode& value, FieldCompiler& compiler) const override {
        int64_t number = 0;
        // A number is taken without a name for it, as long as it has no fraction. Texts have to
        // consist of known names.
        if (value.IsNumber() && value.Double() == static_cast<double>(value.Long())) {
            number = value.Long();
        } else if (!value.IsString() || !TryRead(value.Text(), number)) {
            return WrongKind(*this, value, compiler);
        }
        return [number, bytes = Bytes](void* member, const TemplateInstance&) {
            // Little-endian machines only, like all that the game runs on.
            std::memcpy(member, &number, bytes);
        };
    }
    std::string ToText(const void* member) const override {
        int64_t number = 0;
        // Only the low bytes are filled, the rest stay zero. The search below therefore compares
        // just Bytes bytes: a one-byte -1 reads as 255 here, while its entry in Names holds -1 in
        // all eight.
        std::memcpy(&number, member, Bytes);
        for (const auto& [name, value] : Names) {
            if (std::memcmp(&value, &number, Bytes) == 0) return name;
        }
        // Combined flags have no entry of their own and appear as a number: with names for 1 and
        // 4, their union is shown as 5.
        return std::to_string(number);
    }
    // Joins names separated by bars: with Left = 1 and Top = 4, "Left|Top" gives 5. Bits are added
    // to number, so it has to start at 0, and it may be partly filled when the result is false.
    // Spaces around a bar are not skipped.
    bool TryRead(std::string_view text, int64_t& number) const {
        while (true) {
            const size_t bar = text.find('|');
            const auto match =
                std::find_if(Names.begin(), Names.end(),
                             [part = text.substr(0, bar)](const EnumName& n) { return part == n.first; });
            if (match == Names.end()) return false;
            number |= match->second;
            if (bar == std::string_view::npos) return true;
            text.remove_prefix(bar + 1);
        }
    }

    size_t Bytes;
    std::vector<EnumName> Names;
};

// --- References

struct ObjectType final : FieldType {
    std::string Name() const override { return "reference to an object"; }
    FieldBinding Compile(const JsonNode& value, FieldCompiler& compiler) const override {
        if (value.IsNull()) return Constant(Ref<SceneObject>());
        if (!value.IsString()) return WrongKind(*this, value, compiler);
        const uint32_t node = compiler.FindNode(value.Text());
        if (node == FieldCompiler::NotFound) return {};
        // The index is the same for every instance of the template; the object behind it is looked
        // up when the binding runs.
        return [node](void* member, const TemplateInstance& instance) {
            *static_cast<Ref<SceneObject>*>(member) = instance.Objects[node];
        };
    }
    std::string ToText(const void* member) const override {
        const SceneObject* target = static_cast<const Ref<SceneObject>*>(member)->Get();
        return target ? target->Path() : "none";
    }
};

struct EventType final : FieldType {
    std::string Name() const override { return "a function like \"#panel.Hide\", or a list of these"; }
    // A single text and a list of texts both add listeners to the event and replace none. One bad
    // entry makes the whole list fail, so no event is bound with a part of its listeners.
    FieldBinding Compile(const JsonNode& value, FieldCompiler& compiler) const override {
        if (value.IsString()) return CompileOne(value, compiler);
        if (!value.IsArray()) return WrongKind(*this, value, compiler);
        std::vector<FieldBinding> listeners;
        for (const JsonNode& entry : value.Children()) {
            if (!entry.IsString()) return WrongKind(*this, entry, compiler);
            listeners.push_back(CompileOne(entry, compiler));
            if (!listeners.back()) return {};
        }
        return [listeners = std::move(listeners)](void* member, const TemplateInstance& instance) {
            for (const FieldBinding& listener : listeners) listener(member, instance);
        };
    }
    std::string ToText(const void* member) const override {
        return static_cast<const Event<>*>(member)->IsEmpty() ? "no listeners" : "listeners";
    }

private:
    FieldBinding CompileOne(const JsonNode& value, FieldCompiler& compiler) const {
        const std::string& text = value.Text();
        // The last dot separates the function, so the reference before it may contain dots:
        // "#panel.Hide" splits into "#panel" and "Hide".
        const size_t dot = text.rfind('.');
        if (dot == std::string::npos) return WrongKind(*this, value, compiler);
        const uint32_t node = compiler.FindNode(text.substr(0, dot));
        if (node == FieldCompiler::NotFound) return {};
        const std::string name = text.substr(dot + 1);
        // Components are tried in their order on the node, and the first whose class has the
        // function is taken, even if a later one has it too.
        for (uint32_t component = 0; component < compiler.ComponentCount(node); ++component) {
            const MethodInfo* method = compiler.ComponentClass(node, component).FindMethod(name);
            if (!method) continue;
            return [node, component, call = method->Call](void* member, const TemplateInstance& instance) {
                const Ref<Component> target = instance.ComponentAt(node, component);
                // Authored listeners stay when game code calls RemoveAll. The component is held by
                // Ref and asked for at each raise, so the event may outlive it: the call is then
                // skipped.
                static_cast<Event<>*>(member)->AddAuthored([target, call] {
                    if (Component* alive = target.Get()) call(*alive);
                });
            };
        }
        return compiler.Fail("nothing on \"" + text.substr(0, dot) + "\" has a function " + name);
    }
};

}  // namespace

const char* KindName(JsonNode::Kind kind) {
    switch (kind) {
        case JsonNode::Kind::Null:
            return "null";
        case JsonNode::Kind::String:
            return "a text";
        case JsonNode::Kind::Number:
            return "a number";
        case JsonNode::Kind::Object:
            return "an object";
        case JsonNode::Kind::Array:
            return "a list";
        case JsonNode::Kind::Bool:
            return "true or false";
    }
    return "";
}

// The types are static and hold no state, so callers may keep the reference and share it among
// fields. Curve is the case that leaves the switch, which gives the function a return on every
// path.
const FieldType& ValueFieldType(ValueKind kind) {
    static const BoolType boolType;
    static const TextType textType;
    static const ColorType colorType;
    static const CurveType curveType;
    switch (kind) {
        case ValueKind::Bool:
            return boolType;
        case ValueKind::Text:
            return textType;
        case ValueKind::Color:
            return colorType;
        case ValueKind::Curve:
            break;
    }
    return curveType;
}

// Each T gets one static instance, made when it is first asked for.
template <class T>
static const FieldType& OneNumberType() {
    static const NumberType<T> type;
    return type;
}

const FieldType& NumberFieldType(bool isFloat, bool isSigned, size_t bytes) {
    // Any floating-point size other than 4 is treated as double, and below any integer size other
    // than 1, 2 and 4 as 64 bits.
    if (isFloat) return bytes == 4 ? OneNumberType<float>() : OneNumberType<double>();
    switch (bytes) {
        case 1:
            return isSigned ? OneNumberType<int8_t>() : OneNumberType<uint8_t>();
        case 2:
            return isSigned ? OneNumberType<int16_t>() : OneNumberType<uint16_t>();
        case 4:
            return isSigned ? OneNumberType<int32_t>() : OneNumberType<uint32_t>();
        default:
            return isSigned ? OneNumberType<int64_t>() : OneNumberType<uint64_t>();
    }
}

const FieldType& VectorFieldType(bool isFloat, int length) {
    static const VectorType<glm::vec2> vec2;
    static const VectorType<glm::vec3> vec3;
    static const VectorType<glm::vec4> vec4;
    static const VectorType<glm::ivec2> ivec2;
    static const VectorType<glm::ivec3> ivec3;
    static const VectorType<glm::ivec4> ivec4;
    const std::array<const FieldType*, 6> types{&vec2, &vec3, &vec4, &ivec2, &ivec3, &ivec4};
    // Length has to be 2, 3 or 4. Floats take places 0 to 2 and whole numbers 3 to 5: a
    // whole-number vector of length 3 gives 3 - 2 + 3 = 4, which is ivec3.
    return *types[static_cast<size_t>(length - 2 + (isFloat ? 0 : 3))];
}

// Unlike the shared types above, each call makes a new one, because the names differ from enum to
// enum. The caller owns it.
std::unique_ptr<FieldType> MakeEnumFieldType(size_t bytes, std::vector<EnumName> names) {
    return std::make_unique<EnumType>(bytes, std::move(names));
}

const FieldType& ObjectReferenceFieldType() {
    static const ObjectType type;
    return type;
}

const FieldType& EventFieldType() {
    static const EventType type;
    return type;
}

FieldBinding ReferenceFieldType::Compile(const JsonNode& value, FieldCompiler& compiler) const {
    if (value.IsNull()) {
        return [this](void* member, const TemplateInstance&) { Set(member, nullptr); };
    }
    if (!value.IsString()) return WrongKind(*this, value, compiler);
    const uint32_t node = compiler.FindNode(value.Text());
    if (node == FieldCompiler::NotFound) return {};
    for (uint32_t component = 0; component < compiler.ComponentCount(node); ++component) {
        // No instance exists while compiling, so the sample of each class is asked whether it
        // fits. The first component that matches is taken.
        if (!Matches(compiler.Classes().Sample(compiler.ComponentClass(node, component)))) continue;
        // The binding keeps a pointer to this type, so the type has to live at least as long as
        // the binding.
        return [this, node, component](void* member, const TemplateInstance& instance) {
            Set(member, instance.ComponentAt(node, component));
        };
    }
    return compiler.Fail("\"" + value.Text() + "\" has no " + TargetName());
}

FieldBinding PrototypeFieldType::Compile(const JsonNode& value, FieldCompiler& compiler) const {
    if (value.IsNull()) return Constant(PrototypeSource());
    if (!value.IsString()) return WrongKind(*this, value, compiler);
    const PrototypeSource source = compiler.FindPrototype(value.Text(), *this);
    // A result with a Source is complete and the same for every instance. It has to be checked
    // first, since Node alone decides the two cases that follow.
    if (source.Source) return Constant(source);
    if (source.Node == FieldCompiler::NotFound) return {};
    // Here only the node is known while compiling. The instance adds its own source and a weak
    // reference to itself, so a prototype does not keep the instance alive.
    return [node = source.Node](void* member, const TemplateInstance& instance) {
        auto& prototype = *static_cast<PrototypeSource*>(member);
        prototype.Source = instance.Source;
        prototype.Node = node;
        prototype.Within = instance.weak_from_this();
    };
}

std::string PrototypeFieldType::ToText(const void* member) const {
    const auto& prototype = *static_cast<const PrototypeSource*>(member);
    return prototype ? prototype.Source->Name() + ":" + std::to_string(prototype.Node) : "none";
}

std::string AssetFieldType::Name() const {
    return ReadableTypeName(Type()) + " by address";
}

FieldBinding AssetFieldType::Compile(const JsonNode& value, FieldCompiler& compiler) const {
    if (value.IsNull()) {
        return [this](void* member, const TemplateInstance&) { Set(member, nullptr); };
    }
    if (!value.IsString()) return WrongKind(*this, value, compiler);
    const std::shared_ptr<const void> asset = compiler.FindAsset(value.Text(), *this);
    if (!asset) return {};
    // The binding shares ownership, so the asset stays in memory as long as the binding does, even
    // when no instance uses it.
    return [this, asset](void* member, const TemplateInstance&) { Set(member, asset); };
}

std::string AssetFieldType::ToText(const void* member) const {
    // All shared pointers have one layout; only whether it is empty matters here.
    return *static_cast<const std::shared_ptr<const void>*>(member) ? ReadableTypeName(Type()) : "none";
}

// All elements are compiled before anything is bound, and the first bad one makes the list fail.
// An empty list is valid and gives the member a size of 0.
FieldBinding ListFieldType::Compile(const JsonNode& value, FieldCompiler& compiler) const {
    if (!value.IsArray()) return WrongKind(*this, value, compiler);
    std::vector<FieldBinding> elements;
    for (const JsonNode& element : value.Children()) {
        elements.push_back(Element().Compile(element, compiler));
        if (!elements.back()) return {};
    }
    return [this, elements = std::move(elements)](void* member, const TemplateInstance& instance) {
        // The size is set before the first At, since elements need their place before they can be
        // written, and growing a list may move those it already has.
        Resize(member, elements.size());
        for (size_t i = 0; i < elements.size(); ++i) elements[i](At(member, i), instance);
    };
}

std::string ListFieldType::ToText(const void* member) const {
    // Only reads: the cast is there because elements are found the same way for writing.
    void* list = const_cast<void*>(member);
    std::string text = "[";
    for (size_t i = 0; i < Count(member); ++i) text += (i ? ", " : "") + Element().ToText(At(list, i));
    return text + "]";
}

FieldBinding OptionalFieldType::Compile(const JsonNode& value, FieldCompiler& compiler) const {
    // Null is dealt with here and never reaches the content type, so an optional can be emptied
    // even if its content refuses null.
    if (value.IsNull()) return [this](void* member, const TemplateInstance&) { Clear(member); };
    FieldBinding content = Content().Compile(value, compiler);
    if (!content) return {};
    return [this, content = std::move(content)](void* member, const TemplateInstance& instance) {
        // Fill runs for each instance and returns the place of the content, which the inner
        // binding then writes.
        content(Fill(member), instance);
    };
}

std::string OptionalFieldType::ToText(const void* member) const {
    const void* const value = Read(member);
    return value ? Content().ToText(value) : "none";
}

std::string RecordFieldType::Name() const {
    return "record " + Info().Name;
}

FieldBinding RecordFieldType::Compile(const JsonNode& value, FieldCompiler& compiler) const {
    std::vector<BoundField> fields;
    if (!value.IsObject()) return WrongKind(*this, value, compiler);
    if (!CompileFields(Info(), value, compiler, fields)) return {};
    return [fields = std::move(fields)](void* member, const TemplateInstance& instance) {
        // Only fields that the JSON names are written; the others keep what the record already
        // holds. Each BoundField points into the field table, which therefore has to outlive the
        // binding.
        for (const BoundField& field : fields) field.Bind(field.Field->Member(member), instance);
    };
}

std::string RecordFieldType::ToText(const void* member) const {
    std::string text = "{";
    for (const FieldInfo& field : Info().Fields) {
        // The opening brace counts as one character, so a longer text means that a field came
        // before and a comma is due. The cast is needed by Member; the value is only read.
        text += (text.size() > 1 ? ", " : "") + field.Name + ": " +
                field.Type->ToText(field.Member(const_cast<void*>(member)));
    }
    return text + "}";
}

bool CompileField(const ClassInfo& info, const std::string& name, const JsonNode& value, FieldCompiler& compiler,
                  std::vector<BoundField>& fields) {
    // Receives the field's name and lives until the function returns, so it covers the failed
    // lookup as well as everything compiled inside the value.
    const FieldCompiler::Inside inside(compiler, name);
    const FieldInfo* field = info.FindField(name);
    if (!field) {
        compiler.Fail(info.Name + " has no such field");
        return false;
    }
    FieldBinding binding = field->Type->Compile(value, compiler);
    if (!binding) return false;
    fields.push_back({field, std::move(binding)});
    return true;
}

// Goes through the whole table, including the fields of the bases, and does not stop at the first
// gap, so one run reports every missing field.
bool CheckRequired(const ClassInfo& info, const JsonNode& values, FieldCompiler& compiler) {
    bool isComplete = true;
    for (const FieldInfo& field : info.Fields) {
        const JsonNode* value = values.Find(field.Name);
        // An explicit null counts as missing, even where the type itself accepts null, as
        // references do.
        if (field.Flags != Required || (value && !value->IsNull())) continue;
        const FieldCompiler::Inside inside(compiler, field.Name);
        compiler.Fail(info.Name + " needs this field: " + field.Type->Name());
        isComplete = false;
    }
    return isComplete;
}

bool CompileFields(const ClassInfo& info, const JsonNode& values, FieldCompiler& compiler,
                   std::vector<BoundField>& fields) {
    bool isComplete = true;
    for (size_t i = 0; i < values.Count(); ++i) {
        // The &= calls CompileField even after a failure, so all bad fields are reported together.
        // The list then holds those that worked, and is meant for use only when the result is
        // true.
        isComplete &= CompileField(info, values.Keys()[i], values.Children()[i], compiler, fields);
    }
    // CheckRequired stands first: after isComplete, the && would skip it as soon as one field had
    // failed.
    return CheckRequired(info, values, compiler) && isComplete;
}

std::string ReadableTypeName(std::type_index type) {
    int status = 0;
    // The demangled text comes from malloc, hence free as the deleter. On failure the pointer is
    // null and the raw name is used instead.
    std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    const std::string name = status == 0 ? text.get() : type.name();
    // Drops the namespace: "Engine::Text" becomes "Text". Names with template arguments stay
    // whole, because their last "::" may lie inside the brackets, where a cut would leave a broken
    // piece.
    const size_t scope = name.find('<') == std::string::npos ? name.rfind("::") : std::string::npos;
    return scope == std::string::npos ? name : name.substr(scope + 2);
}

std::string DescribeTarget(const Component* target) {
    return target ? target->Describe() : "none";
}

}  // namespace Engine
