#pragma once
#include <string>

#include "engine/skeleton/SkeletonGraphic.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// On the model of a creature as menus show it.
class MonsterModelUI : public MonoObject {
    ENGINE_CLASS(MonsterModelUI, MonoObject) {
        FIELD(_skeletonGraphic, Engine::Required);
        FIELD(_uiPosition);
    }

public:
    enum class UIPosition : int32_t { Any = 0, Front = 1, Back = 2 };

    /// Where it looks best in a group.
    UIPosition UIPreferedPosition() const { return _uiPosition; }
    /// In place of what it does now.
    void PlayAnimation(const std::string& animationName, bool loop) {
        if (_skeletonGraphic && _skeletonGraphic->IsValid()) _skeletonGraphic->State().Set(0, animationName, loop);
    }

private:
    Engine::Ref<Engine::SkeletonGraphic> _skeletonGraphic;
    UIPosition _uiPosition = UIPosition::Any;
};
constexpr std::pair<const char*, MonsterModelUI::UIPosition> UIPositionNames[] = {
    {"Any", MonsterModelUI::UIPosition::Any},
    {"Front", MonsterModelUI::UIPosition::Front},
    {"Back", MonsterModelUI::UIPosition::Back}};
constexpr auto& NamesOf(MonsterModelUI::UIPosition) {
    return UIPositionNames;
}

}  // namespace Ostrels
