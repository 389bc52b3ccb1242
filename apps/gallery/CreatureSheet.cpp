#include "apps/gallery/CreatureSheet.h"

#include <filesystem>
#include <iostream>

#include "engine/drawing/Renderer.h"
#include "engine/skeleton/AnimationState.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"

namespace Gallery {

using namespace Engine;

bool WriteCreatureSheet(World& world, Renderer& renderer, const std::string& creature, const std::string& folder) {
    const auto data = world.Assets().Find<SkeletonData>(creature);
    if (!data) {
        Log::Error("There is no such creature, or it is broken", creature);
        return false;
    }
    constexpr int steps = 10;
    constexpr float cellWidth = 190, cellHeight = 190;
    const auto rows = static_cast<float>(data->Movements.size());
    const glm::vec2 size(cellWidth * steps, cellHeight * rows);
    renderer.Begin(glm::ivec2(size), Color::Hex(0x5E86A8));
    DrawList list;
    const Material& material = *data->Atlases.front().Materials.front();
    std::vector<MeshVertex> vertices;
    std::vector<uint16_t> indices;
    for (size_t row = 0; row < data->Movements.size(); ++row) {
        const SkeletonMovement& movement = data->Movements[row];
        const float ground = size.y - cellHeight * (static_cast<float>(row) + 0.88f);
        list.Plain({}, {0, ground - 3, size.x, 3}, Color(0, 0, 0, 0.25f));
        Skeleton pose(data);
        AnimationState state(data);
        state.Set(0, movement.Name, false);
        constexpr int frames = 12;  // between one picture and the next, so that loose parts swing
        for (int step = 0; step < steps; ++step) {
            for (int frame = 0; frame < frames; ++frame) {
                const float seconds = step == 0 ? 0 : movement.Duration / (steps - 1) / frames;
                state.Update(seconds);
                state.Apply(pose);
                pose.UpdatePlaces(seconds);
            }
            pose.BuildMesh(vertices, indices, 0);
            const glm::vec2 foot(cellWidth * (static_cast<float>(step) + 0.45f), ground);
            const float scale = cellHeight * 0.6f / data->PictureHeight;
            for (MeshVertex& vertex : vertices) {
                vertex.Position = glm::vec3(foot + glm::vec2(vertex.Position) * scale, 0);
            }
            list.Mesh(vertices, indices, material.MainTexture.get(), {Color(), &material});
        }
        TextLayout label(world.Ui->GetFonts());
        const auto length = static_cast<int>(movement.Duration * 1000 + 0.5f);
        label.Set(movement.Name + "  " + std::to_string(length) + " ms", {.Size = 18}, {400, 24});
        label.Draw(list, Placement({8, ground + cellHeight * 0.86f - 24}), {0, 0});
    }
    renderer.DrawScreen(list);
    renderer.End();
    std::error_code failure;
    std::filesystem::create_directories(folder, failure);
    const std::string file = folder + "/" + creature + ".png";
    std::string error;
    const bool isWritten = renderer.Capture().TryWritePng(file, error);
    (isWritten ? std::cout << file : std::cerr << error) << "\n";
    return isWritten;
}

}  // namespace Gallery
