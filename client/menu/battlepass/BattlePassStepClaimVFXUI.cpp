/*
 * Hides the parts below the container, at every depth, ahead of the claim animation.
 */
#include "client/menu/battlepass/BattlePassStepClaimVFXUI.h"

#include <algorithm>

namespace Ostrels {

void BattlePassStepClaimVFXUI::Initialize() {
    HideBelow(*_container);
}

void BattlePassStepClaimVFXUI::HideBelow(const Engine::SceneObject& parent) {
    for (Engine::SceneObject* const part : parent.Children()) {
        const bool stays =
            std::ranges::any_of(_ignoreDisable, [part](const auto& ignored) { return ignored.Get() == part; });
        if (part->IsRect() && !stays) part->SetActive(false);
        // Goes on below ignored parts too: being ignored keeps a part itself, not its children.
        HideBelow(*part);
    }
}

}  // namespace Ostrels
