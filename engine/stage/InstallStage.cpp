/*
 * Equips a world with a stage: it creates the stage, adds the component classes and the camera
 * track, and tells the asset catalogue how to read materials, pictures, skeletons and timelines
 * from their folders. The catalogue hands each reader a file path and gets back the finished
 * asset. A material, picture or timeline that cannot be read is logged and comes back as null. The
 * readers hold the world or its catalogue by reference, so they may only run while that world
 * exists.
 */
#include <algorithm>

#include "common/json/JsonFile.h"
#include "engine/drawing/VectorPicture.h"
#include "engine/particles/ParticleEmitter.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/skeleton/SkeletonGraphic.h"
#include "engine/stage/BoxCollider.h"
#include "engine/stage/OutlineRenderer.h"
#include "engine/stage/PostProcessingVolume.h"
#include "engine/stage/SpriteRenderer.h"
#include "engine/stage/Stage.h"
#include "engine/stage/WorldText.h"
#include "engine/timeline/AnimationPlayer.h"
#include "engine/timeline/CameraShotClip.h"
#include "engine/timeline/ClipPlayer.h"
#include "engine/timeline/Director.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Log.h"
#include "engine/world/VirtualCamera.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

using Common::JsonNode;

// An empty list logs nothing, so callers pass their problems on without checking first.
void LogAll(const std::vector<std::string>& problems, const std::string& context = {}) {
    for (const std::string& problem : problems) Log::Error(problem, context);
}

/// {"shader": "Shadow", "blend": "Additive", "texture": "effects/smoke", "_BaseColor": "#00000080", "_Width": 3}
std::shared_ptr<const Material> ReadMaterial(AssetCatalogue& assets, const std::filesystem::path& file) {
    JsonNode text;
    std::string problem;
    // Logs the reason together with the file and yields a null that converts to the return type,
    // so that each check below can end the reading in one statement. One bad entry rejects the
    // whole material.
    const auto fail = [&file](const std::string& reason) {
        Log::Error(reason, file.string());
        return nullptr;
    };
    if (!Common::TryReadJsonFile(file.string(), text, problem)) return fail(problem);
    // Looked up before the loop because the properties are checked against the shader; "shader"
    // may therefore stand anywhere in the file.
    const std::string shader = text.GetText("shader", "Sprite");
    if (!Material::HasShader(shader)) return fail("there is no shader \"" + shader + "\"");
    auto material = std::make_shared<Material>(shader);
    for (size_t i = 0; i < text.Count(); ++i) {
        const std::string& key = text.Keys()[i];
        const JsonNode& value = text.Children()[i];
        if (key == "shader") continue;
        if (key == "blend") {
            // Names must match exactly: "Additive" is found, while "additive" rejects the
            // material.
            const auto mode =
                std::ranges::find(BlendModeNames, value.Text(), &std::pair<const char*, BlendMode>::first);
            if (mode == std::end(BlendModeNames)) return fail("blend: expected Normal, Additive or Multiply");
            material->Blend = mode->second;
            continue;
        }
        if (key == "hidesWhatIsBehind") {
            material->WritesDepth = value.Bool();
            continue;
        }
        if (key == "texture") {
            const auto sprite = assets.Find<Sprite>(value.Text());
            if (!sprite) return fail("there is no sprite \"" + value.Text() + "\"");
            material->MainTexture = sprite->Source;
            continue;
        }
        // Every key not handled above has to be a property of the shader, so a misspelt key fails
        // here instead of being ignored.
        const PropertyId property(key);
        Color color;
        JsonNode symbol;
        if (!material->HasProperty(property)) return fail("the shader " + shader + " has no " + key);
        // A text value may name a symbol of the catalogue, whose own text is then parsed as the
        // colour; otherwise the value itself is parsed. Symbols serve colours only: a number has
        // to be written directly in the file.
        const bool isSymbol = assets.ReadSymbol(value.Text(), symbol) == AssetCatalogue::SymbolResult::Found;
        if (value.IsNumber()) {
            material->SetFloat(property, value.Float());
        } else if (Color::TryParse(isSymbol ? symbol.Text() : value.Text(), color)) {
            material->SetColor(property, color);
        } else {
            return fail(key + ": expected a number or a colour");
        }
    }
    return material;
}

/// Large pictures, each on its own and only while somebody shows it.
SpriteRef ReadPicture(const AssetCatalogue& assets, const std::filesystem::path& file) {
    std::string error;
    Bitmap pixels;
    // The same density goes into drawing the pixels and into making the sprite from them. Change
    // both together, or the sprite no longer fits its pixels.
    const float density = assets.SpriteDensity();
    const auto picture = VectorPicture::TryOpen(file.string(), error);
    // Opening and drawing share one error text; drawing is not tried when opening has failed, so
    // the text logged is that of the step that went wrong.
    if (!picture || !picture->TryDraw(density, pixels, error)) {
        Log::Error(error);
        return nullptr;
    }
    auto texture = std::make_shared<Texture>(std::move(pixels), Texture::Filter::SmoothWithMipmaps);
    return Sprite::FromTexture(file.stem().string(), std::move(texture), density);
}

// Reads, expands and compiles in turn, each step only if the one before succeeded; otherwise the
// result stays null. Expansion gets the "timelines" folder as its base, found by climbing from the
// file: for timelines/intro/part.json it goes from timelines/intro to timelines. Without such a
// folder the climb ends where no relative path is left.
std::shared_ptr<const Timeline> ReadTimeline(World& world, const std::filesystem::path& file) {
    // Pieces lie in folders below that of the timelines.
    std::filesystem::path folder = file.parent_path();
    while (folder.filename() != "timelines" && folder.has_relative_path()) folder = folder.parent_path();
    JsonNode text;
    std::string problem;
    std::vector<std::string> problems;
    std::shared_ptr<const Timeline> timeline;
    if (!Common::TryReadJsonFile(file.string(), text, problem)) {
        problems.push_back(problem);
    } else if (TryExpandTimeline(text, folder, problems)) {
        // Needs the stage, whose tracks tell the compiler what it can build; the name of the
        // timeline is the file's name without its extension.
        timeline = CompileTimeline(file.stem().string(), text, world.Stage->Tracks, world.Assets(), problems);
    }
    // Logged in every case, so problems noted while compiling show up even if a timeline was made.
    LogAll(problems, file.string());
    return timeline;
}

void AddStageClasses(ClassTable& classes) {
    classes.Add<FramingBody>();
    classes.Add<DollyBody>();
    classes.Add<SpriteRenderer>();
    classes.Add<WorldText>();
    classes.Add<BoxCollider>();
    classes.Add<PostProcessingVolume>();
    classes.Add<SkeletonAnimation>();
    classes.Add<SkeletonGraphic>();
    classes.Add<OutlineRenderer>();
    classes.Add<ParticleEmitter>();
    classes.Add<Director>();
    classes.Add<AnimationPlayer>();
    classes.Add<AuthoredClip>();
    classes.Add<ClipPlayer>();
    classes.Add<Animator>();
}

}  // namespace

Stage& InstallStage(World& world) {
    // A second call hands back the existing stage and registers nothing again.
    if (world.Stage) return *world.Stage;
    // Has to be set before the track is added below and before a timeline is read, since both
    // reach the tracks through it.
    world.Stage = std::make_shared<Stage>(world);
    AddStageClasses(world.Classes());
    world.Stage->Tracks.Add<CameraShotClip>("CameraTrack");

    AssetCatalogue& assets = world.Assets();
    assets.AddFiles<Material>("material", "materials", {".json"},
                              [&assets](const std::filesystem::path& file) { return ReadMaterial(assets, file); });
    assets.AddFiles<Sprite>("picture", "pictures", {".svg"},
                            [&assets](const std::filesystem::path& file) { return ReadPicture(assets, file); });
    // What a skeleton moves, standing still.
    assets.AddFiles<Sprite>("figure", "skeletons", {".svg"},
                            [&assets](const std::filesystem::path& file) { return ReadPicture(assets, file); });
    // Shares its folder with the figures above; the extension decides which reader gets a file.
    assets.AddFiles<SkeletonData>("skeleton", "skeletons", {".json"}, [&assets](const std::filesystem::path& file) {
        std::vector<std::string> problems;
        // Creatures are seen from close by, too.
        constexpr float closeness = 2;
        // With a sprite density of 100, for example, the skeleton is read at 200.
        auto skeleton = ReadSkeleton(file, assets.SpriteDensity() * closeness, problems);
        LogAll(problems);
        return skeleton;
    });
    // Takes the whole world, not just its assets, because compiling also needs the tracks of the
    // stage.
    assets.AddFiles<Timeline>("timeline", "timelines", {".json"},
                              [&world](const std::filesystem::path& file) { return ReadTimeline(world, file); });
    return *world.Stage;
}

}  // namespace Engine
