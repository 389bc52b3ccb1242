/*
 * Declares the display of one team. Initialize starts a load that replaces what is shown, and Hide
 * blanks it at once. One canvas group carries the alpha, so the models fade as a whole.
 */
#pragma once
#include <set>
#include <vector>

#include "client/assets/AssetLoaderComponents.h"
#include "client/state/user/Team.h"
#include "client/widgets/MonsterModelUI.h"
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasElement.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

/// A whole team standing together: each creature where it likes to stand, and the tamer. They come and go at once.
class MyTeamUIModels : public MonoObject {
public:
    struct MonsterLocation {
        ENGINE_RECORD(MonsterLocation) {
            FIELD(Position);
            FIELD(Container);
        }
        MonsterModelUI::UIPosition Position = MonsterModelUI::UIPosition::Any;
        Engine::Ref<Engine::SceneObject> Container;
    };

private:
    ENGINE_CLASS(MyTeamUIModels, MonoObject) {
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_monsterLocations);
        FIELD(_monsterUIModelAssetLoaders);
        FIELD(_tamerUIModelAssetLoader);
        FIELD(_animationDuration);
    }

public:
    void Initialize(const TeamPtr& team);
    // Without a tween; the fade at the end of a load makes the models visible again.
    void Hide() { _canvasGroup->SetAlpha(0); }

    void MonoDestroy() override;

private:
    struct MonsterModel {
        size_t Index;  // in the team
        Engine::Ref<MonsterModelUI> Model;
    };

    Enumerator Load(TeamPtr team);
    void Fade(float alpha);
    void PlaceModels();
    /// Null when all are taken.
    Engine::SceneObject* TakeLocation(MonsterModelUI::UIPosition position);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    std::vector<MonsterLocation> _monsterLocations;
    // One loader serves one creature; presets beyond the number of loaders are not shown.
    std::vector<Engine::Ref<MonsterUIModelAssetLoaderComponent>> _monsterUIModelAssetLoaders;
    Engine::Ref<TamerUIModelAssetLoaderComponent> _tamerUIModelAssetLoader;
    float _animationDuration = 0.15f;  // seconds

    int32_t _loadingItems = 0;
    // Indices into _monsterLocations that the current load has already given away.
    std::set<size_t> _usedLocations;
    std::vector<MonsterModel> _monsterLoadedModels;
    RoutineRef _loadingRoutine;
    // The latest fade, on which Load waits; Fade kills it before starting another, so that two do
    // not drive the alpha together.
    Engine::TweenRef _sequence;
};

}  // namespace Ostrels
