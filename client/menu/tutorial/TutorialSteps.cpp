#include "client/menu/tutorial/TutorialSteps.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/assets/AssetRecords.h"
#include "client/menu/tutorial/TutorialRunner.h"
#include "client/state/gamedata/ClientFragments.h"
#include "client/state/gamedata/GameDataModule.h"
#include "engine/ui/Canvas.h"
#include "engine/world/World.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/Logger.h"
#include "framework/ui/Localization.h"

namespace Ostrels {

namespace {

Tutorial* ActiveTutorial() {
    const TutorialManager* const manager = TutorialManager::Instance();
    return manager ? manager->ActiveTutorial() : nullptr;
}

void StopTutorial() {
    if (Tutorial* const tutorial = ActiveTutorial()) tutorial->Stop();
}

void GoToNextStage() {
    if (Tutorial* const tutorial = ActiveTutorial()) tutorial->GoToNextStage();
}

}  // namespace

// --- TutorialVideoPlayer

Engine::Event<>& TutorialVideoPlayer::OnCompleteVideo() {
    static Engine::Event<> event;
    return event;
}

void TutorialVideoPlayer::MonoStart() {
    if (_skipButton) _skipButton->Setup([this] { CompleteAndDestroy(); });
}

void TutorialVideoPlayer::MonoOnEnable() {
    if (_videoPlayer) ContextObjectUtils::AddRoutine(this, 0, PlayVideoWhenReady(), UpdateMode::Any);
}

Enumerator TutorialVideoPlayer::PlayVideoWhenReady() {
    co_yield NextStep;
    while (_videoPlayer && !_videoPlayer->IsEnabled()) co_yield NextStep;
    PlayVideo();
}

void TutorialVideoPlayer::PlayVideo() {
    if (!_videoPlayer) return Logger::LogError("VideoPlayer is null!");
    _videoPlayer->Play();
    if (_hideOnComplete) ContextObjectUtils::AddRoutine(this, 0, WaitForVideoComplete(), UpdateMode::Any);
}

Enumerator TutorialVideoPlayer::WaitForVideoComplete() {
    if (!_videoPlayer->HasClip()) co_return;
    co_yield RoutinesUtils::Wait(this, _videoPlayer->Length());
    if (!_hasCompleted) CompleteAndDestroy();
}

void TutorialVideoPlayer::CompleteAndDestroy() {
    if (_hasCompleted) return Logger::LogWarning("Video already completed");
    _hasCompleted = true;
    OnCompleteVideo().Raise();
    GoToNextStage();
    Owner().Destroy();
}

// --- Languages

void LanguageSelector::Initialize(const std::string& language, const Engine::SpriteRef& flagIcon) {
    _flagIcon->SetSprite(flagIcon);
    _languageButton->Setup([language] { Core::Localization()->ChangeLanguage(language); },
                           LocalizationKeys::GetLanguageName(language));
}

void TutorialLanguage::MonoOnEnable() {
    for (Engine::SceneObject* const child : _buttonsContainer->Children()) child->Destroy();
    for (const std::string& language : Core::Localization()->GetSupportedLanguages(false)) {
        const auto icon = std::ranges::find(_languageIcons, language, &LanguageIcon::Language);
        LanguageSelector* const selector = GetWorld().Instantiate(_languageButtonTemplate, _buttonsContainer.Get());
        selector->Owner().SetName(language);
        selector->Initialize(language, icon == _languageIcons.end() ? _defaultLanguageIcon : icon->Icon);
    }
    _skipTutorialButton->Setup(&StopTutorial);
    _continueTutorialButton->Setup(&GoToNextStage);
}

// --- Buttons

void SkipTutorialButton::MonoStart() {
    if (!_skipButton) return Logger::LogError("[SkipTutorialButton] Skip button is not assigned");
    _skipButton->Setup([] {
        if (!TutorialManager::Instance()) {
            Logger::LogWarning("[SkipTutorialButton] There is nothing that runs tutorials");
        } else if (!ActiveTutorial()) {
            Logger::LogWarning("[SkipTutorialButton] No active tutorial to skip");
        }
        StopTutorial();
    });
}

void TutorialNextButton::OnClickAction() {
    GoToNextStage();
}

// --- TutorialMarker

void TutorialMarker::MonoUpdate(float) {
    const Engine::SceneObject* const target = GetWorld().Find(_target);
    _frame->SetActive(target != nullptr);
    const Engine::Rect whole = Owner().LocalRect();
    glm::vec2 min = whole.Min(), max = whole.Min();
    if (target) {
        const Engine::Rect own = target->LocalRect();
        min = glm::vec2(Owner().PointFromWorld(target->PointToWorld(glm::vec3(own.Min(), 0)))) - _margin;
        max = glm::vec2(Owner().PointFromWorld(target->PointToWorld(glm::vec3(own.Max(), 0)))) + _margin;
    }
    // Offsets from the corners of this object.
    const glm::vec2 low = glm::max(min - whole.Min(), glm::vec2(0)), high = glm::min(max - whole.Max(), glm::vec2(0));
    const glm::vec2 size = whole.Max() - whole.Min();
    constexpr float Far = 400;  // also beyond notches
    const auto place = [](const Engine::Ref<Engine::SceneObject>& part, glm::vec2 from, glm::vec2 to) {
        if (part) part->SetOffsets(from, to);
    };
    place(_frame, low, high);
    if (_shades.size() < 4) return;
    place(_shades[0], {-Far, -Far}, {low.x - size.x, Far});
    place(_shades[1], {size.x + high.x, -Far}, {Far, Far});
    place(_shades[2], {low.x, -Far}, {high.x, low.y - size.y});
    place(_shades[3], {low.x, size.y + high.y}, {high.x, Far});
}

// --- CardStep

void CardStep::DestroyPreview() {
    if (_instancePreview) _instancePreview->Destroy();
    _instancePreview = nullptr;
}

void CardStep::MonoStart() {
    const auto* const assets = GameCore::GameData()->Data()->GetDataFragment<AssetsData>();
    const AssetData* const asset = assets ? assets->Find(_cardId) : nullptr;
    const std::string address = asset ? AssetUtils::MenuPreviewAddress(*asset) : "";
    if (address.empty()) {
        DestroyPreview();
        return _previewLoader.Dispose();
    }
    _previewLoader.LoadAsset<Engine::Template>(address,
                                               [this](const auto& source, auto state) { Show(source, state); });
}

void CardStep::Show(const std::shared_ptr<const Engine::Template>& source, SingleAssetLoader::CompleteLoadState state) {
    if (state == SingleAssetLoader::CompleteLoadState::AlreadyLoaded) {
        return AssetUtils::ReloadAsset(_cardId, _instancePreview.Get());
    }
    DestroyPreview();
    if (state == SingleAssetLoader::CompleteLoadState::Error) return;
    _instancePreview = AssetUtils::InstantiateAsset(_cardId, source);
    if (!_instancePreview) return;
    _instancePreview->SetParent(_previewContainer.Get());
    _instancePreview->Stretch();
    if (auto* const card = _instancePreview->GetInChildren<SkillCardUI>(true)) {
        card->SetState(IActionButton::State::UI);
        card->ShowDescriptionAbilities(true, 0.1f);
    }
}

}  // namespace Ostrels
