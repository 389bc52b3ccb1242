// Components of templates that can show any item of a kind: clone one, then tell it which. Most take their pictures
// from what the menu keeps loaded.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "client/assets/AssetLoaderComponents.h"
#include "client/widgets/SkillCardUI.h"

namespace Ostrels {

class AssetData;
class SkillData;

class IAsset {
public:
    virtual ~IAsset() = default;
    /// May come again with another id.
    virtual void OnAssetLoad(const std::string& id) = 0;
};

namespace AssetUtils {
/// A clone without a parent, for that id. Null for a missing template.
Engine::SceneObject* InstantiateAsset(const std::string& assetId,
                                      const std::shared_ptr<const Engine::Template>& source);
/// The template that shows a thing large, or its icon when it has none; cards have a look of their own in menus.
std::string MenuPreviewAddress(const AssetData& asset);
/// The record must be on the object itself.
void ReloadAsset(const std::string& assetId, Engine::SceneObject* object);
}  // namespace AssetUtils

class AvatarAsset : public MonoObject, public IAsset {
    ENGINE_CLASS(AvatarAsset, MonoObject) { FIELD(_avatarImage, Engine::Required); }

public:
    void OnAssetLoad(const std::string& id) override;

private:
    Engine::Ref<Engine::Image> _avatarImage;
};

class CardAsset : public MonoObject, public IAsset {
    ENGINE_CLASS(CardAsset, MonoObject) { FIELD(_cardUI, Engine::Required); }

public:
    void OnAssetLoad(const std::string& id) override;

private:
    Engine::Ref<SkillCardUI> _cardUI;
};

struct ElementColor {
    ENGINE_RECORD(ElementColor) {
        FIELD(element);
        FIELD(color);
    }
    std::string element;
    Engine::Color color = Engine::Color::Hex(0xFFFFFF);
};

/// A skill by its picture, its name and the colour of its element. Works in battles as well.
class LearnSkillAsset : public MonoObject, public IAsset {
    ENGINE_CLASS(LearnSkillAsset, MonoObject) {
        FIELD(_skillNameText);
        FIELD(_skillPortraitContainer);
        FIELD(_headerColor);
        FIELD(_elementColors);
    }

public:
    void OnAssetLoad(const std::string& id) override;

private:
    void SetSkillPortrait(const std::string& skillId);
    void SetHeaderColor(const std::string& element);

    Engine::Ref<Engine::Text> _skillNameText;
    Engine::Ref<Engine::SceneObject> _skillPortraitContainer;
    Engine::Ref<Engine::Image> _headerColor;
    std::vector<ElementColor> _elementColors = {
        {"fire", Engine::Color::Hex(0xDC2D55)},  {"energy", Engine::Color::Hex(0xFDDB7C)},
        {"water", Engine::Color::Hex(0x19A5FB)}, {"grass", Engine::Color::Hex(0x5FB089)},
        {"earth", Engine::Color::Hex(0xD98D57)}, {"wind", Engine::Color::Hex(0xAD83C9)},
        {"ice", Engine::Color::Hex(0x27DFD7)}};
};

/// The id is a rarity.
class LootboxAsset : public MonoObject, public IAsset {
    ENGINE_CLASS(LootboxAsset, MonoObject) { FIELD(_image, Engine::Required); }

public:
    void OnAssetLoad(const std::string& id) override;

private:
    Engine::Ref<Engine::Image> _image;
};

class MonsterPortraitAsset : public MonsterSpriteAssetLoaderComponent, public IAsset {
    ENGINE_CLASS(MonsterPortraitAsset, MonsterSpriteAssetLoaderComponent) {}

public:
    void OnAssetLoad(const std::string& id) override;
};

class MonsterSkeletonModelAsset : public MonsterUIModelAssetLoaderComponent, public IAsset {
    ENGINE_CLASS(MonsterSkeletonModelAsset, MonsterUIModelAssetLoaderComponent) {}

public:
    void OnAssetLoad(const std::string& id) override { LoadMonsterUIModel(id, ""); }
};

class TamerPortraitAsset : public TamerSpriteAssetLoaderComponent, public IAsset {
    ENGINE_CLASS(TamerPortraitAsset, TamerSpriteAssetLoaderComponent) {}

public:
    void OnAssetLoad(const std::string& id) override;
};

class TamerSkeletonModelAsset : public TamerUIModelAssetLoaderComponent, public IAsset {
    ENGINE_CLASS(TamerSkeletonModelAsset, TamerUIModelAssetLoaderComponent) {}

public:
    void OnAssetLoad(const std::string& id) override { LoadTamerUIModel(id); }
};

// The simulation has assets of these names, too.
namespace Client {

class AccessoryAsset : public MonoObject, public IAsset {
    ENGINE_CLASS(AccessoryAsset, MonoObject) { FIELD(_container, Engine::Required); }

public:
    void OnAssetLoad(const std::string& id) override;

private:
    Engine::Ref<Engine::SceneObject> _container;
};

class TamerSkillAsset : public MonoObject, public IAsset {
    ENGINE_CLASS(TamerSkillAsset, MonoObject) { FIELD(_tamerSkill, Engine::Required); }

public:
    void OnAssetLoad(const std::string& id) override;

private:
    Engine::Ref<Engine::Image> _tamerSkill;
};

}  // namespace Client

}  // namespace Ostrels
