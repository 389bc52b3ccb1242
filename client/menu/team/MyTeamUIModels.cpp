/*
 * Swaps the displayed team: fades the old models out, loads the new ones, stands them in their
 * places and fades them in together. Initialize kills the running Load routine and starts another,
 * because the lists and the counter are shared between loads. Load waits for the fade and then for
 * the monster loaders, whose callbacks collect the models. PlaceModels finally asks TakeLocation
 * for a place for each model.
 */
#include "client/menu/team/MyTeamUIModels.h"

#include <algorithm>

#include "client/widgets/Fades.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void MyTeamUIModels::Initialize(const TeamPtr& team) {
    _loadingRoutine.Kill();
    _loadingRoutine = ContextObjectUtils::AddRoutine(this, 0, Load(team), UpdateMode::EndOfFrameUpdate);
}

void MyTeamUIModels::MonoDestroy() {
    _loadingRoutine.Kill();
    KillTween(_sequence);
}

void MyTeamUIModels::Fade(float alpha) {
    KillTween(_sequence);
    _sequence = TweenExt::Run(FadeTo(_canvasGroup.Get(), alpha, _animationDuration), this, UpdateMode::Any);
}

// The team is taken by value, since the routine outlives the call that starts it.
Enumerator MyTeamUIModels::Load(TeamPtr team) {
    _usedLocations.clear();
    _monsterLoadedModels.clear();
    // The loaders are reused, so the old models fade out before anything new is loaded.
    Fade(0);
    while (_sequence->IsActive() && !_sequence->IsComplete()) co_yield NextStep;

    for (const auto& loader : _monsterUIModelAssetLoaders) loader->CancelLoading();
    _loadingItems = 0;
    if (_tamerUIModelAssetLoader) {
        // The tamer is not counted in _loadingItems, so the fade-in does not wait for it.
        _tamerUIModelAssetLoader->CancelLoading();
        if (!team->GetTamer()->TamerId.empty()) _tamerUIModelAssetLoader->LoadTamerUIModel(team->GetTamer()->TamerId);
    }
    const std::vector<UserMonsterPresetPtr> presets = team->Presets();
    for (size_t i = 0; i < std::min(presets.size(), _monsterUIModelAssetLoaders.size()); ++i) {
        ++_loadingItems;
        using State = SingleAssetLoader::CompleteLoadState;
        _monsterUIModelAssetLoaders[i]->LoadMonsterUIModel(
            *presets[i], [this, i](Engine::SceneObject* made, State state) {
                // Counted down on failure too, or the wait below would not end. With three loads
                // and one failure the counter goes from 3 to 0 and two models are kept.
                --_loadingItems;
                auto* const model = made && state != State::Error ? made->Get<MonsterModelUI>() : nullptr;
                if (model) _monsterLoadedModels.push_back({i, model});
            });
    }
    while (_loadingItems > 0) co_yield NextStep;
    PlaceModels();
    Fade(1);
}

void MyTeamUIModels::PlaceModels() {
    // Loads can finish in any order; sorting by index lets earlier team members choose their
    // places first.
    std::ranges::sort(_monsterLoadedModels, {}, &MonsterModel::Index);
    for (const MonsterModel& model : _monsterLoadedModels) {
        Engine::SceneObject* const location = model.Model ? TakeLocation(model.Model->UIPreferedPosition()) : nullptr;
        if (!location) continue;
        model.Model->Owner().SetParent(location);
        model.Model->Owner().Stretch();
    }
}

Engine::SceneObject* MyTeamUIModels::TakeLocation(MonsterModelUI::UIPosition position) {
    const auto find = [this](auto&& suits) {
        size_t place = 0;
        while (place < _monsterLocations.size() && (_usedLocations.contains(place) || !suits(_monsterLocations[place])))
            ++place;
        return place;
    };
    // First a free location of the wanted position, then any free one. With locations A, B, A and
    // three models that want A, they get 0, 2 and 1; a fourth gets null.
    size_t place = find([position](const MonsterLocation& location) { return location.Position == position; });
    if (place == _monsterLocations.size()) place = find([](const MonsterLocation&) { return true; });
    if (place == _monsterLocations.size()) return nullptr;
    _usedLocations.insert(place);
    return _monsterLocations[place].Container.Get();
}

}  // namespace Ostrels
