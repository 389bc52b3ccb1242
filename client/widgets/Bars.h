// Bars that show how much there is of something, and how much of it is about to go.
#pragma once
#include <string>
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// A continuous bar. Behind the fill lies a preview of what will be lost. May be given its value each frame.
class BarUI : public MonoObject, public IUpdate {
    ENGINE_CLASS(BarUI, MonoObject) {
        FIELD(text);
        FIELD(_fillRenderer);
        FIELD(_maskFill);
        FIELD(_previewFillRenderer);
        FIELD(_previewMaskFill);
        FIELD(_minFillAmount);
        FIELD(_colorsByPercentages);
        FIELD(_previewColor);
        FIELD(_previewAnimateColor);
        FIELD(_textMode);
    }

public:
    enum class TextMode : int32_t { Fraction = 0, Value = 1, Percentage = 2 };
    struct ColorByPercentage {
        ENGINE_RECORD(ColorByPercentage) {
            FIELD(Color);
            FIELD(Range);
        }
        Engine::Color Color;
        glm::ivec2 Range{0};  // percent, both included
    };

    /// Shows the values at once.
    void Initialize(float value, float preview, float maxValue);
    /// Moves to the values. `previewTime` counts when only the preview changes.
    void SetValue(float value, float maxValue, float preview, float time, float previewTime);
    void SetAnimatePreviewColor(bool animate) { _animatePreviewColor = animate; }

    // What shows now, as whole numbers.
    int32_t CurrentValue() const;
    int32_t MaxValue() const;

    void InitialSetup() override;
    void MonoUpdate(float deltaTime) override;
    void MonoDestroy() override;

private:
    enum class Mode : int32_t { None = 0, Fill = 1, Mask = 2 };
    void SetMode();
    void UpdateText();
    void UpdateFill();
    void UpdateFillColor();

    Engine::Ref<Engine::Text> text;
    Engine::Ref<Engine::Image> _fillRenderer;
    Engine::Ref<Engine::SceneObject> _maskFill;  // when set, the fill slides under it and keeps its shape
    Engine::Ref<Engine::Image> _previewFillRenderer;
    Engine::Ref<Engine::SceneObject> _previewMaskFill;
    float _minFillAmount = 0;
    std::vector<ColorByPercentage> _colorsByPercentages;
    Engine::Color _previewColor, _previewAnimateColor;
    TextMode _textMode = TextMode::Fraction;

    float _fillAmount = 0.5f, _previewFillAmount = 0.5f;
    Engine::TweenRef _setValueTween, _fillColorSequence;
    float _targetValue = 0, _targetPreviewValue = 0, _targetMaxValue = 0;
    float _currentValue = 0, _currentPreviewValue = 0, _maxValue = 0;
    bool _hasText = false, _hasPreview = false;
    Mode _mode = Mode::None;
    float _previewColorLerp = 0;
    bool _animatePreviewColor = false;
    Engine::Color _fillTargetColor{0, 0, 0, 0};
    bool _initialized = false;
};
constexpr std::pair<const char*, BarUI::TextMode> BarTextModeNames[] = {{"Fraction", BarUI::TextMode::Fraction},
                                                                        {"Value", BarUI::TextMode::Value},
                                                                        {"Percentage", BarUI::TextMode::Percentage}};
constexpr auto& NamesOf(BarUI::TextMode) {
    return BarTextModeNames;
}

/// One pip of a row.
class IBarDiscreteItemUI {
public:
    enum class State : int32_t {
        None = 0,
        Fill = 1,
        Empty = 2,
        PreviewPositive = 3,
        PreviewPositiveAnimate = 4,
        PreviewNegative = 5,
        PreviewNegativeAnimate = 6,
        Locked = 7
    };
    virtual ~IBarDiscreteItemUI() = default;
    virtual void SetBarItemState(State state) = 0;
    virtual void DestroyBarItem() = 0;
};

/// A row of pips.
class BarDiscreteUI : public MonoObject {
    ENGINE_CLASS(BarDiscreteUI, MonoObject) {
        FIELD(_container, Engine::Required);
        FIELD(_itemTemplate, Engine::Required);
        FIELD(_textSpirit);
    }

public:
    /// `lockedSp`: how many of them this turn allows. A negative preview is about to be spent.
    void SetValue(int32_t value, int32_t maxValue, int32_t lockedSp, int32_t preview, bool animate);
    void InitialSetup() override;

private:
    Engine::Ref<Engine::SceneObject> _container;
    Engine::Prototype<Engine::Component> _itemTemplate;
    Engine::Ref<Engine::Text> _textSpirit;
    std::vector<Engine::Ref<IBarDiscreteItemUI>> _items;
    int32_t _maxValue = 0, _value = 0, _preview = 0, _lockedSp = 0;
    bool _animate = false;
};

class SpBarItem : public MonoObject, public IBarDiscreteItemUI, public ILateUpdate {
    ENGINE_CLASS(SpBarItem, MonoObject) {
        FIELD(_empty, Engine::Required);
        FIELD(_fill, Engine::Required);
        FIELD(_locked, Engine::Required);
        FIELD(_negativeColor);
        FIELD(_positiveColor);
        FIELD(_animDuration);
    }

public:
    void SetBarItemState(State state) override;
    void DestroyBarItem() override { Owner().Destroy(); }
    void InitialSetup() override;
    void MonoLateUpdate(float deltaTime) override;

private:
    Engine::Ref<Engine::Image> _empty, _fill, _locked;
    Engine::Color _negativeColor, _positiveColor;
    float _animDuration = 0.25f;
    Engine::TweenRef _sequence;
    State _state = State::None;
    float _previewColorLerp = 0;
};

/// Pips that count turns down.
class CooldownBarsUI : public MonoObject {
    ENGINE_CLASS(CooldownBarsUI, MonoObject) {
        FIELD(_bars);
        FIELD(_enabledSprite);
        FIELD(_disabledSprite);
        FIELD(_inverseOrder);
    }

public:
    void Set(int32_t cooldown, int32_t maxCooldown);

private:
    std::vector<Engine::Ref<Engine::Image>> _bars;
    Engine::SpriteRef _enabledSprite, _disabledSprite;
    bool _inverseOrder = false;
};

}  // namespace Ostrels
