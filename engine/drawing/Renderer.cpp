/*
 * Draws batches of triangles with OpenGL ES and keeps the device's objects for them. The world
 * goes into a layer of its own, ApplyEffects puts that layer on the canvas, screen lists are drawn
 * over it, and End brings the canvas into `Resolved` and from there to the window. `HasWorld` ties
 * these steps together: it is set while a world waits to be put on the canvas. Shaders are built
 * once for each use of textures, textures are sent at their first use, and later only their
 * changed rows follow. Targets live until the size or the quality changes.
 */
#include "engine/drawing/Renderer.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/mat3x3.hpp>
#include <unordered_map>

#include "engine/drawing/Shaders.h"

namespace Engine {
namespace {

// The shader stays with the caller, who deletes it whether or not it compiles. The device's words
// are cut to fit the buffer.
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

// Owns the OpenGL objects of the renderer. Its destructor deletes them, so the context must still
// be current then.
struct Renderer::Device {
    struct Program {
        GLuint Id = 0;
        // -1 is what OpenGL gives for a uniform that a program does not have, and setting a value
        // there does nothing.
        GLint Projection = -1;
        std::vector<std::pair<PropertyId, GLint>> Properties;
    };
    struct Upload {
        GLuint Id = 0;
        // Does not keep the texture alive. Once it has expired, DropUnusedTextures knows that the
        // device's copy can go.
        std::weak_ptr<const uint64_t> Owner;
    };
    // A picture to draw into, smoothed by several samples.
    struct Target {
        GLuint Frame = 0, Color = 0;
    };
    // A picture to draw into that can be read as a texture.
    struct Layer {
        GLuint Frame = 0, Picture = 0;
        glm::ivec2 Size{0};
    };

    using Programs = std::array<Program, size_t(TextureUse::Count)>;
    // By shader name, with one program for each TextureUse. The name of a refused shader leads to
    // the programs of the plain one.
    std::unordered_map<std::string, Programs> Shaders;
    // By the number inside a texture's identity, not by its address.
    std::unordered_map<uint64_t, Upload> Textures;
    // The world is drawn into a picture of its own, whose edges are smooth because those of its sprites are. With the
    // effects it becomes the ground of the canvas, and the canvas ends in what is shown.
    Target Canvas;
    // `Resolved` is made with the size. The others wait for the first world or the first bloom,
    // and a zero `Frame` means not made yet.
    Layer World, Resolved, Glow, GlowHalfway;
    GLuint WorldDepth = 0;
    bool HasWorld = false;  // drawn in this frame and not yet on the canvas
    // 0 means no smoothing: then `Canvas` stays empty and UseCanvas draws straight into
    // `Resolved`.
    int Samples = 4;
    float WorldScale = 1;
    // Already multiplied with its alpha, as the blending in UseProgram expects of colours.
    glm::vec4 Background{0};
    // `NoCorners` is a vertex array without attributes, for passes whose vertex shader works out
    // its three corners from gl_VertexID.
    GLuint GlowPass = 0, NoCorners = 0;
    // Bit 0 of the index stands for parting colours, bit 1 for bloom, bit 2 for the vignette. 0
    // means not built yet.
    std::array<GLuint, 8> EffectsPasses{};  // by what they do
    glm::ivec2 Size{0};
    GLuint Vertices = 0, Indices = 0, Layout = 0;

    // Some names may still be 0, for instance after a refused start. OpenGL ignores 0 when
    // deleting.
    ~Device() {
        for (const auto& [name, programs] : Shaders)
            for (const Program& program : programs) glDeleteProgram(program.Id);
        for (const auto& [id, upload] : Textures) glDeleteTextures(1, &upload.Id);
        glDeleteProgram(GlowPass);
        for (const GLuint pass : EffectsPasses) glDeleteProgram(pass);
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
        // Stops at the first refusal, so `error` keeps the words about that shader.
        GLint isGood = TryCompile(vertex, vertexCode, error) && TryCompile(fragment, fragmentCode, error);
        if (isGood) {
            glAttachShader(program, vertex);
            glAttachShader(program, fragment);
            glLinkProgram(program);
            glGetProgramiv(program, GL_LINK_STATUS, &isGood);
            if (!isGood) error = "it does not link";
        }
        // A linked program keeps what it needs, so the shaders can go in either case.
        glDeleteShader(vertex);
        glDeleteShader(fragment);
        if (isGood) return program;
        glDeleteProgram(program);
        return 0;
    }

    // Enters the shader in `Shaders` only after the programs for all uses of textures have linked.
    // A refusal therefore leaves no half-filled entry behind.
    bool TryBuild(const ShaderSource& source, std::string& error) {
        Programs programs;
        for (size_t use = 0; use < programs.size(); use++) {
            Program& program = programs[use];
            program.Id = Link(VertexProgram, FragmentProgram(source, TextureUse(use)).c_str(), error);
            if (!program.Id) {
                error = "Shader " + std::string(source.Name) + ": " + error;
                return false;
            }
            program.Projection = glGetUniformLocation(program.Id, "Projection");
            // The locations are looked up once here, so that UseProgram need not ask by name for
            // each batch. A property that the code does not use gets -1.
            for (const auto& [name, value] : source.Properties)
                program.Properties.emplace_back(PropertyId(name),
                                                glGetUniformLocation(program.Id, std::string(name).c_str()));
            // Uniforms are set on the program in use. The numbers match the units GL_TEXTURE0 and
            // GL_TEXTURE1 in Submit, and a program remembers them, so once is enough.
            glUseProgram(program.Id);
            glUniform1i(glGetUniformLocation(program.Id, "Picture"), 0);
            glUniform1i(glGetUniformLocation(program.Id, "Glyphs"), 1);
        }
        Shaders.emplace(source.Name, std::move(programs));
        return true;
    }

    // Builds the effects pass without extras at once as well: ApplyEffects falls back on it when
    // another one is refused.
    bool TryBuildPasses(std::string& error) {
        GlowPass = Link(WholePictureProgram, GlowProgram, error);
        glGenVertexArrays(1, &NoCorners);
        return GlowPass && EffectsPass({}, error);
    }

    // 0 with a reason when the device refuses it.
    GLuint EffectsPass(const PictureEffects& effects, std::string& error) {
        // Each mix of extras has its own program, linked at its first use. Bloom with a vignette
        // but no parting gives 0 | 2 | 4 = 6. The strengths are uniforms, so changing them needs
        // no new program.
        const bool hasParting = effects.ChromaticAberration > 0, hasBloom = effects.Bloom > 0,
                   hasVignette = effects.VignetteIntensity > 0;
        GLuint& pass = EffectsPasses[size_t(hasParting | hasBloom << 1 | hasVignette << 2)];
        if (pass) return pass;
        pass = Link(WholePictureProgram, EffectsProgram(hasParting, hasBloom, hasVignette).c_str(), error);
        glUseProgram(pass);
        // `Picture` needs no such line, because a sampler starts at unit 0.
        glUniform1i(glGetUniformLocation(pass, "Glow"), 1);
        return pass;
    }

    // The vertex array remembers the attributes and the index buffer, so binding `Layout` brings
    // both back. It does not remember the GL_ARRAY_BUFFER binding, which is why Submit binds
    // `Vertices` again before filling it.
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
        // The indices match the locations in VertexProgram, and the offsets follow DrawVertex.
        attribute(0, 3, GL_FLOAT, false, offsetof(DrawVertex, Position));
        attribute(1, 2, GL_FLOAT, false, offsetof(DrawVertex, Uv));
        // Normalized: a byte of 255 arrives as 1.0. The bytes of `Kind` below are not, so a 2
        // arrives as 2.0 and the shader can compare it with 1.5.
        attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(DrawVertex, Color));
        attribute(3, 3, GL_UNSIGNED_BYTE, false, offsetof(DrawVertex, Kind));
    }

    // Besides deleting, it sets the names to 0, which makes UseWorld and MakeGlow build their
    // layers anew. `Size` stays, so a caller who wants new targets at the same size must change it
    // too.
    void DropTarget() {
        glDeleteFramebuffers(1, &Canvas.Frame);
        glDeleteRenderbuffers(1, &Canvas.Color);
        glDeleteRenderbuffers(1, &WorldDepth);
        Canvas = {};
        WorldDepth = 0;
        for (Layer* layer : {&World, &Resolved, &Glow, &GlowHalfway}) {
            glDeleteFramebuffers(1, &layer->Frame);
            glDeleteTextures(1, &layer->Picture);
            *layer = {};
        }
    }

    // Leaves the new frame bound, and UseWorld relies on that to attach its depth.
    static Layer MakeLayer(glm::ivec2 size) {
        Layer layer;
        // A quarter of a window 3 pixels high is 0 in whole numbers, and OpenGL refuses textures
        // without pixels.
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

    // Costs nothing while the size stays the same. After a change the old layers are gone too, and
    // those of the world and the glow come back when they are needed.
    void UseSize(glm::ivec2 size) {
        if (size == Size) return;
        DropTarget();
        Size = size;
        // Needed with and without smoothing: a multisampled canvas cannot be read as it is, so End
        // and Capture work from this one.
        Resolved = MakeLayer(size);
        if (Samples == 0) return;
        glGenFramebuffers(1, &Canvas.Frame);
        glBindFramebuffer(GL_FRAMEBUFFER, Canvas.Frame);
        glGenRenderbuffers(1, &Canvas.Color);
        glBindRenderbuffer(GL_RENDERBUFFER, Canvas.Color);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, Samples, GL_RGBA8, size.x, size.y);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, Canvas.Color);
    }

    // The viewport is set each time because the world and the glow leave their own behind.
    void UseCanvas() const {
        glBindFramebuffer(GL_FRAMEBUFFER, Canvas.Frame ? Canvas.Frame : Resolved.Frame);
        glViewport(0, 0, Size.x, Size.y);
    }

    // Must come before anything reads `World.Size`, since the first call after a change of size
    // makes the layer. With a scale of 0.66, a canvas of 1920 by 1080 gets a world of 1267 by 712,
    // fractions cut off.
    void UseWorld() {
        if (!World.Frame) {
            World = MakeLayer(glm::ivec2(glm::vec2(Size) * WorldScale));
            glGenRenderbuffers(1, &WorldDepth);
            glBindRenderbuffer(GL_RENDERBUFFER, WorldDepth);
            glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, World.Size.x, World.Size.y);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, WorldDepth);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, World.Frame);
        // Each camera looks at the world anew, on top of what the one before it saw.
        Clear(HasWorld ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        HasWorld = true;
    }

    // glClear obeys the depth mask, and a material that writes no depth may have left it off.
    // Without the first line the old depth would stay. The viewport does not limit clearing.
    void Clear(GLbitfield what) const {
        glDepthMask(GL_TRUE);
        glClearColor(Background.r, Background.g, Background.b, Background.a);
        glClear(what);
    }

    // Source and target must both have the canvas size, because nothing is scaled. This also
    // merges the samples of a multisampled source, for which OpenGL ES demands equal rectangles.
    void Copy(GLuint from, GLuint to) const {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
        glBlitFramebuffer(0, 0, Size.x, Size.y, 0, 0, Size.x, Size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }

    // One direction of the blur. GlowPass must be in use and texture unit 0 active, because the
    // uniforms and the texture go to whatever is current.
    void Spread(const Layer& from, const Layer& to, glm::vec2 step, float threshold) const {
        glBindFramebuffer(GL_FRAMEBUFFER, to.Frame);
        glViewport(0, 0, to.Size.x, to.Size.y);
        glBindTexture(GL_TEXTURE_2D, from.Picture);
        glUniform2f(glGetUniformLocation(GlowPass, "Step"), step.x, step.y);
        glUniform1f(glGetUniformLocation(GlowPass, "Threshold"), threshold);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }

    // Bright places of the world, small and blurred.
    void MakeGlow() {
        if (!Glow.Frame) {
            Glow = MakeLayer(Size / 4);
            GlowHalfway = MakeLayer(Size / 4);
        }
        constexpr float bright = 0.82f;
        glUseProgram(GlowPass);
        // One pixel of the small layer, in texture coordinates.
        const glm::vec2 step = 1.f / glm::vec2(Glow.Size);
        // First sideways, then upwards: two passes of seven reads do the work of 49. The halfway
        // layer is needed because a texture cannot be read while it is drawn into. Only the first
        // pass cuts off the darker places, and a second cut would dim the glow again.
        Spread(World, GlowHalfway, {step.x, 0}, bright);
        Spread(GlowHalfway, Glow, {0, step.y}, 0);
    }

    // `dirtyFrom`, `dirtyTo`: the rows that the device lacks.
    void Bind(GLenum unit, const Texture& texture, const std::shared_ptr<const uint64_t>& identity, int& dirtyFrom,
              int& dirtyTo) {
        glActiveTexture(unit);
        const Bitmap& pixels = texture.Pixels();
        const bool isColor = pixels.PixelFormat() == Bitmap::Format::Rgba;
        const bool hasMipmaps = texture.Filtering() == Texture::Filter::SmoothWithMipmaps;
        // A texture seen for the first time gets an empty entry here, whose `Id` of 0 leads to the
        // branch that makes it.
        Upload& upload = Textures[*identity];
        if (upload.Id) {
            glBindTexture(GL_TEXTURE_2D, upload.Id);
        } else {
            upload.Owner = identity;
            glGenTextures(1, &upload.Id);
            glBindTexture(GL_TEXTURE_2D, upload.Id);
            int levels = 1;
            // Counts the halvings down to 1: a side of 100 goes through 50, 25, 12, 6 and 3 to 1,
            // which makes 7 levels. Without mipmaps it stays at one.
            for (int side = std::max(pixels.Width(), pixels.Height()); hasMipmaps && side > 1; side /= 2) levels++;
            // This storage cannot change its size or format afterwards. Later changes only replace
            // rows in it.
            glTexStorage2D(GL_TEXTURE_2D, levels, isColor ? GL_RGBA8 : GL_R8, pixels.Width(), pixels.Height());
            const bool isPixelated = texture.Filtering() == Texture::Filter::Pixelated;
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, isPixelated ? GL_NEAREST : GL_LINEAR);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                            isPixelated  ? GL_NEAREST
                            : hasMipmaps ? GL_LINEAR_MIPMAP_NEAREST
                                         : GL_LINEAR);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
            // New storage holds nothing yet, so all rows are sent, whatever the texture has noted
            // as changed.
            dirtyFrom = 0;
            dirtyTo = pixels.Height();
        }
        if (dirtyFrom >= dirtyTo) return;
        // Rows are packed without gaps. The usual alignment of 4 would misread one-byte pixels,
        // for example in a picture 5 wide.
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, dirtyFrom, pixels.Width(), dirtyTo - dirtyFrom, isColor ? GL_RGBA : GL_RED,
                        GL_UNSIGNED_BYTE, pixels.Pixel(0, dirtyFrom));
        if (hasMipmaps) glGenerateMipmap(GL_TEXTURE_2D);
        // Both are references to the texture's own fields, so this marks its rows as sent.
        dirtyFrom = dirtyTo = 0;
    }

    void DropUnusedTextures() {
        std::erase_if(Textures, [](const auto& entry) {
            if (!entry.second.Owner.expired()) return false;
            glDeleteTextures(1, &entry.second.Id);
            return true;
        });
    }

    // Writes the depth alone.
    void UseCover(TextureUse textures, const glm::mat4& projection) {
        // TryCreate has built this shader, so the name is there. The colour mask stays off after
        // this call, and Submit turns it on again after drawing.
        const Program& program = Shaders.at(std::string(CoverShader.Name))[size_t(textures)];
        glUseProgram(program.Id);
        glUniformMatrix4fv(program.Projection, 1, GL_FALSE, &projection[0][0]);
        glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
        glDepthMask(GL_TRUE);
    }

    void UseProgram(const Material& material, TextureUse textures, const PropertyBlock* overrides,
                    const glm::mat4& projection) {
        // Needs Prepare for this shader beforehand, as `at` throws for a name without an entry.
        const Program& program = Shaders.at(material.Shader())[size_t(textures)];
        glUseProgram(program.Id);
        glUniformMatrix4fv(program.Projection, 1, GL_FALSE, &projection[0][0]);
        for (const auto& [id, location] : program.Properties) {
            // An override of the batch wins over the material's own value.
            const glm::vec4* value = overrides ? overrides->Find(id) : nullptr;
            if (!value) value = material.Properties().Find(id);
            if (value) glUniform4fv(location, 1, &value->x);
        }
        switch (material.Blend) {
            case BlendMode::Normal:
                // Colours come multiplied with their alpha, so the source counts in full:
                // half-transparent red is (0.5, 0, 0, 0.5).
                glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
                break;
            case BlendMode::Additive:
                // Adds the colour and leaves the alpha of the target alone.
                glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
                break;
            case BlendMode::Multiply:
                // Mixes the product with the ground by alpha. A grey of 0.5 at alpha 0.5 comes as
                // 0.25, and over 0.8 it gives 0.25 * 0.8 + 0.8 * 0.5 = 0.6. The alpha of the
                // target stays.
                glBlendFuncSeparate(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
                break;
        }
        glDepthMask(material.WritesDepth);
        if (material.WritesDepth) {
            glDisable(GL_BLEND);  // solid: nothing shines through
        } else {
            glEnable(GL_BLEND);
        }
    }
};

Renderer::Renderer() : _device(std::make_unique<Device>()) {}
Renderer::~Renderer() = default;

// The first shader of the table is the plain one, which Prepare later falls back on, so nothing
// works without it. On a refusal the half-built renderer goes away with what it has made.
std::unique_ptr<Renderer> Renderer::TryCreate(std::string& error) {
    std::unique_ptr<Renderer> renderer(new Renderer);
    if (!renderer->_device->TryBuild(AllShaders().front(), error)) return nullptr;
    if (!renderer->_device->TryBuild(CoverShader, error)) return nullptr;
    if (!renderer->_device->TryBuildPasses(error)) return nullptr;
    renderer->_device->MakeBuffers();
    return renderer;
}

void Renderer::Prepare(const std::string& shader) {
    const ShaderSource* const source = FindShader(shader);
    if (!source || _device->Shaders.contains(shader)) return;
    std::string error;
    if (_device->TryBuild(*source, error)) return;
    if (OnRefusal) OnRefusal(error);
    // The name now leads to the plain programs. UseProgram finds an entry, and the refused shader
    // is neither compiled nor reported again.
    _device->Shaders.emplace(shader, _device->Shaders.at(std::string(AllShaders().front().Name)));
}

std::string Renderer::Version() const {
    const GLubyte* const text = glGetString(GL_VERSION);
    return text ? reinterpret_cast<const char*>(text) : "";
}

bool Renderer::IsSoftware() const {
    const auto* const name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    // These are names of drivers that draw on the processor. Without a name the answer is no.
    return name && (std::strstr(name, "llvmpipe") || std::strstr(name, "softpipe") || std::strstr(name, "SwiftShader"));
}

void Renderer::PreferSpeed() {
    // Without smoothing, and with a world of 0.66 * 0.66, or about 44 percent, of the pixels.
    if (IsSoftware()) SetQuality(false, 0.66f);
}

// Call it between frames: the targets are gone until the next Begin.
void Renderer::SetQuality(bool isSmooth, float worldScale) {
    _device->Samples = isSmooth ? 4 : 0;
    _device->WorldScale = std::clamp(worldScale, 0.25f, 1.f);
    _device->DropTarget();
    // Begin asks for at least 1 by 1, so this size never matches and UseSize makes new targets.
    _device->Size = {0, 0};
}

void Renderer::Begin(glm::ivec2 pixelSize, const Color& background) {
    _device->DropUnusedTextures();
    _device->UseSize(glm::max(pixelSize, glm::ivec2(1)));
    _device->UseCanvas();
    _device->HasWorld = false;
    // Multiplied with its alpha. The world layer is cleared with the same colour, because it later
    // replaces the canvas beneath it.
    _device->Background = glm::vec4(background.R, background.G, background.B, 1) * background.A;
    _device->Clear(GL_COLOR_BUFFER_BIT);
    glEnable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    // Equal depth must pass: after the cover of a batch, the same triangles are drawn again at the
    // same depth.
    glDepthFunc(GL_LEQUAL);
}

// Fills both buffers with the whole list, then draws batch by batch in the list's order. Frame,
// viewport and depth test must be set by the caller.
void Renderer::Submit(DrawList& list, const glm::mat4& projection) {
    list.Finish();
    if (list.Batches().empty()) return;
    const auto upload = [](GLenum target, auto items) {
        // Gives the buffer new storage of the right size, so a list may be larger or smaller than
        // the one before.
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
        // Glyphs decide first: a batch with both textures, or with glyphs alone, uses the program
        // that knows both.
        const TextureUse textures = batch.Glyphs    ? TextureUse::PictureAndGlyphs
                                    : batch.Picture ? TextureUse::Picture
                                                    : TextureUse::None;
        const auto draw = [&batch] {
            // With a buffer bound, the pointer is an offset in bytes: first index 6 starts at 24.
            glDrawElements(GL_TRIANGLES, GLsizei(batch.IndexCount), GL_UNSIGNED_INT,
                           reinterpret_cast<void*>(size_t(batch.FirstIndex) * sizeof(uint32_t)));
        };
        bind(GL_TEXTURE0, batch.Picture);
        bind(GL_TEXTURE1, batch.Glyphs);
        // The cover writes the nearest depth of the batch first. The second drawing then fails
        // wherever a part lies behind another, so parts of a see-through figure do not shine
        // through each other. Screen lists skip this, as `HasWorld` is off by then.
        if (batch.IsOneLayer && _device->HasWorld) {
            _device->UseCover(textures, projection);
            draw();
            // The mask would otherwise hide the drawing below and also stop later clears of
            // colour.
            glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        }
        _device->UseProgram(material, textures, batch.Overrides, projection);
        draw();
    }
}

void Renderer::DrawWorld(DrawList& list, const Camera& camera) {
    _device->UseWorld();
    const glm::vec2 size(_device->World.Size);
    const Rect& part = camera.Viewport;
    // The viewport of a camera is in fractions of the layer: X 0.5 and Width 0.5 on 1280 pixels
    // start at 640 and reach 640 further.
    glViewport(int(part.X * size.x), int(part.Y * size.y), int(part.Width * size.x), int(part.Height * size.y));
    glEnable(GL_DEPTH_TEST);
    Submit(list, camera.Projection(size));
}

void Renderer::DrawScreen(DrawList& list) {
    // Puts a waiting world on the canvas unchanged. After an earlier ApplyEffects, or without a
    // world, it does nothing.
    ApplyEffects({});
    _device->UseCanvas();
    glDisable(GL_DEPTH_TEST);
    Submit(list, ScreenProjection(_device->Size));
}

// Works once for each drawn world, since it clears `HasWorld`. The result covers the whole canvas,
// so it must come before the screen lists.
void Renderer::ApplyEffects(const PictureEffects& effects) {
    Device& device = *_device;
    if (!device.HasWorld) return;
    device.HasWorld = false;
    // A plain copy is enough when nothing changes, but it can neither scale nor write into a
    // multisampled canvas. In those cases even the default effects go through the pass below.
    if (effects == PictureEffects() && !device.Canvas.Frame && device.World.Size == device.Size)
        return device.Copy(device.World.Frame, device.Resolved.Frame);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glBindVertexArray(device.NoCorners);
    glActiveTexture(GL_TEXTURE0);
    // Before UseCanvas, because it binds frames and sets a viewport of its own.
    if (effects.Bloom > 0) device.MakeGlow();

    // All that changes colours alike is one matrix: filter, contrast, hue and saturation, in this order.
    const Color &vignette = effects.VignetteColor, &filter = effects.ColorFilter;
    // -100 gives a factor of 0, 0 gives 1 and 100 gives 2.
    const float contrast = 1 + effects.Contrast / 100, saturation = 1 + effects.Saturation / 100;
    // The weights add up to 1, so greys keep their brightness when the saturation changes.
    const glm::vec3 brightness(0.299f, 0.587f, 0.114f);
    // Turns colours around the grey diagonal, which leaves greys where they are.
    const glm::mat3 hue(glm::rotate(glm::mat4(1), glm::radians(effects.HueShift), glm::vec3(1)));
    // At 0 each channel becomes the brightness. At 2 each one moves twice as far away from it.
    const glm::mat3 saturate =
        saturation * glm::mat3(1) + (1 - saturation) * glm::outerProduct(glm::vec3(1), brightness);
    const glm::mat3 tone = saturate * hue;
    glm::mat3 colors = contrast * tone;
    // Scaling the columns applies the filter before everything else. It reads G and B as the
    // floats right after R, so `Color` must keep them in that order.
    for (int i = 0; i < 3; ++i) colors[i] *= (&filter.R)[i];
    // Contrast turns around the middle grey: with a factor of 2 the shift is -0.5, so 0.5 stays
    // 0.5 and 0.75 becomes 1. The shift passes through `tone` because hue and saturation come
    // after the contrast.
    const glm::vec3 shift = tone * glm::vec3(0.5f - 0.5f * contrast);

    std::string error;
    GLuint pass = device.EffectsPass(effects, error);
    // The pass without extras still applies the colour matrix; only parting, bloom and vignette
    // are missing then.
    if (!pass) pass = device.EffectsPass({}, error);
    // A pass without some extra gives -1 for its uniforms, and setting those does nothing.
    const auto place = [pass](const char* name) { return glGetUniformLocation(pass, name); };
    glUseProgram(pass);
    glUniformMatrix3fv(place("Colors"), 1, GL_FALSE, &colors[0][0]);
    glUniform3f(place("Shift"), shift.x, shift.y, shift.z);
    glUniform4f(place("Vignette"), vignette.R, vignette.G, vignette.B, effects.VignetteIntensity);
    glUniform1f(place("Parting"), effects.ChromaticAberration);
    glUniform1f(place("Bloom"), effects.Bloom);
    device.UseCanvas();
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, effects.Bloom > 0 ? device.Glow.Picture : device.World.Picture);
    glActiveTexture(GL_TEXTURE0);
    // Bound again because MakeGlow leaves its own picture on this unit.
    glBindTexture(GL_TEXTURE_2D, device.World.Picture);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glEnable(GL_BLEND);
}

void Renderer::End() {
    // For frames in which no screen list has done it.
    ApplyEffects({});
    // The samples are merged first. `Resolved` keeps the finished picture after the window has got
    // it, and Capture reads it from there.
    if (_device->Canvas.Frame) _device->Copy(_device->Canvas.Frame, _device->Resolved.Frame);
    _device->Copy(_device->Resolved.Frame, 0);
}

Bitmap Renderer::Capture() const {
    const glm::ivec2 size = _device->Size;
    Bitmap picture(size.x, size.y);
    // Before the first Begin the size is 0 and there is nothing to read.
    if (picture.IsEmpty()) return picture;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _device->Resolved.Frame);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    // OpenGL counts rows from the bottom, the bitmap from the top: at a height of 10, row 0 is
    // read from 9.
    for (int row = 0; row < size.y; row++)
        glReadPixels(0, size.y - 1 - row, size.x, 1, GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixel(0, row));
    return picture;
}

}  // namespace Engine
