#include "engine/drawing/Renderer.h"

#include <GLES3/gl3.h>

#include <cstddef>
#include <glm/trigonometric.hpp>
#include <unordered_map>

#include "engine/drawing/Shaders.h"

namespace Engine {
namespace {

constexpr int samples = 4;  // smooths edges of turned and plain shapes

bool TryCompile(GLuint shader, const char* source, std::string& error) {
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint isGood = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isGood);
    if (isGood) return true;
    char words[2048] = "";
    glGetShaderInfoLog(shader, sizeof words, nullptr, words);
    error = words;
    return false;
}

}  // namespace

struct Renderer::Device {
    struct Program {
        GLuint Id = 0;
        GLint Projection = -1;
        std::vector<std::pair<PropertyId, GLint>> Properties;
    };
    struct Upload {
        GLuint Id = 0;
        std::weak_ptr<const uint64_t> Owner;
    };
    // A picture to draw into, smoothed by several samples.
    struct Target {
        GLuint Frame = 0, Color = 0, Depth = 0;
    };
    // A picture to draw into that can be read as a texture.
    struct Layer {
        GLuint Frame = 0, Picture = 0;
        glm::ivec2 Size{0};
    };

    std::unordered_map<std::string, Program> Programs;
    std::unordered_map<uint64_t, Upload> Textures;
    Target Canvas;
    Layer Resolved, Glow, GlowHalfway;
    GLuint GlowPass = 0, EffectsPass = 0, NoCorners = 0;
    glm::ivec2 Size{0};
    GLuint Vertices = 0, Indices = 0, Layout = 0;

    ~Device() {
        for (const auto& [name, program] : Programs) glDeleteProgram(program.Id);
        for (const auto& [id, upload] : Textures) glDeleteTextures(1, &upload.Id);
        glDeleteProgram(GlowPass);
        glDeleteProgram(EffectsPass);
        glDeleteVertexArrays(1, &NoCorners);
        DropTarget();
        glDeleteBuffers(1, &Vertices);
        glDeleteBuffers(1, &Indices);
        glDeleteVertexArrays(1, &Layout);
    }

    // 0 with a reason when the device refuses it.
    static GLuint Link(const char* vertexCode, const char* fragmentCode, std::string& error) {
        const GLuint program = glCreateProgram();
        const GLuint vertex = glCreateShader(GL_VERTEX_SHADER), fragment = glCreateShader(GL_FRAGMENT_SHADER);
        GLint isGood = TryCompile(vertex, vertexCode, error) && TryCompile(fragment, fragmentCode, error);
        if (isGood) {
            glAttachShader(program, vertex);
            glAttachShader(program, fragment);
            glLinkProgram(program);
            glGetProgramiv(program, GL_LINK_STATUS, &isGood);
            if (!isGood) error = "it does not link";
        }
        glDeleteShader(vertex);
        glDeleteShader(fragment);
        if (isGood) return program;
        glDeleteProgram(program);
        return 0;
    }

    bool TryBuild(const ShaderSource& source, std::string& error) {
        Program program;
        program.Id = Link(VertexProgram, FragmentProgram(source).c_str(), error);
        if (!program.Id) {
            error = "Shader " + std::string(source.Name) + ": " + error;
            return false;
        }
        program.Projection = glGetUniformLocation(program.Id, "Projection");
        for (const auto& [name, value] : source.Properties)
            program.Properties.emplace_back(PropertyId(name),
                                            glGetUniformLocation(program.Id, std::string(name).c_str()));
        glUseProgram(program.Id);
        glUniform1i(glGetUniformLocation(program.Id, "Picture"), 0);
        glUniform1i(glGetUniformLocation(program.Id, "Glyphs"), 1);
        Programs.emplace(source.Name, std::move(program));
        return true;
    }

    bool TryBuildPasses(std::string& error) {
        GlowPass = Link(WholePictureProgram, GlowProgram, error);
        if (GlowPass) EffectsPass = Link(WholePictureProgram, EffectsProgram, error);
        if (!EffectsPass) return false;
        glGenVertexArrays(1, &NoCorners);
        glUseProgram(EffectsPass);
        glUniform1i(glGetUniformLocation(EffectsPass, "Glow"), 1);
        return true;
    }

    void MakeBuffers() {
        glGenBuffers(1, &Vertices);
        glGenBuffers(1, &Indices);
        glGenVertexArrays(1, &Layout);
        glBindVertexArray(Layout);
        glBindBuffer(GL_ARRAY_BUFFER, Vertices);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, Indices);
        const auto attribute = [](GLuint index, int count, GLenum type, bool isNormalized, size_t offset) {
            glEnableVertexAttribArray(index);
            glVertexAttribPointer(index, count, type, isNormalized, sizeof(DrawVertex),
                                  reinterpret_cast<void*>(offset));
        };
        attribute(0, 3, GL_FLOAT, false, offsetof(DrawVertex, Position));
        attribute(1, 2, GL_FLOAT, false, offsetof(DrawVertex, Uv));
        attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(DrawVertex, Color));
        attribute(3, 3, GL_UNSIGNED_BYTE, false, offsetof(DrawVertex, Kind));
    }

    void DropTarget() {
        glDeleteFramebuffers(1, &Canvas.Frame);
        glDeleteRenderbuffers(1, &Canvas.Color);
        glDeleteRenderbuffers(1, &Canvas.Depth);
        Canvas = {};
        for (Layer* layer : {&Resolved, &Glow, &GlowHalfway}) {
            glDeleteFramebuffers(1, &layer->Frame);
            glDeleteTextures(1, &layer->Picture);
            *layer = {};
        }
    }

    static Layer MakeLayer(glm::ivec2 size) {
        Layer layer;
        layer.Size = glm::max(size, glm::ivec2(1));
        glActiveTexture(GL_TEXTURE0);
        glGenTextures(1, &layer.Picture);
        glBindTexture(GL_TEXTURE_2D, layer.Picture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, layer.Size.x, layer.Size.y);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        glGenFramebuffers(1, &layer.Frame);
        glBindFramebuffer(GL_FRAMEBUFFER, layer.Frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, layer.Picture, 0);
        return layer;
    }

    void UseTarget(glm::ivec2 size) {
        if (size != Size) {
            DropTarget();
            Size = size;
            const auto storage = [&](GLuint& buffer, GLenum format, GLenum attachment) {
                glGenRenderbuffers(1, &buffer);
                glBindRenderbuffer(GL_RENDERBUFFER, buffer);
                glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, size.x, size.y);
                glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
            };
            glGenFramebuffers(1, &Canvas.Frame);
            glBindFramebuffer(GL_FRAMEBUFFER, Canvas.Frame);
            storage(Canvas.Color, GL_RGBA8, GL_COLOR_ATTACHMENT0);
            storage(Canvas.Depth, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);

            Resolved = MakeLayer(size);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, Canvas.Frame);
        glViewport(0, 0, size.x, size.y);
    }

    void Copy(GLuint from, GLuint to) const {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
        glBlitFramebuffer(0, 0, Size.x, Size.y, 0, 0, Size.x, Size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }

    void Spread(const Layer& from, const Layer& to, glm::vec2 step, float threshold) const {
        glBindFramebuffer(GL_FRAMEBUFFER, to.Frame);
        glViewport(0, 0, to.Size.x, to.Size.y);
        glBindTexture(GL_TEXTURE_2D, from.Picture);
        glUniform2f(glGetUniformLocation(GlowPass, "Step"), step.x, step.y);
        glUniform1f(glGetUniformLocation(GlowPass, "Threshold"), threshold);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }

    // Bright places of the resolved picture, small and blurred.
    void MakeGlow() {
        if (!Glow.Frame) {
            Glow = MakeLayer(Size / 4);
            GlowHalfway = MakeLayer(Size / 4);
        }
        constexpr float bright = 0.82f;
        glUseProgram(GlowPass);
        const glm::vec2 step = 1.f / glm::vec2(Glow.Size);
        Spread(Resolved, GlowHalfway, {step.x, 0}, bright);
        Spread(GlowHalfway, Glow, {0, step.y}, 0);
    }

    // `dirtyFrom`, `dirtyTo`: the rows that the device lacks.
    void Bind(GLenum unit, const Texture& texture, const std::shared_ptr<const uint64_t>& identity, int& dirtyFrom,
              int& dirtyTo) {
        glActiveTexture(unit);
        const Bitmap& pixels = texture.Pixels();
        const bool isColor = pixels.PixelFormat() == Bitmap::Format::Rgba;
        const bool hasMipmaps = texture.Filtering() == Texture::Filter::SmoothWithMipmaps;
        Upload& upload = Textures[*identity];
        if (upload.Id) {
            glBindTexture(GL_TEXTURE_2D, upload.Id);
        } else {
            upload.Owner = identity;
            glGenTextures(1, &upload.Id);
            glBindTexture(GL_TEXTURE_2D, upload.Id);
            int levels = 1;
            for (int side = std::max(pixels.Width(), pixels.Height()); hasMipmaps && side > 1; side /= 2) levels++;
            glTexStorage2D(GL_TEXTURE_2D, levels, isColor ? GL_RGBA8 : GL_R8, pixels.Width(), pixels.Height());
            const bool isPixelated = texture.Filtering() == Texture::Filter::Pixelated;
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, isPixelated ? GL_NEAREST : GL_LINEAR);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                            isPixelated  ? GL_NEAREST
                            : hasMipmaps ? GL_LINEAR_MIPMAP_LINEAR
                                         : GL_LINEAR);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
            dirtyFrom = 0;
            dirtyTo = pixels.Height();
        }
        if (dirtyFrom >= dirtyTo) return;
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, dirtyFrom, pixels.Width(), dirtyTo - dirtyFrom, isColor ? GL_RGBA : GL_RED,
                        GL_UNSIGNED_BYTE, pixels.Pixel(0, dirtyFrom));
        if (hasMipmaps) glGenerateMipmap(GL_TEXTURE_2D);
        dirtyFrom = dirtyTo = 0;
    }

    void DropUnusedTextures() {
        std::erase_if(Textures, [](const auto& entry) {
            if (!entry.second.Owner.expired()) return false;
            glDeleteTextures(1, &entry.second.Id);
            return true;
        });
    }

    void UseProgram(const Material& material, const PropertyBlock* overrides, const glm::mat4& projection) {
        const Program& program = Programs.at(material.Shader());
        glUseProgram(program.Id);
        glUniformMatrix4fv(program.Projection, 1, GL_FALSE, &projection[0][0]);
        for (const auto& [id, location] : program.Properties) {
            const glm::vec4* value = overrides ? overrides->Find(id) : nullptr;
            if (!value) value = material.Properties().Find(id);
            if (value) glUniform4fv(location, 1, &value->x);
        }
        switch (material.Blend) {
            case BlendMode::Normal:
                glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
                break;
            case BlendMode::Additive:
                glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
                break;
            case BlendMode::Multiply:
                glBlendFuncSeparate(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
                break;
        }
        glDepthMask(material.WritesDepth);
    }
};

Renderer::Renderer() : _device(std::make_unique<Device>()) {}
Renderer::~Renderer() = default;

std::unique_ptr<Renderer> Renderer::TryCreate(std::string& error) {
    std::unique_ptr<Renderer> renderer(new Renderer);
    if (!renderer->_device->TryBuild(AllShaders().front(), error)) return nullptr;
    if (!renderer->_device->TryBuildPasses(error)) return nullptr;
    renderer->_device->MakeBuffers();
    return renderer;
}

void Renderer::Prepare(const std::string& shader) {
    const ShaderSource* const source = FindShader(shader);
    if (!source || _device->Programs.contains(shader)) return;
    std::string error;
    if (_device->TryBuild(*source, error)) return;
    if (OnRefusal) OnRefusal(error);
    _device->Programs.emplace(shader, _device->Programs.at(std::string(AllShaders().front().Name)));
}

std::string Renderer::Version() const {
    const GLubyte* const text = glGetString(GL_VERSION);
    return text ? reinterpret_cast<const char*>(text) : "";
}

void Renderer::Begin(glm::ivec2 pixelSize, const Color& background) {
    _device->DropUnusedTextures();
    _device->UseTarget(glm::max(pixelSize, glm::ivec2(1)));
    glDepthMask(GL_TRUE);
    glClearColor(background.R * background.A, background.G * background.A, background.B * background.A, background.A);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glEnable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glDepthFunc(GL_LEQUAL);
}

void Renderer::Submit(DrawList& list, const glm::mat4& projection) {
    list.Finish();
    if (list.Batches().empty()) return;
    const auto upload = [](GLenum target, auto items) {
        glBufferData(target, GLsizeiptr(items.size_bytes()), items.data(), GL_STREAM_DRAW);
    };
    glBindVertexArray(_device->Layout);
    glBindBuffer(GL_ARRAY_BUFFER, _device->Vertices);
    upload(GL_ARRAY_BUFFER, list.Vertices());
    upload(GL_ELEMENT_ARRAY_BUFFER, list.Indices());

    const auto bind = [&](GLenum unit, const Texture* texture) {
        if (texture) _device->Bind(unit, *texture, texture->_identity, texture->_dirtyFrom, texture->_dirtyTo);
    };
    static const Material plain;
    for (const DrawBatch& batch : list.Batches()) {
        const Material& material = batch.Shading ? *batch.Shading : plain;
        Prepare(material.Shader());
        _device->UseProgram(material, batch.Overrides, projection);
        bind(GL_TEXTURE0, batch.Picture);
        bind(GL_TEXTURE1, batch.Glyphs);
        glDrawElements(GL_TRIANGLES, GLsizei(batch.IndexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<void*>(size_t(batch.FirstIndex) * sizeof(uint32_t)));
    }
}

void Renderer::DrawWorld(DrawList& list, const Camera& camera) {
    const glm::vec2 size(_device->Size);
    const Rect& part = camera.Viewport;
    glViewport(int(part.X * size.x), int(part.Y * size.y), int(part.Width * size.x), int(part.Height * size.y));
    glEnable(GL_DEPTH_TEST);
    Submit(list, camera.Projection(size));
}

void Renderer::DrawScreen(DrawList& list) {
    glViewport(0, 0, _device->Size.x, _device->Size.y);
    glDisable(GL_DEPTH_TEST);
    Submit(list, ScreenProjection(_device->Size));
}

void Renderer::ApplyEffects(const PictureEffects& effects) {
    if (effects == PictureEffects()) return;
    Device& device = *_device;
    device.Copy(device.Canvas.Frame, device.Resolved.Frame);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glBindVertexArray(device.NoCorners);
    glActiveTexture(GL_TEXTURE0);
    if (effects.Bloom > 0) device.MakeGlow();

    const GLuint pass = device.EffectsPass;
    const auto place = [pass](const char* name) { return glGetUniformLocation(pass, name); };
    glUseProgram(pass);
    const Color &vignette = effects.VignetteColor, &filter = effects.ColorFilter;
    glUniform4f(place("Vignette"), vignette.R, vignette.G, vignette.B, effects.VignetteIntensity);
    glUniform3f(place("Filter"), filter.R, filter.G, filter.B);
    glUniform4f(place("Levels"), 1 + effects.Saturation / 100, 1 + effects.Contrast / 100,
                glm::radians(effects.HueShift), effects.ChromaticAberration);
    glUniform1f(place("Bloom"), effects.Bloom);
    glBindFramebuffer(GL_FRAMEBUFFER, device.Canvas.Frame);
    glViewport(0, 0, device.Size.x, device.Size.y);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, effects.Bloom > 0 ? device.Glow.Picture : device.Resolved.Picture);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, device.Resolved.Picture);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glEnable(GL_BLEND);
}

void Renderer::End() {
    _device->Copy(_device->Canvas.Frame, _device->Resolved.Frame);
    _device->Copy(_device->Resolved.Frame, 0);
}

Bitmap Renderer::Capture() const {
    const glm::ivec2 size = _device->Size;
    Bitmap picture(size.x, size.y);
    if (picture.IsEmpty()) return picture;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _device->Resolved.Frame);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    for (int row = 0; row < size.y; row++)
        glReadPixels(0, size.y - 1 - row, size.x, 1, GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixel(0, row));
    return picture;
}

}  // namespace Engine
