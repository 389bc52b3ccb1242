/*
 * Finds the picture of a milestone step and puts it on a container: the step's id leads to the
 * asset data, whose Background names the sprite.
 */
#include "client/menu/gacha/MilestoneBackground.h"

#include "client/api/services/GachaService.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/state/gamedata/GameDataModule.h"
#include "engine/ui/Image.h"

namespace Ostrels {

bool MilestoneBackground::TryShow(const GachaMilestoneStep& step, Engine::SceneObject& container) {
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    const AssetData* const data = GameDataModule::FindItem<AssetsData>(step.Id);
    Engine::SpriteRef sprite;
    // Each failure returns before GetOrAdd, so a container doesn't gain an Image that has nothing
    // to show.
    if (!assets || !data || data->Background.empty()) return false;
    if (!assets->TryGetRewardBackground(data->Background, sprite, false)) return false;
    container.GetOrAdd<Engine::Image>().SetSprite(sprite);
    return true;
}

}  // namespace Ostrels
