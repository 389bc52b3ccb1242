/*
 * Draws continuous bars, rows of pips and cooldown markers. In BarUI, SetValue tweens from the
 * shown values to the new ones and passes each step to Initialize, which derives the fill shares
 * and then refreshes text, fill and colour. BarDiscreteUI keeps one item for each pip and gives it
 * a state, which SpBarItem turns into fades or, for animated previews, into a colour recomputed in
 * the late update. Tweens are kept in members so that a newer change can kill the older one before
 * both write to the same graphic.
 */
#include "client/widgets/Bars.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/widgets/Fades.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/core/time/CoreTime.h"
#include "framework/services/Logger.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {
namespace {

constexpr float Tolerance = 0.001f;
constexpr float PulseSpeed = 4, ColorFadeDuration = 0.25f;

// Differences below Tolerance count as no change, so rounding noise in floats neither restarts a
// tween nor redraws the bar.
bool IsSame(float a, float b) {
    return std::abs(a - b) < Tolerance;
}

/// Back and forth between 0 and 1, twice a second.
float Pulse() {
    // The period is 2 after scaling by PulseSpeed, so a full swing takes 0.5 seconds: 0 at the
    // start, 1 at 0.25 s, 0 again at 0.5 s. Without a clock the result stays 0.
    const float time = Core::Time() ? Core::Time()->SimulationTime() * PulseSpeed : 0;
    return 1 - std::abs(std::fmod(time, 2.0f) - 1);
}

/// Halves go to the even neighbour.
int32_t Round(float value) {
    return static_cast<int32_t>(std::lrint(value));
}

// Shifts the fill sideways at full width instead of shrinking it. With amount 0.25 the fill's
// horizontal anchors become -0.75 and 0.25, so only its right quarter lies within the mask, which
// is stretched from 0 to 1. Vertical anchors stay as they were.
void SlideUnder(Engine::SceneObject* mask, Engine::Image* fill, float amount) {
    if (!mask || !fill) return;
    const float missing = std::abs(amount - 1);
    Engine::SceneObject& shown = fill->Owner();
    shown.SetAnchors({-missing, shown.AnchorMin().y}, {1 - missing, shown.AnchorMax().y});
    mask->SetAnchors({0, mask->AnchorMin().y}, {1, mask->AnchorMax().y});
}

}  // namespace

// --- BarUI ---

void BarUI::InitialSetup() {
    _hasText = static_cast<bool>(text);
    _hasPreview = static_cast<bool>(_previewFillRenderer);
    SetMode();
}

void BarUI::SetMode() {
    // A mask wins over a plain fill, since mask mode also needs _fillRenderer, as the thing that
    // slides.
    _mode = _maskFill ? Mode::Mask : _fillRenderer ? Mode::Fill : Mode::None;
}

int32_t BarUI::CurrentValue() const {
    return Round(_currentValue);
}
int32_t BarUI::MaxValue() const {
    return Round(_maxValue);
}

void BarUI::Initialize(float value, float preview, float maxValue) {
    // The tween calls this on each step, so unchanged values leave early. The first call must pass
    // even when all values equal the zero defaults, hence the _initialized test.
    if (_initialized && IsSame(maxValue, _maxValue) && IsSame(value, _currentValue) &&
        IsSame(preview, _currentPreviewValue))
        return;
    // Values may arrive before the regular setup has run; without this the mode would still be
    // None and nothing would be drawn.
    if (!std::exchange(_initialized, true)) InitialSetup();
    _currentValue = value;
    _currentPreviewValue = preview;
    _maxValue = maxValue;
    // Of nothing there is nothing.
    _fillAmount = maxValue > 0 ? std::clamp(value - preview, 0.0f, maxValue) / maxValue : 0;
    // The preview reaches up to the full value while the fill stops short of it. Value 80, preview
    // 30, maximum 100 gives a fill of 0.5 and a preview of 0.8, so the strip between them is the
    // part about to go.
    _previewFillAmount = preview == 0 || maxValue <= 0 ? 0 : value / maxValue;
    UpdateText();
    UpdateFill();
    UpdateFillColor();
}

void BarUI::UpdateText() {
    if (!_hasText || !text) return;
    switch (_textMode) {
        case TextMode::Percentage:
            // The percentage comes from the fill and so has the preview already taken off; the
            // other two modes show the whole value. With value 80, preview 30 and maximum 100 this
            // reads "50%", the others "80" and "80/100".
            text->SetText(std::to_string(Round(_fillAmount * 100)) + "%");
            break;
        case TextMode::Value:
            text->SetText(std::to_string(CurrentValue()));
            break;
        case TextMode::Fraction:
            text->SetText(std::to_string(CurrentValue()) + "/" + std::to_string(MaxValue()));
            break;
    }
}

void BarUI::UpdateFill() {
    const auto shown = [this](float amount) {
        // Squeezes the share into the range from _minFillAmount to 1, so an empty bar still shows
        // its minimum. With a minimum of 0.1, a share of 0.5 is drawn as 0.55.
        return _minFillAmount + (1 - _minFillAmount) * std::clamp(amount, 0.0f, 1.0f);
    };
    if (_mode == Mode::Fill) {
        if (_fillRenderer) _fillRenderer->SetFillAmount(shown(_fillAmount));
        if (_previewFillRenderer) _previewFillRenderer->SetFillAmount(shown(_previewFillAmount));
    } else if (_mode == Mode::Mask) {
        SlideUnder(_maskFill.Get(), _fillRenderer.Get(), shown(_fillAmount));
        SlideUnder(_previewMaskFill.Get(), _previewFillRenderer.Get(), shown(_previewFillAmount));
    }
}

void BarUI::UpdateFillColor() {
    if (_colorsByPercentages.empty() || !_fillRenderer) return;
    const int32_t left = CurrentValue() - static_cast<int32_t>(_currentPreviewValue);
    // Whole-number division drops the fraction: 2 left of 3 gives 66. The rounded maximum is
    // tested because a small one such as 0.4 rounds to 0 and would divide by zero.
    const int32_t percentage = MaxValue() == 0 ? 0 : left * 100 / MaxValue();
    const auto entry = std::ranges::find_if(_colorsByPercentages, [percentage](const ColorByPercentage& color) {
        return color.Range.x <= percentage && percentage <= color.Range.y;
    });
    // The first matching range wins, and a percentage outside all ranges keeps the present colour.
    // Comparing with the target lets a running fade finish, although this is called again on each
    // step of the value tween.
    if (entry == _colorsByPercentages.end() || entry->Color == _fillTargetColor) return;
    _fillTargetColor = entry->Color;
    if (_fillColorSequence) _fillColorSequence->Kill();
    _fillColorSequence =
        TweenExt::Run(ColorTo(_fillRenderer.Get(), _fillTargetColor, ColorFadeDuration), this, UpdateMode::Any);
}

void BarUI::SetValue(float value, float maxValue, float preview, float time, float previewTime) {
    // Compared with the targets, not with what shows now, so repeating the same call each frame
    // doesn't restart the movement.
    const bool hasValueChanged = !IsSame(value, _targetValue);
    const bool hasPreviewChanged = !IsSame(preview, _targetPreviewValue);
    if (!hasValueChanged && !hasPreviewChanged && IsSame(maxValue, _targetMaxValue)) return;
    const float duration = !hasValueChanged && hasPreviewChanged ? previewTime : time;
    // Starts from what is on screen, so a call in the middle of a movement continues from there
    // without a jump.
    const glm::vec3 start{_currentValue, _currentPreviewValue, _maxValue}, end{value, preview, maxValue};
    _targetValue = value;
    _targetPreviewValue = preview;
    _targetMaxValue = maxValue;
    if (_setValueTween) _setValueTween->Kill();
    // The tween may outlive the bar, so the step goes through a reference that is tested first.
    const Engine::Ref<BarUI> self = this;
    _setValueTween = Engine::Tween::Of<float>([] { return 0.0f; },
                                              [self, start, end](const float& step) {
                                                  if (!self) return;
                                                  const float part = std::clamp(step, 0.0f, 1.0f);
                                                  // The last step takes the end values themselves,
                                                  // because the interpolation could miss them by a
                                                  // rounding error.
                                                  const glm::vec3 now = part == 1 ? end : start + (end - start) * part;
                                                  self->Initialize(now.x, now.y, now.z);
                                              },
                                              1, duration);
    TweenExt::Run(_setValueTween, this, UpdateMode::Any);
}

void BarUI::MonoUpdate(float deltaTime) {
    if (!_hasPreview || !_previewFillRenderer) return;
    const bool pulses = _targetPreviewValue != 0 && _animatePreviewColor;
    // The weight takes a quarter of a second to rise or fall, so the pulse fades in and out rather
    // than starting at full strength. The target preview decides, not the one still moving.
    _previewColorLerp = std::clamp(_previewColorLerp + (pulses ? PulseSpeed : -PulseSpeed) * deltaTime, 0.0f, 1.0f);
    _previewFillRenderer->SetColor(
        Engine::Color::Mix(_previewAnimateColor, _previewColor, _previewColorLerp * (pulses ? Pulse() : 1)));
}

void BarUI::MonoDestroy() {
    if (_setValueTween) _setValueTween->Kill();
    if (_fillColorSequence) _fillColorSequence->Kill();
}

// --- Pips ---

void BarDiscreteUI::InitialSetup() {
    // Clears whatever the container already holds; SetValue counts just the pips in _items, so
    // other children would stay beside them uncounted.
    ObjectsUtils::DestroyAllChildrenImmediate(*_container);
}

void BarDiscreteUI::SetValue(int32_t value, int32_t maxValue, int32_t lockedSp, int32_t preview, bool animate) {
    if (std::tie(value, maxValue, lockedSp, preview, animate) ==
        std::tie(_value, _maxValue, _lockedSp, _preview, _animate))
        return;
    _value = value;
    _maxValue = maxValue;
    _lockedSp = lockedSp;
    _preview = preview;
    _animate = animate;
    if (_textSpirit) _textSpirit->SetText(std::to_string(value) + "/" + std::to_string(lockedSp));

    // A negative maximum counts as no pips, which also keeps the cast to an unsigned size from
    // wrapping.
    const auto wanted = static_cast<size_t>(std::max(maxValue, 0));
    while (_items.size() < wanted) {
        const Engine::Component* made = GetWorld().Instantiate(_itemTemplate, _container.Get());
        auto* item = made ? made->Get<IBarDiscreteItemUI>() : nullptr;
        if (!item) {
            Logger::LogError("BarDiscreteUI: Item prefab does not have IBarDiscreteItemUI component.");
            if (made) made->Owner().Destroy();
            return;
        }
        // Mirrors every second pip. The size is still the new pip's index here, so this has to
        // come before it is added: index 0 is upright, index 1 flipped.
        made->Owner().SetLocalScale({_items.size() % 2 == 0 ? 1 : -1, 1, 1});
        _items.emplace_back(item);
    }
    while (_items.size() > wanted) {
        if (_items.back()) _items.back()->DestroyBarItem();
        _items.pop_back();
    }

    using State = IBarDiscreteItemUI::State;
    const int32_t count = static_cast<int32_t>(wanted);
    // A negative preview cuts into the filled pips, a positive one extends beyond them. Value 5,
    // preview -2, lockedSp 7 and maximum 8 give fillEnd 3 and previewEnd 5: pips 0 to 2 are
    // filled, 3 and 4 previewed, 5 and 6 empty, 7 locked. With no preview both ends meet and no
    // pip takes the previewed state.
    const int32_t fillEnd = std::clamp(value + std::min(preview, 0), 0, count);
    const int32_t previewEnd = std::clamp(value + std::max(preview, 0), 0, count);
    const State previewed = preview > 0 ? (animate ? State::PreviewPositiveAnimate : State::PreviewPositive)
                                        : (animate ? State::PreviewNegativeAnimate : State::PreviewNegative);
    for (int32_t i = 0; i < count; ++i) {
        if (!_items[i]) continue;
        // Locked is tested first and so hides any fill or preview at that place.
        _items[i]->SetBarItemState(i >= lockedSp    ? State::Locked
                                   : i < fillEnd    ? State::Fill
                                   : i < previewEnd ? previewed
                                                    : State::Empty);
    }
}

void SpBarItem::InitialSetup() {
    _fill->SetAlpha(0);
    _locked->SetAlpha(0);
}

void SpBarItem::SetBarItemState(State state) {
    _state = state;
    // Killed before any state is handled, since the animated previews write the fill colour
    // themselves and an old fade would write it too.
    if (_sequence) _sequence->Kill();
    const auto sequence = Engine::Sequence::Make();
    const auto show = [&](float fill, float empty, float locked) {
        Engine::Color white;
        white.A = fill;
        // What is locked keeps its colour while it goes.
        sequence->Join(state == State::Locked ? FadeTo(_fill.Get(), fill, _animDuration)
                                              : ColorTo(_fill.Get(), white, _animDuration));
        sequence->Join(FadeTo(_empty.Get(), empty, _animDuration));
        sequence->Join(FadeTo(_locked.Get(), locked, _animDuration));
    };
    switch (state) {
        case State::Fill:
            show(1, 0, 0);
            break;
        case State::Empty:
            show(0, 1, 0);
            break;
        case State::Locked:
            show(0, 0, 1);
            break;
        case State::PreviewPositive:
            // Previews recolour just the fill; the empty and locked images keep their present
            // alpha.
            sequence->Join(ColorTo(_fill.Get(), _positiveColor, _animDuration));
            break;
        case State::PreviewNegative:
            sequence->Join(ColorTo(_fill.Get(), _negativeColor, _animDuration));
            break;
        case State::PreviewPositiveAnimate:
        case State::PreviewNegativeAnimate:
            // No tween runs for these: MonoLateUpdate takes over, and the weight restarts at 0 so
            // the pulse sets in gradually.
            _previewColorLerp = 0;
            return;
        case State::None:
            return;
    }
    _sequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

void SpBarItem::MonoLateUpdate(float deltaTime) {
    if (_state != State::PreviewPositiveAnimate && _state != State::PreviewNegativeAnimate) return;
    _previewColorLerp = std::min(_previewColorLerp + PulseSpeed * deltaTime, 1.0f);
    const Engine::Color& color = _state == State::PreviewPositiveAnimate ? _positiveColor : _negativeColor;
    _fill->SetColor(Engine::Color::Mix(color, Engine::Color(), _previewColorLerp * Pulse()));
}

void CooldownBarsUI::Set(int32_t cooldown, int32_t maxCooldown) {
    Owner().SetActive(maxCooldown != 0);
    const int32_t shown = std::min(maxCooldown, static_cast<int32_t>(_bars.size()));
    for (int32_t i = 0; i < static_cast<int32_t>(_bars.size()); ++i) {
        if (_bars[i]) _bars[i]->Owner().SetActive(i < shown);
    }
    for (int32_t i = 0; i < shown; ++i) {
        // Inverse order lights the markers from the far end: with cooldown 1 of 3, place 2 gets
        // the enabled sprite and places 1 and 0 the disabled one.
        const int32_t place = _inverseOrder ? maxCooldown - 1 - i : i;
        if (place < static_cast<int32_t>(_bars.size()) && _bars[place])
            _bars[place]->SetSprite(i < cooldown ? _enabledSprite : _disabledSprite);
    }
}

}  // namespace Ostrels
