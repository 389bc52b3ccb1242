#include "client/battle/view/EntityView.h"

#include "client/GameCore.h"
#include "client/battle/view/EntityViewModule.h"
#include "client/match/session/SimulationModule.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

void CustomEntityView::InitialSetup() {
    OnEntityInstantiated.Add([this](SimKit::Session* game) {
        if (game) EntityInstantiated(*game);
    });
    OnEntityDestroyed.Add([this](SimKit::Session*) { EntityDestroyed(); });
}

void CustomEntityView::EntityInstantiated(SimKit::Session& game) {
    const SimulationModule* simulation = GameCore::Simulation();
    const SimKit::Runner* runner = simulation ? simulation->FindRunner(game) : nullptr;
    _runnerId = runner ? runner->Id : "";
    if (SimKit::Frame* frame = game.FindFrame(GetBindBehaviour() == BindBehaviour::Verified))
        OnEntityCreate(static_cast<SimFrame&>(*frame), EntityRef);
    if (auto* views = Core::GetModule<EntityViewModule>()) views->AddView(*this);
}

void CustomEntityView::EntityDestroyed() {
    if (auto* views = Core::GetModule<EntityViewModule>()) views->RemoveView(*this);
    _runnerId.clear();
}

bool CustomEntityView::TryGetFrame(SimFrame*& frame) const {
    frame = nullptr;
    return !_runnerId.empty() &&
           SimulationModule::TryGetFrame(_runnerId, frame, GetBindBehaviour() == BindBehaviour::Verified);
}

void CustomEntityView::MonoUpdate(float deltaTime) {
    SimFrame* frame = nullptr;
    if (!TryGetFrame(frame)) return;
    OnEntityUpdate(*frame, EntityRef, deltaTime);
    OnUpdateAction.Raise(*frame, EntityRef, deltaTime);
}

// --- EntityViewModule ---

void EntityViewModule::AddView(CustomEntityView& view) {
    auto& entry = _entityViews[{view.EntityRef.Index, view.EntityRef.Version}];
    if (!entry) entry = &view;
}

void EntityViewModule::RemoveView(CustomEntityView& view) {
    const auto entry = _entityViews.find({view.EntityRef.Index, view.EntityRef.Version});
    if (entry == _entityViews.end() || entry->second != &view) return;
    _entityViews.erase(entry);
    Logger::Log(SimKit::Log::Format("Remove entity view E.{0}.{1}", view.EntityRef.Index, view.EntityRef.Version));
}

}  // namespace Ostrels
