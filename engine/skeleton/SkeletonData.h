// A creature as authored: bones, the parts that hang on them, and its movements. Read once and never changed.
#pragma once
#include <filesystem>
#include <glm/vec2.hpp>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/drawing/Material.h"
#include "engine/tween/Ease.h"

namespace Engine {

struct SkeletonKey {
    float Time = 0;  // seconds
    float Value = 0;
    Ease Arrival = Ease::InOutSine;  // how the value gets here from the key before
};

enum class BoneChannel : uint8_t { Rotation, X, Y, ScaleX, ScaleY };

/// What a movement does to one bone: a change of its place at rest.
struct BoneLine {
    uint16_t Bone = 0;
    BoneChannel Channel = BoneChannel::Rotation;
    std::vector<SkeletonKey> Keys;

    float At(float time) const;
};

/// Which look of a part shows: "shut" eyes, an "open" mouth. An empty one is the look at rest.
struct LookLine {
    struct Key {
        float Time = 0;
        uint16_t Look = 0;
    };
    uint16_t Part = 0;
    std::vector<Key> Keys;
};

/// One movement: "idle", "attack" ...
struct SkeletonMovement {
    struct Event {
        std::string Name;
        float Time = 0;  // seconds
    };
    std::string Name;
    float Duration = 0;  // seconds
    std::vector<BoneLine> Bones;
    std::vector<LookLine> Looks;
    std::vector<Event> Events;  // by time
};

/// Lengths are in world units, y points up and the origin lies on the ground under the creature, which looks to the
/// right. At rest no bone is turned or scaled.
struct SkeletonData {
    struct Bone {
        std::string Name;
        int Parent = -1;    // always an earlier one
        glm::vec2 At{0};    // from the parent, at rest
        glm::vec2 Rest{0};  // from the origin, at rest
        /// Trails behind movements: 0 is stiff, 1 hangs loosely.
        float Sway = 0;
        glm::vec2 Tip{0};  // what swings, from the bone at rest
        /// Never stands still, as flames do: 0.1 changes its size by a tenth.
        float Flicker = 0;
    };
    /// A corner is held by two bones; `Share` belongs to the first.
    struct Vertex {
        glm::vec2 Uv{0};
        uint16_t First = 0, Second = 0;
        float Share = 1;
        glm::vec2 FromFirst{0}, FromSecond{0};  // from each bone, at rest
    };
    struct Look {
        std::string Name;  // empty for the one at rest
        std::vector<Vertex> Vertices;
        std::vector<uint16_t> Indices;
    };
    struct Part {
        std::string Name;
        std::vector<Look> Looks;  // the first is the one at rest; a part that does not show at rest has an empty one
    };
    struct Atlas {
        std::string Name;
        std::vector<std::shared_ptr<Material>> Materials;  // each brings its texture
    };

    std::string Name;
    std::vector<Bone> Bones;
    std::vector<Part> Parts;  // back to front
    std::vector<Atlas> Atlases;
    std::vector<SkeletonMovement> Movements;
    glm::vec2 Low{0}, High{0};  // around everything at rest
    float PictureHeight = 1;    // of the whole picture, world units

    /// -1 when there is none.
    int FindBone(std::string_view name) const;
    const SkeletonMovement* FindMovement(std::string_view name) const;
};

/// Reads the model `skeletons/NAME.json` with the picture `skeletons/NAME.svg` next to it; docs/creatures.md tells what
/// they hold. `density` is pixels for one unit of the picture. Null when anything is wrong; `problems` tells each
/// mistake as "file: place: reason".
std::shared_ptr<const SkeletonData> ReadSkeleton(const std::filesystem::path& model, float density,
                                                 std::vector<std::string>& problems);
/// The movements alone, for tools that need no picture.
std::shared_ptr<const SkeletonData> ReadSkeletonWithoutPicture(const std::filesystem::path& model,
                                                               std::vector<std::string>& problems);

}  // namespace Engine
