#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/drawing/Sprite.h"
#include "framework/ui/scenes/SceneAssetLoader.h"

namespace Engine {
class Template;
struct Timeline;
}  // namespace Engine

namespace Ostrels {

class BattleSetup;

/// Loads what the creatures, players and skills of a match show, with the battle scene. What it gives stays its own:
/// copy templates, release nothing. Letter case does not matter.
class BattleSceneAssetsLoader : public SceneAssetLoader {
public:
    using TemplatePtr = std::shared_ptr<const Engine::Template>;

    // By the id that MonsterExt::GetModelId or GetPortraitId gives.
    bool TryGetMonster(std::string_view modelId, TemplatePtr& asset) const;
    bool TryGetMonsterPortrait(std::string_view portraitId, TemplatePtr& asset) const;
    bool TryGetMonsterPortraitSprite(std::string_view portraitId, Engine::SpriteRef& sprite) const;
    /// A skill, "card_rest", "card_switch", or the name of a timeline that all battles have.
    bool TryGetTimeline(std::string_view key, std::shared_ptr<const Engine::Timeline>& asset) const;
    bool TryGetSkillPortrait(std::string_view skill, TemplatePtr& asset) const;
    bool TryGetAccessoryPortrait(std::string_view accessory, TemplatePtr& asset) const;
    bool TryGetTamerUIModel(std::string_view tamer, TemplatePtr& asset) const;
    bool TryGetTamerSkill(std::string_view tamerSkill, TemplatePtr& asset) const;
    bool TryGetTamerPortraitSprite(std::string_view tamer, Engine::SpriteRef& sprite) const;
    // These two log a miss.
    bool TryGetAvatar(std::string_view avatar, Engine::SpriteRef& sprite) const;
    bool TryGetRankFrame(std::string_view tier, Engine::SpriteRef& sprite) const;
    /// By its place in the game data.
    bool TryGetEmote(int32_t emoteIndex, TemplatePtr& asset) const;

protected:
    std::vector<ModuleType> InternalGetDependencies() override;
    void InternalCreate() override {}
    void InternalDispose() override {}
    std::vector<int32_t> GetSceneTags() override;
    Engine::Task<Ostrels::AssetsLoader::References> GetSceneAssets(Engine::CancellationToken token) override;

private:
    template <class T>
    bool TryGet(const std::string& id, std::shared_ptr<const T>& asset) const;
};

}  // namespace Ostrels
