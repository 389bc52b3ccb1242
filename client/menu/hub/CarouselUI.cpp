#include "client/menu/hub/CarouselUI.h"

#include <algorithm>

#include "client/Links.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/widgets/Fades.h"
#include "engine/ui/Image.h"
#include "engine/world/World.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/Logger.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {
namespace {

constexpr float FadeDuration = 0.2f;
constexpr float RetryDelay = 0.1f;
constexpr float ShortestSwipe = 30;  // pixels

}  // namespace

void CarouselItemUI::MonoStart() {
    _actionButton->OnClick().Add([self = Engine::Ref<CarouselItemUI>(this)] {
        if (self) self->OnActionButtonClicked();
    });
}

void CarouselItemUI::OnActionButtonClicked() const {
    if (!_stepData) return Logger::LogError("CarouselItem has no step data");
    if (_stepData->HasScreen()) {
        UINavigationContextObjectUtils::GoToNextNavigationElement(this, _stepData->Screen);
    } else if (_stepData->HasUrl()) {
        LinkHelper::OpenLink(_stepData->Url, LinkBehavior::OpenOnWebview);
    } else {
        Logger::LogError("CarouselItem with prefab '" + _stepData->Template + "' has no screen or url configured");
    }
}

const CarouselData* CarouselUI::FindData() const {
    const CarouselData* const data = GameDataModule::FindItem<CarouselsData>(_carouselId);
    return data && !data->Steps.empty() ? data : nullptr;
}

void CarouselUI::InitializeCarouselContent() {
    const CarouselData* const data = FindData();
    const auto* const pictures = Core::GetModule<MenuAssetsLoader>();
    if (!data || (pictures && pictures->IsLoading())) return;
    _contentInitialized = true;
    _totalPages = static_cast<int32_t>(data->Steps.size());
    if (_carouselMode) InitializeNavigationDots();
    ShowPage(0, true);
}

void CarouselUI::InitializeNavigationDots() {
    if (!_dotsContainer) return;
    ObjectsUtils::DestroyAllChildrenImmediate(*_dotsContainer);
    for (int32_t page = 0; page < _totalPages; ++page) {
        Engine::Component* const dot = GetWorld().Instantiate(_dotTemplate, _dotsContainer.Get());
        if (!dot) return;
        const bool isActive = page == _currentIndex;
        dot->Owner().SetSizeDelta(isActive ? _activeDotSize : _inactiveDotSize);
        if (auto* image = dot->Get<Engine::Image>()) image->SetColor(isActive ? _activeDotColor : _inactiveDotColor);
        dot->Owner().GetOrAdd<Engine::Button>().OnClick().Add([this, page] { ShowPage(page, false); });
    }
}

void CarouselUI::ShowPage(int32_t page, bool instant) {
    const CarouselData* const data = FindData();
    if (!_contentInitialized || !data || (_isChangingPage && !instant)) return;
    if (page < 0 || page >= std::min(_totalPages, static_cast<int32_t>(data->Steps.size()))) return;
    const CarouselStep& step = data->Steps[static_cast<size_t>(page)];
    _currentIndex = page;
    _isChangingPage = true;
    _autoMoveTimerCountdown = _autoMoveTimer;
    _retry.Kill();
    KillTween(_fade);
    const Engine::Ref<Engine::CanvasGroup> former = std::exchange(_currentItem, nullptr);
    if (!former || instant) {
        if (former) former->Owner().Destroy();
        return CreateAndShowNewItem(step, instant);
    }
    _fade = FadeTo(former.Get(), 0, FadeDuration);
    _fade->OnComplete([this, former, &step] {
        if (former) former->Owner().Destroy();
        CreateAndShowNewItem(step, false);
    });
    TweenExt::Run(_fade, this, UpdateMode::Any);
}

void CarouselUI::CreateAndShowNewItem(const CarouselStep& step, bool instant) {
    const auto* const pictures = Core::GetModule<MenuAssetsLoader>();
    MenuAssetsLoader::TemplatePtr layout;
    if (step.HasTemplate() && pictures && !pictures->TryGetCarouselItem(step.Template, layout) && instant) {
        _retry = ContextObjectUtils::AddRoutine(
            this, RetryDelay, [this, &step] { CreateAndShowNewItem(step, false); }, UpdateMode::Update);
        return;
    }
    Engine::SceneObject* const item = layout ? GetWorld().Instantiate(layout, _contentParent.Get()) : nullptr;
    if (!item) {
        _isChangingPage = false;
        return;
    }
    item->Stretch();
    _currentItem = &item->GetOrAdd<Engine::CanvasGroup>();
    if (auto* const banner = item->Get<CarouselItemUI>()) banner->Configure(step);
    if (instant) {
        _isChangingPage = false;
        return;
    }
    _currentItem->SetAlpha(0);
    _fade = FadeTo(_currentItem.Get(), 1, FadeDuration);
    _fade->OnComplete([this] { _isChangingPage = false; });
    TweenExt::Run(_fade, this, UpdateMode::Any);
}

void CarouselUI::MonoUpdate(float deltaTime) {
    if (!_contentInitialized) return InitializeCarouselContent();
    if (_autoMove) {
        _autoMoveTimerCountdown -= deltaTime;
        if (_autoMoveTimerCountdown <= 0) {
            ShowPage((_currentIndex + 1) % _totalPages, false);
            _autoMoveTimerCountdown = _autoMoveTimer;
        }
    }
    if (_carouselMode && _dotsContainer) UpdateDots(deltaTime);
}

void CarouselUI::UpdateDots(float deltaTime) const {
    const float sizeStep = std::clamp(_dotScalingSpeed * deltaTime, 0.0f, 1.0f);
    const float colorStep = std::clamp(_dotColorTransitionSpeed * deltaTime, 0.0f, 1.0f);
    int32_t page = 0;
    for (Engine::SceneObject* const child : _dotsContainer->Children()) {
        Engine::SceneObject& dot = *child;
        const bool isActive = page++ == _currentIndex;
        const glm::vec2 size = isActive ? _activeDotSize : _inactiveDotSize;
        dot.SetSizeDelta(dot.SizeDelta() + (size - dot.SizeDelta()) * sizeStep);
        if (auto* const image = dot.Get<Engine::Image>()) {
            const Engine::Color color = isActive ? _activeDotColor : _inactiveDotColor;
            image->SetColor(Engine::Color::Mix(image->GetColor(), color, colorStep));
        }
    }
}

void CarouselUI::OnDragEnd(const Engine::PointerEvent& event) {
    const float way = event.Position.x - _dragStartPosition.x;
    if (!_contentInitialized || std::abs(way) <= ShortestSwipe) return;
    const int32_t page = _currentIndex + (way > 0 ? -1 : 1);
    ShowPage(_infiniteLooping ? (page + _totalPages) % _totalPages : std::clamp(page, 0, _totalPages - 1), false);
}

}  // namespace Ostrels
