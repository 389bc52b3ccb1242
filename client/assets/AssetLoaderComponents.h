// Widgets that load what they show by themselves: portraits, models and reward icons.
#pragma once
#include <functional>
#include <string>

#include "client/assets/SingleAssetLoader.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Template.h"
#include "framework/core/objects/MonoObject.h"
#include "simulation/data/ContentData.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

// Used here only by reference, so these declarations are enough and their headers stay out of this
// one.
class UserMonsterPreset;
struct AssetFamily;

// Base of the widgets that load one thing at a time. It owns the loader and hands it the two
// sequences; derived classes choose the address and decide in the callback what to show.
class SingleAssetLoaderComponent : public MonoObject {
    ENGINE_CLASS(SingleAssetLoaderComponent, MonoObject) {
        FIELD(_startLoadingSequence);
        FIELD(_finishLoadingSequence);
    }

public:
    using CompleteLoadState = SingleAssetLoader::CompleteLoadState;
    /// The image, the sprite and how the load went.
    using SpriteCallback = std::function<void(Engine::Image*, Engine::SpriteRef, CompleteLoadState)>;
    /// The model that is shown, which stays the old one after an error.
    using ModelCallback = std::function<void(Engine::SceneObject*, CompleteLoadState)>;

    template <class T>
    void LoadAsset(const std::string& address, SingleAssetLoader::Callback<T> callback) {
        // Handed over before every load, so the loader works with what the fields hold at that
        // moment.
        _singleAssetLoader.SetStartLoadingSequence(_startLoadingSequence.Get());
        _singleAssetLoader.SetFinishLoadingSequence(_finishLoadingSequence.Get());
        _singleAssetLoader.LoadAsset<T>(address, std::move(callback));
    }
    bool IsLoading() const { return _singleAssetLoader.IsLoading(); }
    void CancelLoading() { _singleAssetLoader.CancelLoading(); }

    // The callback of LoadModel uses this component, so the loader must be disposed together with
    // it. A derived class that overrides this method has to call it as well.
    void MonoDestroy() override { _singleAssetLoader.Dispose(); }

protected:
    /// Shows the sprite when it has arrived.
    void LoadSprite(const AssetFamily& family, const std::string& key, Engine::Ref<Engine::Image> image,
                    SpriteCallback callback);

private:
    // Neither is marked as required, so the loader may be given null for one or both.
    Engine::Ref<Sequence> _startLoadingSequence, _finishLoadingSequence;
    // One loader for the whole component: IsLoading and CancelLoading apply to whatever was asked
    // for through it, sprite or model.
    SingleAssetLoader _singleAssetLoader;
};

// Loads the battle picture of a creature: "x" becomes "Monsters/Battle/Portraits/x.png".
class MonsterSpriteAssetLoaderComponent : public SingleAssetLoaderComponent {
    ENGINE_CLASS(MonsterSpriteAssetLoaderComponent, SingleAssetLoaderComponent) {
        FIELD(_monsterImage, Engine::Required);
    }

public:
    void LoadMonsterSprite(const std::string& monsterId, SpriteCallback callback = {});

protected:
    // Open to derived classes because MonsterPortraitAsset sets a sprite from the menu on it
    // directly and starts a load only when the menu has none.
    Engine::Ref<Engine::Image> _monsterImage;
};

// Loads the menu portrait of a tamer: "x" becomes "Tamers/Menu/Portraits/x.png".
class TamerSpriteAssetLoaderComponent : public SingleAssetLoaderComponent {
    ENGINE_CLASS(TamerSpriteAssetLoaderComponent, SingleAssetLoaderComponent) { FIELD(_tamerImage, Engine::Required); }

public:
    void LoadTamerSprite(const std::string& tamerId, SpriteCallback callback = {});

protected:
    // TamerPortraitAsset sets this directly when the menu already has the portrait.
    Engine::Ref<Engine::Image> _tamerImage;
};

// The id of the reward goes into the middle of the file name: "gold" becomes
// "ItemRewards/ItemReward_gold_icon.png".
class BattleRewardSpriteAssetLoaderComponent : public SingleAssetLoaderComponent {
    ENGINE_CLASS(BattleRewardSpriteAssetLoaderComponent, SingleAssetLoaderComponent) {
        FIELD(_battleRewardImage, Engine::Required);
    }

public:
    void LoadBattleRewardSprite(const std::string& battleRewardId, SpriteCallback callback = {});

private:
    Engine::Ref<Engine::Image> _battleRewardImage;
};

/// Shows one model, stretched over its container.
class UIModelAssetLoaderComponent : public SingleAssetLoaderComponent {
    ENGINE_CLASS(UIModelAssetLoaderComponent, SingleAssetLoaderComponent) {
        FIELD(_container, Engine::Required);
        FIELD(_animationName);
        FIELD(_animationLoop);
    }

protected:
    // The text may be empty, in which case the name is ignored. The callback receives the model
    // shown at the end, whatever the state.
    void LoadModel(const std::string& address, Engine::Ref<Engine::Text> nameText, const std::string& name,
                   ModelCallback callback);
    // Left to derived classes because creature and tamer models are driven by different
    // components. LoadModel calls it right after a new model has been placed, and only when an
    // animation name is set.
    virtual void PlayAnimation(Engine::SceneObject& model, const std::string& name, bool loop) = 0;

private:
    // Belongs wholly to this component: LoadModel destroys all its children before it places a
    // model.
    Engine::Ref<Engine::SceneObject> _container;
    std::string _animationName;  // empty: the model's own
    // Has an effect only together with an animation name.
    bool _animationLoop = true;
    // The model on show. It is replaced only when a new one has arrived, so the old one stays
    // visible during a load and after an error.
    Engine::Ref<Engine::SceneObject> _currentInstance;
};

// The overloads all lead to the one with two ids, where the first id gives the name and the second
// the model.
class MonsterUIModelAssetLoaderComponent : public UIModelAssetLoaderComponent {
    ENGINE_CLASS(MonsterUIModelAssetLoaderComponent, UIModelAssetLoaderComponent) { FIELD(_monsterName); }

public:
    void LoadMonsterUIModel(const std::string& monsterId, const std::string& skinId, ModelCallback callback = {});
    void LoadMonsterUIModel(const BattleSetup::SimMonster& monster, ModelCallback callback = {});
    void LoadMonsterUIModel(const MonsterData& monster, ModelCallback callback = {});
    void LoadMonsterUIModel(const UserMonsterPreset& preset, ModelCallback callback = {});
    /// A choice among skins shows its creature.
    template <class Choice>
    requires requires(const Choice& choice) { choice.OstrelId; }
    // Takes any type with an OstrelId member. Passing that id as the skin gives the same address
    // as an empty skin, so the creature appears in its own look and not in the skin on offer.
    void LoadMonsterUIModel(const Choice& choice, ModelCallback callback = {}) {
        LoadMonsterUIModel(choice.OstrelId, choice.OstrelId, std::move(callback));
    }

private:
    void PlayAnimation(Engine::SceneObject& model, const std::string& name, bool loop) override;

    // Optional: without it the model appears without a name.
    Engine::Ref<Engine::Text> _monsterName;
};

// Tamers have no separate skin id here: one id gives both the model and the name.
class TamerUIModelAssetLoaderComponent : public UIModelAssetLoaderComponent {
    ENGINE_CLASS(TamerUIModelAssetLoaderComponent, UIModelAssetLoaderComponent) { FIELD(_tamerName); }

public:
    /// Empty: "default".
    void LoadTamerUIModel(const std::string& tamerId, ModelCallback callback = {});

private:
    void PlayAnimation(Engine::SceneObject& model, const std::string& name, bool loop) override;

    Engine::Ref<Engine::Text> _tamerName;
};

}  // namespace Ostrels
