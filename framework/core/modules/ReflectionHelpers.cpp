/*
 * Keeps the list of registered classes and answers searches in it. Add appends to one static
 * vector that the lookups walk from front to back, so registration order decides the order of
 * callbacks and which of two equal names FindType returns. Pointers and references given out lead
 * into that vector: adding a class may move its elements and Clear destroys them, so a callback
 * must do neither while FindClassOfType is still looping.
 */
#include "framework/core/modules/ReflectionHelpers.h"

#include "engine/world/Field.h"

namespace Ostrels {
namespace {

std::vector<ReflectionHelpers::Class>& Classes() {
    static std::vector<ReflectionHelpers::Class> classes;
    return classes;
}

// An Id other than these three matches nothing, so such an entry leaves out no class.
bool Matches(const ReflectionHelpers::Class& found, const ReflectionHelpers::ClassPair& ignored) {
    if (ignored.Id == "class") return found.Type == ignored.Type;
    if (ignored.Id == "parent") return found.FindBase(ignored.Type) != nullptr;
    return ignored.Id == "interface" && found.Is(ignored.Type);
}

}  // namespace

const ReflectionHelpers::Class::Base* ReflectionHelpers::Class::FindBase(std::type_index type) const {
    const auto found = std::find_if(Bases.begin(), Bases.end(), [&](const Base& base) { return base.Type == type; });
    return found == Bases.end() ? nullptr : &*found;
}

void ReflectionHelpers::Add(const std::type_info& type, bool isAbstract, std::vector<Class::Base> bases) {
    std::vector<Class>& classes = Classes();
    // The first registration of a type wins; the bases of a later one are dropped.
    if (std::none_of(classes.begin(), classes.end(), [&](const Class& known) { return known.Type == type; })) {
        classes.push_back({type, Engine::ReadableTypeName(type), isAbstract, std::move(bases)});
    }
}

void ReflectionHelpers::Clear() {
    Classes().clear();
}

const std::vector<ReflectionHelpers::Class>& ReflectionHelpers::GetTypes() {
    return Classes();
}

const ReflectionHelpers::Class* ReflectionHelpers::FindType(std::string_view fullName) {
    for (const Class& found : Classes()) {
        if (found.FullName == fullName) return &found;
    }
    return nullptr;
}

void ReflectionHelpers::FindClassOfType(std::type_index type, const std::function<void(const Class&)>& callback,
                                        std::span<const ClassPair> ignoreTypes) {
    for (const Class& found : Classes()) {
        // Looks only at the bases named in Register, so a class is not told for its own type
        // unless it was listed there.
        if (found.IsAbstract || !found.FindBase(type)) continue;
        if (std::none_of(ignoreTypes.begin(), ignoreTypes.end(),
                         [&](const ClassPair& ignored) { return Matches(found, ignored); })) {
            callback(found);
        }
    }
}

}  // namespace Ostrels
