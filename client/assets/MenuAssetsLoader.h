#pragma once
#include <memory>
#include <set>
#include <string>

#include "engine/drawing/Sprite.h"
#include "engine/world/Event.h"
#include "framework/core/modules/MonoModule.h"
#include "framework/ui/loaders/AssetsLoader.h"

namespace Engine {
class Template;
}

namespace Ostrels {

class GameData;

/// The pictures of everything that the game data knows, for the screens of the menu. Lives in its scene; there is
/// nothing of it yet while it loads, so ask again. Letter case does not matter. Sprites that are missing are logged.
class MenuAssetsLoader : public MonoModule {
    ENGINE_CLASS(MenuAssetsLoader, MonoModule) {}

public:
    using TemplatePtr = std::shared_ptr<const Engine::Template>;

    Engine::Event<> OnAssetsLoaded;
    bool IsLoading() const { return _isLoading; }

    bool TryGetAvatar(const std::string& avatarKey, Engine::SpriteRef& sprite) const;
    bool TryGetRankFrame(const std::string& rankKey, Engine::SpriteRef& sprite) const;
    bool TryGetRankIcon(const std::string& rankKey, Engine::SpriteRef& sprite) const;
    /// Of a creature or a skin.
    bool TryGetMonsterPortraitSprite(const std::string& monsterKey, Engine::SpriteRef& sprite) const;
    bool TryGetMonsterPortrait(const std::string& monsterKey, TemplatePtr& asset) const;
    bool TryGetLootboxSprite(const std::string& rarity, Engine::SpriteRef& sprite) const;
    bool TryGetAccessoryPortrait(const std::string& accessoryKey, TemplatePtr& asset) const;
    bool TryGetTamerPortraitSprite(const std::string& tamerKey, Engine::SpriteRef& sprite) const;
    bool TryGetTamerSkillSprite(const std::string& skillKey, Engine::SpriteRef& sprite) const;
    /// Of a skill, "card_rest" or "card_switch".
    bool TryGetSkillPortrait(const std::string& skillKey, TemplatePtr& asset) const;
    bool TryGetRewardBackground(const std::string& backgroundKey, Engine::SpriteRef& sprite, bool isExtended) const;
    bool TryGetCarouselItem(const std::string& templateName, TemplatePtr& asset) const;

    void MonoAwake() override { LoadAssets(); }
    void Dispose() override;

    /// All that the menu asks for with that game data.
    static AssetsLoader::References GetReferences(const GameData& data);

private:
    void LoadAssets();

    AssetsLoader _loader;
    bool _isLoading = false;
    mutable std::set<std::string> _told;  // of what is missing
};

}  // namespace Ostrels
