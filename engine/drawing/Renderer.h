#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/drawing/Bitmap.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/DrawList.h"
#include "engine/drawing/PictureEffects.h"

namespace Engine {

/// Draws lists with OpenGL ES 3. Needs a current context (`Window`) all its life; main thread only.
///
/// A frame: Begin, DrawWorld for each camera, ApplyEffects if wanted, DrawScreen for each canvas, End.
class Renderer {
public:
    /// Null when the device refuses the plain shader; `error` holds its words.
    static std::unique_ptr<Renderer> TryCreate(std::string& error);
    ~Renderer();

    /// Compiles a shader, which takes a moment; otherwise its first use does.
    void Prepare(const std::string& shader);
    /// Hears the device's words when it refuses a shader, which then draws like the plain one.
    std::function<void(const std::string& words)> OnRefusal;

    /// The driver's own words: "OpenGL ES 3.2 Mesa 22.3.6".
    std::string Version() const;

    /// Drawn by the processor: then every pixel counts.
    bool IsSoftware() const;
    /// For pictures that somebody waits for: where the processor draws, they come out a little less fine. At the start
    /// everything is drawn as well as can be.
    void PreferSpeed();

    void Begin(glm::ivec2 pixelSize, const Color& background);
    /// Depth-tested; the list's canvases are in world space.
    void DrawWorld(DrawList& list, const Camera& camera);
    /// Changes what DrawWorld has drawn. Without it, the world shows as it is.
    void ApplyEffects(const PictureEffects& effects);
    /// In pixels from the lower-left corner, on top of everything before.
    void DrawScreen(DrawList& list);
    void End();
    /// What `End` has finished.
    Bitmap Capture() const;

private:
    Renderer();
    /// `isSmooth`: edges of turned shapes on the screen canvases. `worldScale`: in how many pixels the world is drawn,
    /// 1 for those of the screen.
    void SetQuality(bool isSmooth, float worldScale);
    void Submit(DrawList& list, const glm::mat4& projection);
    struct Device;
    std::unique_ptr<Device> _device;
};

}  // namespace Engine
