// The hub's banners, one at a time. The game data says which there are and where they lead.
#pragma once
#include <string>

#include "client/state/gamedata/ClientFragments.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasElement.h"
#include "engine/world/Prototype.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

/// On a banner. Its button opens a screen, or else a page of the web.
class CarouselItemUI : public MonoObject {
    ENGINE_CLASS(CarouselItemUI, MonoObject) { FIELD(_actionButton, Engine::Required); }

public:
    void Configure(const CarouselStep& step) { _stepData = &step; }
    void MonoStart() override;

private:
    void OnActionButtonClicked() const;

    Engine::Ref<Engine::Button> _actionButton;
    const CarouselStep* _stepData = nullptr;  // of the game data
};

/// Shows the next banner after some time, after a swipe and by its dots.
class CarouselUI : public MonoObject, public IUpdate, public Engine::IDrag {
    ENGINE_CLASS(CarouselUI, MonoObject) {
        FIELD(_carouselId);
        FIELD(_contentParent, Engine::Required);
        FIELD(_carouselMode);
        FIELD(_autoMove);
        FIELD(_autoMoveTimer);
        FIELD(_dotTemplate);
        FIELD(_dotsContainer);
        FIELD(_activeDotColor);
        FIELD(_inactiveDotColor);
        FIELD(_dotColorTransitionSpeed);
        FIELD(_activeDotSize);
        FIELD(_inactiveDotSize);
        FIELD(_dotScalingSpeed);
        FIELD(_infiniteLooping);
    }

public:
    int32_t CurrentPage() const { return _currentIndex; }
    /// Ignored while another change is running, unless it is instant.
    void ShowPage(int32_t page, bool instant);

    void MonoStart() override { InitializeCarouselContent(); }
    void MonoUpdate(float deltaTime) override;
    void OnDragBegin(const Engine::PointerEvent& event) override { _dragStartPosition = event.Position; }
    void OnDrag(const Engine::PointerEvent&) override {}
    void OnDragEnd(const Engine::PointerEvent& event) override;

private:
    /// Null until there is game data with steps for it.
    const CarouselData* FindData() const;
    void InitializeCarouselContent();
    void InitializeNavigationDots();
    void CreateAndShowNewItem(const CarouselStep& step, bool instant);
    void UpdateDots(float deltaTime) const;

    std::string _carouselId = "hub";
    Engine::Ref<Engine::SceneObject> _contentParent;
    bool _carouselMode = false;  // has dots
    bool _autoMove = false;
    float _autoMoveTimer = 5;  // seconds
    Engine::Prototype<Engine::Component> _dotTemplate;
    Engine::Ref<Engine::SceneObject> _dotsContainer;
    Engine::Color _activeDotColor{1, 0.92156863f, 0.015686275f, 1};
    Engine::Color _inactiveDotColor{0.5f, 0.5f, 0.5f, 1};
    float _dotColorTransitionSpeed = 5;
    glm::vec2 _activeDotSize{20, 10}, _inactiveDotSize{10, 10};
    float _dotScalingSpeed = 5;
    bool _infiniteLooping = true;

    int32_t _totalPages = 0, _currentIndex = 0;
    float _autoMoveTimerCountdown = 0;
    bool _contentInitialized = false;
    bool _isChangingPage = false;
    Engine::Ref<Engine::CanvasGroup> _currentItem;
    Engine::TweenRef _fade;
    RoutineRef _retry;
    glm::vec2 _dragStartPosition{0};
};

}  // namespace Ostrels
