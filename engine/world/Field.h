// Authored fields: what a template may set on a component, an asset or a record, by the name that the field has in
// code.
//
// Kinds: bool, whole and floating numbers, std::string, enumerations, Color, glm vectors, Curve, Ref<SceneObject>,
// Ref<component or interface>, std::shared_ptr<const asset>, Prototype<component>, Event<>, records with ENGINE_RECORD,
// and std::vector or std::optional of any of these.
#pragma once
#include <array>
#include <functional>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeindex>
#include <utility>
#include <vector>

#include "engine/world/Object.h"

namespace Common {
class JsonNode;
}

namespace Engine {

class Component;
class FieldCompiler;
class SceneObject;
struct ClassInfo;
struct Color;
struct Curve;
struct TemplateInstance;
template <class T>
class ClassBuilder;
template <class... Args>
class Event;
template <class T>
class Prototype;

enum FieldFlags { Optional = 0, Required = 1 };

/// Writes an authored value into a member of a fresh instance.
using FieldBinding = std::function<void(void* member, const TemplateInstance& instance)>;

// One object of this kind serves every member of the same C++ type, so it must keep nothing about
// a single field. Members are passed as void*, and each implementation casts to the exact type it
// was made for; a pointer to anything else is undefined behaviour.
class FieldType {
public:
    virtual ~FieldType() = default;
    virtual std::string Name() const = 0;
    /// Reads the value from a template. An empty binding means that it was refused; the compiler knows why.
    virtual FieldBinding Compile(const Common::JsonNode& value, FieldCompiler& compiler) const = 0;
    /// The member's present value, for people.
    virtual std::string ToText(const void* member) const = 0;
};

struct FieldInfo {
    std::string Name;
    FieldFlags Flags;
    // Not owned. MakeField stores the address of what TypeOf returns, so that object has to
    // outlive this one.
    const FieldType* Type;
    // For a class that derives from Object, the pointer must be converted to Object* before it
    // becomes void*, because the function casts it back through Object. A plain pointer to the
    // derived class could be off by the offset of its Object base.
    void* (*Member)(void* owner);  // owner: an Object for classes, else the record
};

// What follows finds the FieldType of a member's type.

enum class ValueKind { Bool, Text, Color, Curve };

/// Built-in values that need no template code of their own.
const FieldType& ValueFieldType(ValueKind kind);
// Chosen by shape and not by type name: int32_t asks for (false, true, 4), uint8_t for (false,
// false, 1) and float for (true, true, 4).
const FieldType& NumberFieldType(bool isFloat, bool isSigned, size_t bytes);
const FieldType& VectorFieldType(bool isFloat, int length);

using EnumName = std::pair<const char*, int64_t>;

/// An enumeration is authored by name when a function `NamesOf(E)` next to it returns a list of EnumName (flags join
/// as "A|B"), and otherwise as a number.
std::unique_ptr<FieldType> MakeEnumFieldType(size_t bytes, std::vector<EnumName> names);

/// References to components and interfaces.
class ReferenceFieldType : public FieldType {
public:
    virtual bool Matches(const Component& component) const = 0;
    // Ask Matches first: ReferenceTo casts dynamically, so a target of the wrong class leaves an
    // empty reference without any message.
    virtual void Set(void* member, Component* target) const = 0;
    virtual std::string TargetName() const = 0;
    std::string Name() const override { return "reference to " + TargetName(); }
    FieldBinding Compile(const Common::JsonNode& value, FieldCompiler& compiler) const override;
};

/// Loaded content, by address.
class AssetFieldType : public FieldType {
public:
    // The asset comes with its type erased, and AssetOf casts it back unchecked. Compare with
    // Type() before calling this.
    virtual void Set(void* member, const std::shared_ptr<const void>& asset) const = 0;
    virtual const std::type_info& Type() const = 0;
    std::string Name() const override;
    FieldBinding Compile(const Common::JsonNode& value, FieldCompiler& compiler) const override;
    std::string ToText(const void* member) const override;
};

/// A template, or an inactive child used as one: see Prototype.
class PrototypeFieldType : public ReferenceFieldType {
public:
    FieldBinding Compile(const Common::JsonNode& value, FieldCompiler& compiler) const override;
    std::string ToText(const void* member) const override;
    // Does nothing, because a prototype is not bound to a live component. The base class is there
    // for Matches and TargetName, by which FieldCompiler::FindPrototype can check a candidate.
    void Set(void*, Component*) const override {}
    std::string Name() const override { return "template with " + TargetName(); }
};

// Lets a vector be filled without knowing its element type: Resize makes the elements, At gives
// the address of each, and a binding of Element() can write there. A later Resize may move the
// elements, so addresses from At must not be kept across it.
class ListFieldType : public FieldType {
public:
    virtual const FieldType& Element() const = 0;
    virtual void Resize(void* list, size_t count) const = 0;
    virtual size_t Count(const void* list) const = 0;
    // The index is not checked and must be below Count.
    virtual void* At(void* list, size_t index) const = 0;
    std::string Name() const override { return "list of " + Element().Name(); }
    FieldBinding Compile(const Common::JsonNode& value, FieldCompiler& compiler) const override;
    std::string ToText(const void* member) const override;
};

/// What may be missing: null, or not authored at all.
class OptionalFieldType : public FieldType {
public:
    virtual const FieldType& Content() const = 0;
    virtual void Clear(void* member) const = 0;
    // Puts a default content in place and returns its address, for a binding of Content() to write
    // into. A content that was there before is destroyed, and with it whatever Read pointed to.
    virtual void* Fill(void* member) const = 0;
    /// Null when there is none.
    virtual const void* Read(const void* member) const = 0;
    std::string Name() const override { return Content().Name(); }
    FieldBinding Compile(const Common::JsonNode& value, FieldCompiler& compiler) const override;
    std::string ToText(const void* member) const override;
};

class RecordFieldType : public FieldType {
public:
    virtual const ClassInfo& Info() const = 0;
    std::string Name() const override;
    FieldBinding Compile(const Common::JsonNode& value, FieldCompiler& compiler) const override;
    std::string ToText(const void* member) const override;
};

/// Event<>: the functions of components that listen from the start, "#panel.Hide" or a list of these.
const FieldType& EventFieldType();
const FieldType& ObjectReferenceFieldType();

std::string ReadableTypeName(std::type_index type);
std::string DescribeTarget(const Component* target);

namespace Detail {

// The traits below answer false in general and true for one template. Target, Element and Content
// exist only in the true case, so value has to be tested with if constexpr before they are named.
template <class T>
struct IsRef : std::false_type {};
template <class T>
struct IsRef<Ref<T>> : std::true_type {
    using Target = T;
};
template <class T>
struct IsAsset : std::false_type {};
// Only a pointer to const matches. A std::shared_ptr<T> without const is no asset here and would
// end up as a record in TypeOf.
template <class T>
struct IsAsset<std::shared_ptr<const T>> : std::true_type {
    using Target = T;
};
template <class T>
struct IsPrototype : std::false_type {};
template <class T>
struct IsPrototype<Prototype<T>> : std::true_type {
    using Target = T;
};
template <class T>
struct IsList : std::false_type {};
template <class T>
struct IsList<std::vector<T>> : std::true_type {
    using Element = T;
};
template <class T>
struct IsOptional : std::false_type {};
template <class T>
struct IsOptional<std::optional<T>> : std::true_type {
    using Content = T;
};
// A Length of 0 means that the type is no glm vector; Value is missing then.
template <class T>
struct VectorOf {
    static constexpr int Length = 0;
};
template <int N, class V, glm::qualifier Q>
struct VectorOf<glm::vec<N, V, Q>> {
    static constexpr int Length = N;
    using Value = V;
};

// T may be an interface that does not derive from Component: dynamic_cast looks at the whole
// object and finds it sideways.
template <class T>
bool Is(const Component& component) {
    if constexpr (std::is_same_v<T, Component>) {
        return true;
    } else {
        return dynamic_cast<const T*>(&component) != nullptr;
    }
}

template <class T>
struct ReferenceTo final : ReferenceFieldType {
    bool Matches(const Component& component) const override { return Is<T>(component); }
    void Set(void* member, Component* target) const override {
        *static_cast<Ref<T>*>(member) = Ref<T>(dynamic_cast<T*>(target));
    }
    std::string TargetName() const override { return ReadableTypeName(typeid(T)); }
    std::string ToText(const void* member) const override {
        // The way back from an interface to its component needs a dynamic cast too. It gives null
        // for a null pointer, so DescribeTarget has to cope with null.
        return DescribeTarget(dynamic_cast<const Component*>(static_cast<const Ref<T>*>(member)->Get()));
    }
};

template <class T>
struct PrototypeOf final : PrototypeFieldType {
    bool Matches(const Component& component) const override { return Is<T>(component); }
    std::string TargetName() const override { return ReadableTypeName(typeid(T)); }
};

template <class T>
struct AssetOf final : AssetFieldType {
    void Set(void* member, const std::shared_ptr<const void>& asset) const override {
        *static_cast<std::shared_ptr<const T>*>(member) = std::static_pointer_cast<const T>(asset);
    }
    const std::type_info& Type() const override { return typeid(T); }
};

// Declared ahead because lists and optionals ask for the type of their content, while TypeOf in
// turn creates lists and optionals.
template <class T>
const FieldType& TypeOf();

// Nesting resolves itself through TypeOf: std::vector<std::optional<float>> gives a ListOf, whose
// Element is an OptionalOf, whose Content is NumberFieldType(true, true, 4).
template <class T>
struct ListOf final : ListFieldType {
    const FieldType& Element() const override { return TypeOf<T>(); }
    // New elements are value-initialized, so T needs a default constructor. Elements within the
    // new count keep their values.
    void Resize(void* list, size_t count) const override { static_cast<std::vector<T>*>(list)->resize(count); }
    size_t Count(const void* list) const override { return static_cast<const std::vector<T>*>(list)->size(); }
    void* At(void* list, size_t index) const override { return &(*static_cast<std::vector<T>*>(list))[index]; }
};

template <class T>
struct OptionalOf final : OptionalFieldType {
    const FieldType& Content() const override { return TypeOf<T>(); }
    void Clear(void* member) const override { static_cast<std::optional<T>*>(member)->reset(); }
    void* Fill(void* member) const override { return &static_cast<std::optional<T>*>(member)->emplace(); }
    const void* Read(const void* member) const override {
        const auto& value = *static_cast<const std::optional<T>*>(member);
        return value ? &*value : nullptr;
    }
};

template <class T>
struct RecordOf final : RecordFieldType {
    const ClassInfo& Info() const override;
};

// E{} only selects the overload of NamesOf by its argument type; its value carries no meaning. The
// names are kept as bare pointers, so they must live as long as the field type does, as string
// literals do.
template <class E>
std::vector<EnumName> EnumNamesOf() {
    std::vector<EnumName> names;
    // Without a NamesOf for E this branch is dropped at compile time, and the empty list stands
    // for an enumeration that is authored as a number.
    if constexpr (requires { NamesOf(E{}); }) {
        for (const auto& [name, value] : NamesOf(E{})) names.emplace_back(name, static_cast<int64_t>(value));
    }
    return names;
}

// Maps a member type to its FieldType at compile time; the first branch that fits wins, so their
// order matters. A local static is created on the first call, which C++ makes thread-safe, and the
// same object is returned from then on.
template <class T>
const FieldType& TypeOf() {
    // Has to come before the arithmetic branch, since bool counts as an arithmetic type and would
    // be taken for an unsigned number of one byte.
    if constexpr (std::is_same_v<T, bool>) {
        return ValueFieldType(ValueKind::Bool);
    } else if constexpr (std::is_enum_v<T>) {
        static const auto type = MakeEnumFieldType(sizeof(T), EnumNamesOf<T>());
        return *type;
    } else if constexpr (std::is_arithmetic_v<T>) {
        return NumberFieldType(std::is_floating_point_v<T>, std::is_signed_v<T>, sizeof(T));
    } else if constexpr (std::is_same_v<T, std::string>) {
        return ValueFieldType(ValueKind::Text);
    } else if constexpr (std::is_same_v<T, Color>) {
        return ValueFieldType(ValueKind::Color);
    } else if constexpr (std::is_same_v<T, Curve>) {
        return ValueFieldType(ValueKind::Curve);
    } else if constexpr (VectorOf<T>::Length != 0) {
        return VectorFieldType(std::is_floating_point_v<typename VectorOf<T>::Value>, VectorOf<T>::Length);
    } else if constexpr (IsList<T>::value) {
        static const ListOf<typename IsList<T>::Element> type;
        return type;
    } else if constexpr (IsOptional<T>::value) {
        static const OptionalOf<typename IsOptional<T>::Content> type;
        return type;
    } else if constexpr (std::is_same_v<T, Ref<SceneObject>>) {
        // Has to come before the IsRef branch, which matches Ref<SceneObject> as well and would
        // treat the object as a component.
        return ObjectReferenceFieldType();
    } else if constexpr (IsPrototype<T>::value) {
        static const PrototypeOf<typename IsPrototype<T>::Target> type;
        return type;
    } else if constexpr (IsAsset<T>::value) {
        static const AssetOf<typename IsAsset<T>::Target> type;
        return type;
    } else if constexpr (IsRef<T>::value) {
        static const ReferenceTo<typename IsRef<T>::Target> type;
        return type;
    } else if constexpr (std::is_same_v<T, Event<>>) {
        return EventFieldType();
    } else {
        // Whatever no branch above recognizes is taken for a record, so a new kind of field needs
        // its own branch before this one.
        static const RecordOf<T> type;
        return type;
    }
}

}  // namespace Detail

// Pointer is a template argument, so the lambda captures nothing and can turn into the plain
// function pointer in FieldInfo. Each member thus gets a function of its own.
template <class Self, auto Pointer>
FieldInfo MakeField(const char* name, FieldFlags flags) {
    using Member = std::remove_cvref_t<decltype(std::declval<Self&>().*Pointer)>;
    return {name, flags, &Detail::TypeOf<Member>(), [](void* owner) -> void* {
                if constexpr (std::is_base_of_v<Object, Self>) {
                    // Goes from void* to exactly the type that was put in, and only then down to
                    // Self, so that the compiler can correct the address when Object is not the
                    // first base.
                    return &(static_cast<Self*>(static_cast<Object*>(owner))->*Pointer);
                } else {
                    return &(static_cast<Self*>(owner)->*Pointer);
                }
            }};
}

}  // namespace Engine
