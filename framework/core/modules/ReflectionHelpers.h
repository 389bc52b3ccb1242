#pragma once
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeindex>
#include <vector>

#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// The classes that the program makes by itself: modules and the implementations of an interface that somebody looks
/// for. Registration is an explicit list; its order is the order in which modules are constructed.
class ReflectionHelpers {
public:
    struct Class {
        struct Base {
            std::type_index Type;
            /// A new object seen as that base; null for an abstract class.
            void* (*Make)();
        };
        std::type_index Type;
        std::string FullName;
        bool IsAbstract;
        std::vector<Base> Bases;

        bool Is(std::type_index type) const { return Type == type || FindBase(type); }
        const Base* FindBase(std::type_index type) const;
    };

    /// An entry of an ignore list. Id is "class" (exactly Type), "parent" (derives from it) or "interface" (either).
    struct ClassPair {
        std::string_view Id;
        std::type_index Type;
    };

    /// Registers T, to be found as any of the Bases; a second registration changes nothing.
    template <class T, class... Bases>
    static void Register() {
        static_assert((std::is_base_of_v<Bases, T> && ...));
        static_assert((std::has_virtual_destructor_v<Bases> && ...));
        std::vector<Class::Base> bases{{typeid(Bases), &Make<T, Bases>}...};
        if constexpr (std::is_base_of_v<IManualModule, T>) bases.push_back({typeid(IManualModule), nullptr});
        Add(typeid(T), std::is_abstract_v<T>, std::move(bases));
    }
    /// Forgets all classes.
    static void Clear();

    static const std::vector<Class>& GetTypes();
    /// The first class with exactly that full name, or null.
    static const Class* FindType(std::string_view fullName);

    /// Tells every concrete class that can be seen as `type`, in the order of registration.
    static void FindClassOfType(std::type_index type, const std::function<void(const Class&)>& callback,
                                std::span<const ClassPair> ignoreTypes = {});

    /// Makes one object of every class that FindClassOfType tells. Exceptions of constructors reach the caller.
    template <class T>
    static void InstantiateClassOfType(const std::function<void(std::unique_ptr<T>)>& callback,
                                       std::span<const ClassPair> ignoreTypes = {}) {
        FindClassOfType(
            typeid(T), [&](const Class& found) { callback(Instantiate<T>(found)); }, ignoreTypes);
    }
    template <class T>
    static std::unique_ptr<T> Instantiate(const Class& found) {
        return std::unique_ptr<T>(static_cast<T*>(found.FindBase(typeid(T))->Make()));
    }

private:
    template <class T, class Base>
    static void* Make() {
        if constexpr (std::is_abstract_v<T>) {
            return nullptr;
        } else {
            return static_cast<Base*>(new T());
        }
    }
    static void Add(const std::type_info& type, bool isAbstract, std::vector<Class::Base> bases);
};

}  // namespace Ostrels
