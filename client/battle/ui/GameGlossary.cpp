#include "client/battle/ui/GameGlossary.h"

#include "client/GameCore.h"
#include "client/battle/ui/BattleViewObject.h"
#include "client/match/adapters/GlobalAssetLoader.h"
#include "client/menu/LocalizationKeys.h"
#include "client/state/gamedata/GameDataModule.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"

namespace Ostrels {

void GlossaryTerm::Setup(const StatusData& data) {
    _name->SetText(LocalizationKeys::GetStatusTranslation(data.Id()));
    _description->SetText(LocalizationKeys::GetStatusDescription(data.Id()));
    const GlobalAssetLoader* assets = GameCore::GlobalAssetsLoader();
    std::shared_ptr<const Engine::Template> portrait;
    if (!assets || !assets->TryGetStatusPortrait(data.Id(), portrait)) return;
    _icon->SetEnabled(false);
    ObjectsUtils::DestroyAllChildrenImmediate(_icon->Owner());
    BattleUIUtils::AddStretched(portrait, _icon->Owner());
}

void GameGlossary::MonoAwake() {
    const GameDataModule* data = GameCore::GameData();
    const StatusesData* statuses = data ? data->Statuses() : nullptr;
    if (!statuses) return;
    for (const auto& status : statuses->Items()) {
        if (status->GetCategory() != _category) continue;
        if (GlossaryTerm* term = GetWorld().Instantiate(_glossaryTerm, _contentContainer.Get())) term->Setup(*status);
    }
}

}  // namespace Ostrels
