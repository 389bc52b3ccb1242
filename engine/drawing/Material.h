#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include <glm/vec4.hpp>
#include "engine/drawing/Color.h"
#include "engine/drawing/Texture.h"

namespace Engine {

/// A property's name as a number, resolved once and kept. Main thread only.
class PropertyId {
public:
    explicit PropertyId(std::string_view name);
    const std::string& Name() const;
    bool operator==(const PropertyId&) const = default;

private:
    uint32_t _index;
};

/// Values by property. Floats, colours and vectors are all four numbers to the device.
class PropertyBlock {
public:
    void Set(PropertyId id, const glm::vec4& value);
    const glm::vec4* Find(PropertyId id) const;
    const std::vector<std::pair<PropertyId, glm::vec4>>& All() const { return _values; }

private:
    std::vector<std::pair<PropertyId, glm::vec4>> _values;
};

enum class BlendMode : uint8_t { Normal, Additive, Multiply };
constexpr std::pair<const char*, BlendMode> BlendModeNames[] = {
    {"Normal", BlendMode::Normal}, {"Additive", BlendMode::Additive}, {"Multiply", BlendMode::Multiply}};
constexpr auto& NamesOf(BlendMode) {
    return BlendModeNames;
}

/// How something is shaded: a shader and its property values. Drawing without a material is the common, fastest case.
///
/// Shaders and their properties:
///   "Sprite"     nothing more than texture times tint
///   "Grayscale"  _EffectAmount, _GrayPhase   0 full colour .. 1 grey; the stronger of the two counts
///   "Creature"   _FillColor, _FillPhase, _Alpha, _GrayPhase   blends towards a flat colour
///   "Shadow"     _BaseColor   the texture's shape in one colour
///   "Outline"    _OutlineColor, _OutlineWidth (texture pixels)   a line around the texture's shape
class Material {
public:
    /// An unknown shader draws like "Sprite"; ask `HasShader` where the name comes from outside.
    explicit Material(std::string_view shader = "Sprite");
    static bool HasShader(std::string_view name);
    std::shared_ptr<Material> Copy() const { return std::make_shared<Material>(*this); }

    const std::string& Shader() const { return _shader; }
    bool HasProperty(PropertyId id) const { return _properties.Find(id) != nullptr; }
    /// Reading or writing a property that the shader does not have is harmless: it reads as 0 and changes no picture.
    float GetFloat(PropertyId id) const { return GetVector(id).x; }
    Color GetColor(PropertyId id) const;
    glm::vec4 GetVector(PropertyId id) const;
    void SetFloat(PropertyId id, float value) { SetVector(id, {value, 0, 0, 0}); }
    void SetColor(PropertyId id, const Color& value) { SetVector(id, {value.R, value.G, value.B, value.A}); }
    void SetVector(PropertyId id, const glm::vec4& value);
    const PropertyBlock& Properties() const { return _properties; }

    /// "_MainTex": used by meshes that bring no texture of their own. May be null.
    std::shared_ptr<Texture> MainTexture;
    BlendMode Blend = BlendMode::Normal;
    /// For solid scenery: hides what lies behind it in the world, whatever the order of drawing.
    bool WritesDepth = false;

private:
    std::string _shader;
    PropertyBlock _properties;
};

}  // namespace Engine
