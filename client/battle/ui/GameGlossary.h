#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/core/objects/MonoObject.h"
#include "simulation/schema/DataEnums.h"

namespace Ostrels {

class StatusData;
constexpr std::pair<const char*, StatusCategory> StatusCategoryNames[] = {{"None", StatusCategory::None},
                                                                          {"Condition", StatusCategory::Condition},
                                                                          {"Volatile", StatusCategory::Volatile},
                                                                          {"All", StatusCategory::All}};
constexpr auto& NamesOf(StatusCategory) {
    return StatusCategoryNames;
}

class GlossaryTerm : public MonoObject {
    ENGINE_CLASS(GlossaryTerm, MonoObject) {
        FIELD(_name, Engine::Required);
        FIELD(_description, Engine::Required);
        FIELD(_icon, Engine::Required);
    }

public:
    void Setup(const StatusData& data);

private:
    Engine::Ref<Engine::Text> _name, _description;
    Engine::Ref<Engine::Image> _icon;
};

/// Explains every status of one category.
class GameGlossary : public MonoObject {
    ENGINE_CLASS(GameGlossary, MonoObject) {
        FIELD(_glossaryTerm);
        FIELD(_contentContainer, Engine::Required);
        FIELD(_category);
    }

public:
    void MonoAwake() override;

private:
    Engine::Prototype<GlossaryTerm> _glossaryTerm;
    Engine::Ref<Engine::SceneObject> _contentContainer;
    StatusCategory _category = StatusCategory::None;
};

}  // namespace Ostrels
