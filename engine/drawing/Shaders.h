#pragma once
#include <glm/vec4.hpp>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

/// One way of shading: a function from the element's own colour to the one that shows, and the values it reads.
struct ShaderSource {
    std::string_view Name;
    /// GLSL: `vec4 Shade(vec4 color)`, premultiplied in and out. `Picture` and `vUv` may be read again.
    std::string_view Code;
    std::vector<std::pair<std::string_view, glm::vec4>> Properties;  // with the values that a new material has
};

std::span<const ShaderSource> AllShaders();  // the first is the plain one
const ShaderSource* FindShader(std::string_view name);

/// Marks where something is, for elements that fade as one layer.
extern const ShaderSource CoverShader;

/// Devices that run both sides of every branch want programs without any, so each shader has one for what it draws.
enum class TextureUse { None, Picture, PictureAndGlyphs, Count };

extern const char* const VertexProgram;
std::string FragmentProgram(const ShaderSource& shader, TextureUse textures);

// Passes over a whole picture; they bring their own corners.
extern const char* const WholePictureProgram;
extern const char* const GlowProgram;  // blurs along `Step`; `Threshold` leaves only what is brighter
/// The fields of `PictureEffects`; only the named parts cost anything.
std::string EffectsProgram(bool hasParting, bool hasBloom, bool hasVignette);

}  // namespace Engine
