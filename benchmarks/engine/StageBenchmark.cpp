/*
 * Measures the processor's share of a crowded battle frame: the World's step, then the stage and
 * the world's interface drawn into one list. MakeCreature builds a skeleton in code, which eight
 * objects share, and eight emitters add the particles. After the loop the particles are counted,
 * so that a scene with fewer of them is not taken for a fast one.
 */
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "engine/particles/ParticleEmitter.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/stage/PostProcessingVolume.h"
#include "engine/stage/Stage.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/SceneCamera.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

/// 40 bones in chains of five, every third one loose; a bending part on each chain and a stiff one on every bone.
std::shared_ptr<const SkeletonData> MakeCreature() {
    auto data = std::make_shared<SkeletonData>();
    data->Name = "busy";
    // Two long, like the last key of each channel below.
    SkeletonMovement idle{"idle", 2, {}, {}, {}};
    const auto material = std::make_shared<Material>("Creature");
    material->MainTexture = std::make_shared<Texture>(Bitmap(64, 64));
    data->Atlases.push_back({"busy", {material}});
    for (int i = 0; i < 40; ++i) {
        SkeletonData::Bone bone;
        bone.Name = "bone" + std::to_string(i);
        // Bone 0 is the root; 5, 10 and so on hang from it and start a chain; the others follow
        // the bone before them, as 7 follows 6. A parent thus always has a lower index than its
        // child.
        bone.Parent = i == 0 ? -1 : i % 5 == 0 ? 0 : i - 1;
        bone.At = {0.5f, 0.5f};
        bone.Tip = {1, 0};
        bone.Sway = i % 3 == 0 ? 0.5f : 0;
        data->Bones.push_back(bone);
        const auto own = static_cast<uint16_t>(i);
        // Four channels of five keys make 20 keys per bone. The first and last values are equal,
        // so the movement ends as it began.
        for (const BoneChannel channel : {BoneChannel::Rotation, BoneChannel::X, BoneChannel::Y, BoneChannel::ScaleY}) {
            idle.Bones.push_back({own, channel, {{0, 1}, {0.5f, 0.9f}, {1, 1.1f}, {1.5f, 0.9f}, {2, 1}}});
        }
        SkeletonData::Look look;
        // The first bone of each chain gets a grid of 8 by 8 cells with 81 vertices, the others a
        // single cell with 4.
        const int side = i % 5 == 0 ? 8 : 1;
        for (int corner = 0; corner < (side + 1) * (side + 1); ++corner) {
            // The second index is the second bone of the same chain: 6 for bones 5 to 9. All
            // vertices of a part are alike, as only the work matters here and not the picture.
            look.Vertices.push_back({{0, 0}, own, static_cast<uint16_t>(i / 5 * 5 + 1), 0.5f, {1, 1}, {0, 1}});
        }
        // Two triangles per cell, all from the first four vertices. A creature has 8 parts of 128
        // triangles and 32 of 2, together 1,088.
        for (int cell = 0; cell < side * side; ++cell) look.Indices.insert(look.Indices.end(), {0, 1, 2, 0, 2, 3});
        data->Parts.push_back({bone.Name, {look}});
    }
    data->Movements.push_back(std::move(idle));
    return data;
}

/// All that the processor does for a busy moment of a battle, without the device: 8 skeletons of 40 bones, 2,000
/// particles and all effects over the picture. Aim: under 3 ms.
void BM_FrameOfABusyBattle(benchmark::State& state) {
    World world;
    InstallUserInterface(world, std::make_shared<Fonts>());
    world.Screen.Size = {1280, 720};
    SceneObject* const root = world.Instantiate(world.Assets().ParseTemplate("battle", R"({"plain": true, "kids": [
        {"name": "eye", "pos": [0, 8, -50], "SceneCamera": {}},
        {"PostProcessingVolume": {"Profile": {"Vignette": {"Intensity": 0.3}, "ColorAdjustments": {"Saturation": 10},
            "ChromaticAberration": {"Intensity": 0.2}, "Bloom": {"Intensity": 0.5}}}}]})"));
    if (!root) std::abort();
    const auto creature = MakeCreature();
    for (int i = 0; i < 8; ++i) {
        SceneObject& place = world.Create("creature", root);
        place.SetPosition({i * 4 - 16, 0, i % 3});
        place.Add<SkeletonAnimation>().SetSkeletonData(creature);
    }
    // One burst and no rate, with lifetimes of at least 900, so the number of particles stays the
    // same throughout the measurement.
    const auto emitter = world.Assets().ParseTemplate("emitter", R"({"plain": true, "ParticleEmitter": {
        "_burst": 250, "_rate": 0, "_duration": 1000, "_lifetime": [900, 1000], "_turbulence": 2, "_drag": 0.5,
        "_colors": ["#FFFFFF", "#FF8800"], "_sizeOverLife": [[0, 0.5], [1, 1]], "_stretch": 0.01}})");
    const SpriteRef dot = Sprite::FromTexture("dot", std::make_shared<Texture>(Bitmap(8, 8)));
    for (int i = 0; i < 8; ++i) world.Instantiate(emitter, root)->Get<ParticleEmitter>()->SetSprites({dot});
    // Lets the bursts happen and the first-time work pass before anything is measured.
    world.RunFrames(30);

    DrawList list;
    const auto& eye = *root->Find("eye")->Get<SceneCamera>();
    for (auto _ : state) {
        world.RunFrame();
        list.Clear();
        world.Stage->Draw(list, eye);
        world.Ui->DrawWorld(list, eye);
        list.Finish();
        benchmark::DoNotOptimize(world.Stage->Effects());
        benchmark::DoNotOptimize(list.Indices().data());
    }
    size_t particles = 0;
    for (const ParticleEmitter* one : root->GetAllInChildren<ParticleEmitter>()) particles += one->Count();
    // Eight emitters with 250 particles each.
    if (particles != 2000) state.SkipWithError("there should be 2,000 particles");
    state.counters["triangles"] = static_cast<double>(list.Indices().size() / 3);
}
BENCHMARK(BM_FrameOfABusyBattle)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
