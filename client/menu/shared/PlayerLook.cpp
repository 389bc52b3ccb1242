#include "client/menu/shared/PlayerLook.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/api/helpers/RankHelper.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "client/state/user/UserItems.h"
#include "framework/core/objects/ContextObjectUtils.h"

namespace Ostrels {
namespace {

const MenuAssetsLoader* LoadedPictures() {
    const auto* const pictures = Core::GetModule<MenuAssetsLoader>();
    return pictures && !pictures->IsLoading() ? pictures : nullptr;
}

bool TryGetOwnAvatar(Engine::SpriteRef& sprite) {
    const MenuAssetsLoader* const pictures = LoadedPictures();
    const User* const user = GameCore::User();
    UserItemPtr item;
    return pictures && user && user->Items().TryGetItem(user->Info().Avatar(), item) &&
           pictures->TryGetAvatar(item->ItemId, sprite);
}

Enumerator WaitForAvatar(Engine::Ref<Engine::Image> image) {
    Engine::SpriteRef sprite;
    while (!TryGetOwnAvatar(sprite)) co_yield NextStep;
    if (image) image->SetSprite(sprite);
}

Enumerator WaitForFrame(Engine::Ref<Engine::Image> image, std::string key) {
    Engine::SpriteRef sprite;
    while (!LoadedPictures() || !LoadedPictures()->TryGetRankFrame(key, sprite)) co_yield NextStep;
    if (image) image->SetSprite(sprite);
}

}  // namespace

RoutineRef PlayerLook::ShowAvatar(MonoObject& owner, Engine::Ref<Engine::Image> image) {
    return ContextObjectUtils::AddRoutine(&owner, 0, WaitForAvatar(image), UpdateMode::Any);
}

RoutineRef PlayerLook::ShowRankFrame(MonoObject& owner, Engine::Ref<Engine::Image> image, const std::string& rank) {
    return ContextObjectUtils::AddRoutine(&owner, 0, WaitForFrame(image, RankHelper::GetRankFrameKey(rank)),
                                          UpdateMode::Any);
}

PlayerLook::Standing PlayerLook::GetStanding() {
    const UserInfoContainer& info = GameCore::User()->Info();
    if (info.IsOnPlacements()) {
        return {LocalizationKeys::GetLeaderboardTranslation("in_placements"),
                std::to_string(info.PlacementsPlayed()) + "/" + std::to_string(info.PlacementsTotal())};
    }
    return {info.RankWithDivisionLocalized(),
            LocalizationKeys::GetPlayerScorePointsTranslation({"points", std::to_string(info.DivisionPoints())})};
}

}  // namespace Ostrels
