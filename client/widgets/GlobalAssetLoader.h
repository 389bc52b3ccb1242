#pragma once
#include <memory>
#include <string>

#include "engine/drawing/Sprite.h"
#include "framework/core/modules/IModule.h"
#include "framework/ui/loaders/AssetsLoader.h"

namespace Engine {
class Template;
}

namespace Ostrels {

/// What cards, statuses and stats look like on every screen. Loaded before the start is over and kept for the whole
/// run.
class GlobalAssetLoader : public IModule {
public:
    using TemplatePtr = std::shared_ptr<const Engine::Template>;

    /// "frame_fire", "card_target_icon_aoe", "card_ability_icon_heal" ...
    bool TryGetCardTemplate(const std::string& key, TemplatePtr& asset) const;
    bool TryGetStatusPortrait(const std::string& statusKey, TemplatePtr& asset) const;
    /// Null for a skill without a picture.
    static TemplatePtr FindSkillPortrait(const std::string& skillId);
    bool TryGetStatPortraitSprite(const std::string& statKey, Engine::SpriteRef& sprite) const;
    bool TryGetItemRaritySprite(const std::string& rarity, Engine::SpriteRef& sprite) const;

    void OnCreate() override;
    void Dispose() override { _assetLoader.Dispose(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }

private:
    AssetsLoader _assetLoader;
    bool _isLoading = false;
};

}  // namespace Ostrels
