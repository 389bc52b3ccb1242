// What the engine knows of a class: its name, its bases, how to make one, and its authored fields. One table drives
// loading, checking, dumping and the first template of a screen.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/world/Field.h"
#include "engine/world/Object.h"

namespace Engine {

class Component;
template <class T>
constexpr uint16_t HooksOf();

/// A function that a template may name as a listener: "_onClick": "#panel.Hide".
struct MethodInfo {
    std::string Name;
    void (*Call)(Object& target);
};

struct ClassInfo {
    std::string Name;
    std::type_index Type = typeid(void);
    std::unique_ptr<Component> (*Make)() = nullptr;  // null for an abstract class
    /// For configurations, which are plain records.
    std::shared_ptr<void> (*MakeRecord)() = nullptr;
    uint16_t Hooks = 0;
    std::vector<FieldInfo> Fields;  // those of the bases first
    std::vector<MethodInfo> Methods;

    const FieldInfo* FindField(std::string_view name) const;
    const MethodInfo* FindMethod(std::string_view name) const;
};

/// Collects the fields of T; used by the body that follows ENGINE_CLASS.
template <class T>
class ClassBuilder {
public:
    explicit ClassBuilder(ClassInfo& info) : _info(info) {}
    template <class Base>
    ClassBuilder(const ClassBuilder<Base>& other) : _info(other.Info()) {}

    template <auto Member>
    void AddField(const char* name, FieldFlags flags = Optional) {
        _info.Fields.push_back(MakeField<T, Member>(name, flags));
    }
    template <auto Method>
    void AddMethod(const char* name) {
        _info.Methods.push_back({name, [](Object& target) { (static_cast<T&>(target).*Method)(); }});
    }
    ClassInfo& Info() const { return _info; }

private:
    ClassInfo& _info;
};

/// The table of a class or record, made on first use.
template <class T>
const ClassInfo& ClassInfoOf();

namespace Detail {
template <class T>
const ClassInfo& RecordOf<T>::Info() const {
    return ClassInfoOf<T>();
}
}  // namespace Detail

template <class T>
const ClassInfo& ClassInfoOf() {
    static const ClassInfo info = [] {
        ClassInfo made;
        made.Name = T::ClassName;
        made.Type = typeid(T);
        ClassBuilder<T> builder(made);
        T::DescribeClass(builder);
        if constexpr (std::is_base_of_v<Component, T> && !std::is_abstract_v<T>) {
            made.Make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
            made.Hooks = HooksOf<T>();
        } else if constexpr (!std::is_base_of_v<Object, T> && std::is_default_constructible_v<T>) {
            made.MakeRecord = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
        }
        return made;
    }();
    return info;
}

}  // namespace Engine

/// Opens the field table of a component, an asset or a plain record. The fields of Base come first by themselves.
#define ENGINE_CLASS(Class, Base)                                   \
public:                                                             \
    using Self = Class;                                             \
    static constexpr const char* ClassName = #Class;                \
    static void DescribeClass(Engine::ClassBuilder<Class>& table) { \
        Engine::ClassBuilder<Base> base(table);                     \
        Base::DescribeClass(base);                                  \
        DescribeOwn(table);                                         \
    }                                                               \
    static void DescribeOwn([[maybe_unused]] Engine::ClassBuilder<Class>& table)

/// A plain record without a base.
#define ENGINE_RECORD(Class)                         \
public:                                              \
    using Self = Class;                              \
    static constexpr const char* ClassName = #Class; \
    static void DescribeClass([[maybe_unused]] Engine::ClassBuilder<Class>& table)

/// An authored field, named as in the code: FIELD(_title) or FIELD(_title, Engine::Required).
#define FIELD(member, ...) table.template AddField<&Self::member>(#member __VA_OPT__(, ) __VA_ARGS__)
/// A function without arguments that templates may name as a listener.
#define METHOD(method) table.template AddMethod<&Self::method>(#method)
