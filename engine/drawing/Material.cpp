/*
 * Turns property names into indices of one shared list and keeps shader values in small blocks
 * that are searched linearly. A Material copies its shader's default values when constructed, and
 * that set decides which properties later writes may change.
 */
#include "engine/drawing/Material.h"

#include <algorithm>

#include "engine/drawing/Shaders.h"

namespace Engine {
namespace {
std::vector<std::string>& PropertyNames() {
    static std::vector<std::string> names;
    return names;
}
}  // namespace

PropertyId::PropertyId(std::string_view name) {
    auto& names = PropertyNames();
    const auto found = std::ranges::find(names, name);
    // Must be taken before appending: for a new name `found` is the end, so the index equals the
    // old size, the very slot the name then gets. With two names stored, a third gets 2.
    _index = uint32_t(found - names.begin());
    if (found == names.end()) names.emplace_back(name);
}

const std::string& PropertyId::Name() const {
    return PropertyNames()[_index];
}

void PropertyBlock::Set(PropertyId id, const glm::vec4& value) {
    for (auto& [known, old] : _values)
        if (known == id) {
            old = value;
            return;
        }
    // Reached only when the id is absent, so each id occurs once and Find may stop at its first
    // match.
    _values.emplace_back(id, value);
}

const glm::vec4* PropertyBlock::Find(PropertyId id) const {
    for (const auto& [known, value] : _values)
        if (known == id) return &value;
    return nullptr;
}

Material::Material(std::string_view shader) {
    const ShaderSource* source = FindShader(shader);
    // The first listed shader stands in for an unknown name, so that list must not be empty.
    if (!source) source = &AllShaders().front();
    _shader = source->Name;
    for (const auto& [name, value] : source->Properties) _properties.Set(PropertyId(name), value);
}

bool Material::HasShader(std::string_view name) {
    return FindShader(name) != nullptr;
}

glm::vec4 Material::GetVector(PropertyId id) const {
    const glm::vec4* value = _properties.Find(id);
    return value ? *value : glm::vec4(0);
}

Color Material::GetColor(PropertyId id) const {
    const glm::vec4 value = GetVector(id);
    return {value.r, value.g, value.b, value.a};
}

void Material::SetVector(PropertyId id, const glm::vec4& value) {
    if (HasProperty(id)) _properties.Set(id, value);
}

}  // namespace Engine
