/*
 * Declares a glossary of statuses and the menu that shows it. GameGlossary reads its category
 * once, on waking, and creates a GlossaryTerm under its container for each match, so changing the
 * category later has no effect on the list. GlossaryMenuUI holds no reference to the glossary; it
 * only fades and switches the canvas group it is given, and follows the battle's phase through the
 * view update.
 */
#pragma once
#include "client/battle/ui/BattleViewObject.h"
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasElement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/widgets/UIButton.h"
#include "simulation/schema/DataEnums.h"

namespace Ostrels {

class StatusData;
constexpr std::pair<const char*, StatusCategory> StatusCategoryNames[] = {{"None", StatusCategory::None},
                                                                          {"Condition", StatusCategory::Condition},
                                                                          {"Volatile", StatusCategory::Volatile},
                                                                          {"All", StatusCategory::All}};
// Only the parameter's type matters: it picks this overload for StatusCategory, and the value
// passed is ignored.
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
    // Reads the id from data during the call and keeps no reference to it.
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
    // A glossary whose category is left unset lists the statuses whose own category is None, not
    // an empty page by rule.
    StatusCategory _category = StatusCategory::None;
};

/// Lets the player read the glossary while they choose. The turn goes on behind it, and closes it when it is played.
class GlossaryMenuUI : public BattleViewObject {
    ENGINE_CLASS(GlossaryMenuUI, BattleViewObject) {
        FIELD(_openButton, Engine::Required);
        FIELD(_menu, Engine::Required);
        // Nothing in this class calls Open, so it has to be reached from outside, through this
        // listing or the public method; Close is also called by the view update.
        METHOD(Open);
        METHOD(Close);
    }

public:
    void Open();
    void Close();
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    Engine::Ref<UIButton> _openButton;
    Engine::Ref<Engine::CanvasGroup> _menu;
    // The fade in progress, if there is one. It has to be killed before _menu goes away, which
    // MonoDestroy sees to.
    Engine::TweenRef _tween;
};

}  // namespace Ostrels
