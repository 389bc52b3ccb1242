/*
 * Turns ids of creatures, tamers and rewards into addresses and shows what arrives. The public
 * methods pick an AssetFamily and end in LoadSprite or LoadModel, which both go through LoadAsset
 * of the base class. The display changes only in the callback of the load, and the caller's own
 * callback runs after that with the resulting state, whether or not anything changed.
 */
#include "client/assets/AssetLoaderComponents.h"

#include "client/LocalizationKeys.h"
#include "client/assets/AssetFamilies.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/UserMonsterPreset.h"
#include "client/widgets/MonsterModelUI.h"
#include "client/widgets/TamerModelUI.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"

namespace Ostrels {

void SingleAssetLoaderComponent::LoadSprite(const AssetFamily& family, const std::string& key,
                                            Engine::Ref<Engine::Image> image, SpriteCallback callback) {
    LoadAsset<Engine::Sprite>(family.AddressOf(key),
                              [image, callback = std::move(callback)](Engine::SpriteRef sprite, auto state) {
                                  // Other states leave the image with the sprite it had.
                                  if (image && state == CompleteLoadState::Loaded) image->SetSprite(sprite);
                                  // Called for failures too, so the receiver has to look at the
                                  // state before it uses the sprite.
                                  if (callback) callback(image.Get(), std::move(sprite), state);
                              });
}

void MonsterSpriteAssetLoaderComponent::LoadMonsterSprite(const std::string& monsterId, SpriteCallback callback) {
    LoadSprite(AssetFamilies::MonsterPictures, monsterId, _monsterImage, std::move(callback));
}

void TamerSpriteAssetLoaderComponent::LoadTamerSprite(const std::string& tamerId, SpriteCallback callback) {
    LoadSprite(AssetFamilies::TamerPortraits, tamerId, _tamerImage, std::move(callback));
}

void BattleRewardSpriteAssetLoaderComponent::LoadBattleRewardSprite(const std::string& battleRewardId,
                                                                    SpriteCallback callback) {
    LoadSprite(AssetFamilies::BattleRewards, battleRewardId, _battleRewardImage, std::move(callback));
}

// --- Models

void UIModelAssetLoaderComponent::LoadModel(const std::string& address, Engine::Ref<Engine::Text> nameText,
                                            const std::string& name, ModelCallback callback) {
    LoadAsset<Engine::Template>(address, [=, this](std::shared_ptr<const Engine::Template> model, auto state) {
        // Asking for the same address again normally keeps the model that stands there. If that
        // model has been destroyed in the meantime, AlreadyLoaded has to build a new one, or the
        // container would stay empty.
        const bool isGone = state == CompleteLoadState::AlreadyLoaded && !_currentInstance;
        if (model && (state == CompleteLoadState::Loaded || isGone)) {
            // Removes everything in the container, not just the model of this component, so
            // placeholders placed there disappear with the first model.
            ObjectsUtils::DestroyAllChildren(*_container);
            if (_currentInstance) _currentInstance->Destroy();
            _currentInstance = GetWorld().Instantiate(model, _container.Get());
            if (_currentInstance) {
                _currentInstance->Stretch();
                if (!_animationName.empty()) PlayAnimation(*_currentInstance, _animationName, _animationLoop);
            }
            // The name changes in the same step as the model, so after a failed load the old name
            // stays beside the old model.
            if (nameText) nameText->SetText(name);
        }
        // After a failed load this is still the previous model, or null if there was none.
        if (callback) callback(_currentInstance.Get(), state);
    });
}

void MonsterUIModelAssetLoaderComponent::LoadMonsterUIModel(const std::string& monsterId, const std::string& skinId,
                                                            ModelCallback callback) {
    // The skin chooses only the model; the name comes from the creature. Creature "a" with skin
    // "b" shows "Monsters/General/UIModels/b.prefab" under the name of "a"; with an empty skin it
    // shows "a.prefab".
    LoadModel(AssetFamilies::MonsterUIModels.AddressOf(skinId.empty() ? monsterId : skinId), _monsterName,
              LocalizationKeys::GetMonsterTranslation(monsterId), std::move(callback));
}
void MonsterUIModelAssetLoaderComponent::LoadMonsterUIModel(const BattleSetup::SimMonster& monster,
                                                            ModelCallback callback) {
    LoadMonsterUIModel(monster.Id, MonsterExt::GetModelId(monster), std::move(callback));
}
// The empty skin selects the creature's own model.
void MonsterUIModelAssetLoaderComponent::LoadMonsterUIModel(const MonsterData& monster, ModelCallback callback) {
    LoadMonsterUIModel(monster.Id(), "", std::move(callback));
}
void MonsterUIModelAssetLoaderComponent::LoadMonsterUIModel(const UserMonsterPreset& preset, ModelCallback callback) {
    LoadMonsterUIModel(preset.Monster().Id(), preset.GetAssetId(), std::move(callback));
}
// A model without a MonsterModelUI on its root object is shown without starting the animation.
void MonsterUIModelAssetLoaderComponent::PlayAnimation(Engine::SceneObject& model, const std::string& name, bool loop) {
    if (auto* shown = model.Get<MonsterModelUI>()) shown->PlayAnimation(name, loop);
}

void TamerUIModelAssetLoaderComponent::LoadTamerUIModel(const std::string& tamerId, ModelCallback callback) {
    // Replaced before both uses, so an empty id gives the address and the name of "default" alike.
    const std::string id = tamerId.empty() ? AssetFamilies::DefaultKey : tamerId;
    LoadModel(AssetFamilies::TamerUIModels.AddressOf(id), _tamerName, LocalizationKeys::GetTamerName(id),
              std::move(callback));
}
void TamerUIModelAssetLoaderComponent::PlayAnimation(Engine::SceneObject& model, const std::string& name, bool loop) {
    if (auto* shown = model.Get<TamerModelUI>()) shown->PlayAnimation(name, loop, 0);
}

}  // namespace Ostrels
