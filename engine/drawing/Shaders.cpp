/*
 * Holds the shader texts and puts fragment programs together from them. FragmentProgram joins a
 * head, the uniforms of a shader, its `Shade` function and a shared main, which finds the pixel's
 * own colour and passes it through `Shade`. EffectsProgram does the same for the whole picture,
 * with switches for the extras. Colours are multiplied with their alpha throughout the sprite
 * shaders, so a new `Shade` must take and return them that way.
 */
#include "engine/drawing/Shaders.h"

#include <algorithm>

namespace Engine {
namespace {

// Starts with a line break on purpose: it ends the #define that FragmentProgram puts in front.
constexpr const char* fragmentHead = R"(
precision highp float;
uniform sampler2D Picture;
uniform sampler2D Glyphs;
in vec2 vUv;
in vec4 vColor;
flat in vec3 vShape;
out vec4 Result;
)";

/// A glyph's texture holds 128 on the edge and changes by 16 for each of its pixels. The edge is spread over one pixel
/// of the screen, however large or turned the letter is.
constexpr const char* fragmentMain = R"(
#if TEXTURES == 0
vec4 OwnColor() { return vColor; }
#elif TEXTURES == 1
vec4 OwnColor() { return vShape.x > 1.5 ? vColor : texture(Picture, vUv) * vColor; }
#else
vec4 OwnColor() {
    if (vShape.x < 0.5) return texture(Picture, vUv) * vColor;
    if (vShape.x > 1.5) return vColor;
    vec2 texel = vUv * vec2(textureSize(Glyphs, 0));
    vec2 across = dFdx(texel), along = dFdy(texel);
    float texelsInPixel = sqrt(0.5 * (dot(across, across) + dot(along, along)));
    float inside = (texture(Glyphs, vUv).r * 255.0 - 128.0 + vShape.y) / 16.0;
    return vColor * clamp(inside / (texelsInPixel + vShape.z / 16.0) + 0.5, 0.0, 1.0);
}
#endif
/// Half a step of an 8-bit colour up or down, so that wide glows show no rings.
void main() {
    Result = Shade(OwnColor());
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5;
    Result.rgb += noise * 0.99 / 255.0 * Result.a;
}
)";

// Static, so the addresses and spans handed out stay good. The first entry is the one the renderer
// falls back on, so its place matters. Properties are vec4 uniforms even where the code reads only
// x, and each needs an entry here, because its uniform is declared from that. Outline looks in 12
// directions 30 degrees apart, takes the strongest alpha and leaves out what the shape itself
// covers.
const std::vector<ShaderSource>& Table() {
    static const std::vector<ShaderSource> shaders = {
        {"Sprite", "vec4 Shade(vec4 color) { return color; }", {}},
        {"Grayscale",
         R"(vec4 Shade(vec4 color) {
    float gray = dot(color.rgb, vec3(0.299, 0.587, 0.114));
    return vec4(mix(color.rgb, vec3(gray), clamp(max(_EffectAmount.x, _GrayPhase.x), 0.0, 1.0)), color.a);
})",
         {{"_EffectAmount", {}}, {"_GrayPhase", {}}}},
        {"Creature",
         R"(vec4 Shade(vec4 color) {
    float gray = dot(color.rgb, vec3(0.299, 0.587, 0.114));
    color.rgb = mix(color.rgb, vec3(gray), clamp(_GrayPhase.x, 0.0, 1.0));
    color.rgb = mix(color.rgb, _FillColor.rgb * color.a, clamp(_FillPhase.x, 0.0, 1.0));
    return color * _Alpha.x;
})",
         {{"_FillColor", {1, 1, 1, 1}}, {"_FillPhase", {}}, {"_Alpha", {1, 0, 0, 0}}, {"_GrayPhase", {}}}},
        {"Shadow",
         "vec4 Shade(vec4 color) { return vec4(_BaseColor.rgb * _BaseColor.a, _BaseColor.a) * color.a; }",
         {{"_BaseColor", {0, 0, 0, 0.5f}}}},
        {"Outline",
         R"(vec4 Shade(vec4 color) {
    vec2 step = _OutlineWidth.x / vec2(textureSize(Picture, 0));
    float near = 0.0;
    for (int i = 0; i < 12; i++) {
        float angle = float(i) * 0.5235988;
        near = max(near, texture(Picture, vUv + step * vec2(cos(angle), sin(angle))).a);
    }
    return vec4(_OutlineColor.rgb, 1.0) * _OutlineColor.a * near * (1.0 - color.a) * vColor.a;
})",
         {{"_OutlineColor", {1, 1, 1, 1}}, {"_OutlineWidth", {2, 0, 0, 0}}}},
    };
    return shaders;
}

}  // namespace

// Discarded pixels write no depth, so soft edges below half alpha do not hide what lies behind
// them. It stands outside the table, and FindShader does not know it.
const ShaderSource CoverShader{"Cover", "vec4 Shade(vec4 color) { if (color.a < 0.5) discard; return color; }", {}};

// The text begins right after the bracket, because #version must come before everything else. The
// locations are those that the renderer gives its vertex attributes.
const char* const VertexProgram = R"(#version 300 es
uniform mat4 Projection;
layout(location = 0) in vec3 Position;
layout(location = 1) in vec2 Uv;
layout(location = 2) in vec4 Color;
layout(location = 3) in vec3 Shape;
out vec2 vUv;
out vec4 vColor;
flat out vec3 vShape;
void main() {
    gl_Position = Projection * vec4(Position, 1.0);
    vUv = Uv;
    vColor = Color;
    vShape = Shape;
}
)";

// One triangle larger than the screen: texture coordinates (0,0), (2,0) and (0,2) become positions
// (-1,-1), (3,-1) and (-1,3). The visible part has coordinates from 0 to 1, and no vertex data is
// needed.
const char* const WholePictureProgram = R"(#version 300 es
out vec2 vUv;
void main() {
    vUv = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(vUv * 2.0 - 1.0, 0.0, 1.0);
}
)";

// The seven weights add up to 1 + 2 * (0.75 + 0.32 + 0.08) = 3.3, which the last line divides out.
// Dividing by 1 - Threshold stretches what is left to the full range: with a threshold of 0.82, an
// even brightness of 0.91 gives 0.09 / 0.18 = 0.5. The 0.001 keeps black from dividing by zero.
const char* const GlowProgram = R"(#version 300 es
precision highp float;
uniform sampler2D Picture;
uniform vec2 Step;
uniform float Threshold;
in vec2 vUv;
out vec4 Result;
void main() {
    // Each step takes in two pixels at once.
    const float weights[4] = float[4](1.0, 0.75, 0.32, 0.08);
    vec3 sum = vec3(0.0);
    for (int i = -3; i <= 3; i++) {
        vec3 color = texture(Picture, vUv + Step * float(i) * 1.9).rgb;
        float brightness = max(color.r, max(color.g, color.b));
        sum += color * (weights[abs(i)] * max(brightness - Threshold, 0.0) / max(brightness, 0.001));
    }
    Result = vec4(sum / (3.3 * (1.0 - Threshold)), 1.0);
}
)";

// Parting grows with the cube of the distance from the middle: at full strength, red and blue move
// by 0.5 * 0.5 * 0.12 = 0.03 in each direction at a corner. The glow is added before the colour
// matrix, so the matrix changes it too. The vignette comes last, and at intensity 1 the corners
// take its colour in full.
static constexpr const char* effectsCode = R"(
precision highp float;
uniform sampler2D Picture;
uniform sampler2D Glow;
uniform mat3 Colors;
uniform vec3 Shift;
uniform vec4 Vignette;  // colour, intensity
uniform float Parting;
uniform float Bloom;
in vec2 vUv;
out vec4 Result;
void main() {
    vec2 fromCentre = vUv - 0.5;
    vec4 middle = texture(Picture, vUv);
    vec3 color = middle.rgb;
#if PARTING
    vec2 parted = fromCentre * dot(fromCentre, fromCentre) * Parting * 0.12;
    color.r = texture(Picture, vUv - parted).r;
    color.b = texture(Picture, vUv + parted).b;
#endif
#if BLOOM
    color += texture(Glow, vUv).rgb * Bloom;
#endif
    color = Colors * color + Shift;
#if VIGNETTE
    vec2 reach = fromCentre * Vignette.w * 2.6;
    float lit = clamp(1.0 - dot(reach, reach) * 0.5, 0.0, 1.0);
    color *= mix(Vignette.rgb, vec3(1.0), lit * lit);
#endif
    Result = vec4(color, middle.a);
}
)";

// Each switch is defined as 0 or 1, since the code asks with #if for the value. An extra that is
// off costs no texture reads.
std::string EffectsProgram(bool hasParting, bool hasBloom, bool hasVignette) {
    const auto define = [](const char* name, bool value) {
        return "#define " + std::string(name) + (value ? " 1\n" : " 0\n");
    };
    return "#version 300 es\n" + define("PARTING", hasParting) + define("BLOOM", hasBloom) +
           define("VIGNETTE", hasVignette) + effectsCode;
}

std::span<const ShaderSource> AllShaders() {
    return Table();
}

// Null for an unknown name. The pointer leads into the static table, so it may be kept.
const ShaderSource* FindShader(std::string_view name) {
    const auto found = std::ranges::find(Table(), name, &ShaderSource::Name);
    return found == Table().end() ? nullptr : &*found;
}

// The order matters: the uniforms must be declared before `Shade` uses them, and `Shade` before
// main calls it. The number of `textures` chooses which OwnColor is compiled.
std::string FragmentProgram(const ShaderSource& shader, TextureUse textures) {
    std::string program = "#version 300 es\n#define TEXTURES " + std::to_string(int(textures)) + fragmentHead;
    for (const auto& [name, value] : shader.Properties) program.append("uniform vec4 ").append(name).append(";\n");
    return program.append(shader.Code).append(fragmentMain);
}

}  // namespace Engine
