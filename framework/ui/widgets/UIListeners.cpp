#include "framework/ui/widgets/UIListeners.h"

#include "framework/core/objects/ContextObjectUtils.h"

namespace Ostrels {

using Engine::Ref;
using Engine::SceneObject;
using Engine::Tween;

void UIListeners::OnUIListenerEvent(ListenerEventType eventType) const {
    const auto wanted = static_cast<int32_t>(eventType);
    for (const Ref<IUIListener>& listener : _list) {
        if (listener && (wanted & ~static_cast<int32_t>(listener->GetEventType())) == 0) {
            listener->OnUIListenerEvent(eventType);
        }
    }
}

void UIListenerCanvasGroup::Apply(const Ref<Engine::CanvasGroup>& group, const Transition& transition) {
    if (!group) return;
    Start(Tween::To(group.Get(), &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, transition.value,
                    transition.duration));
}

void UIListenerColor::Apply(const std::vector<Ref<Engine::Image>>& images, const Transition& transition) {
    const auto sequence = Engine::Sequence::Make();
    for (const Ref<Engine::Image>& image : images) {
        if (!image) continue;
        sequence->Join(Tween::To(static_cast<Engine::Graphic*>(image.Get()), &Engine::Graphic::GetColor,
                                 &Engine::Graphic::SetColor, transition.value, transition.duration));
    }
    Start(sequence);
}

void UIListenerScale::Apply(const Ref<SceneObject>& target, const Transition& transition) {
    if (target) Start(Tween::Scale(target.Get(), transition.value, transition.duration));
}

void UIListenerSetSiblingOrder::InitialSetup() {
    if (_component) _initialSiblingIndex = _component->SiblingIndex();
}

void UIListenerSetSiblingOrder::Apply(const Ref<SceneObject>& target, const Transition& transition) {
    _routineRef.Kill();
    if (!target) return;
    switch (transition.value) {
        case Mode::FirstSibling:
            return target->SetAsFirstSibling();
        case Mode::InitialIndex:
            return target->SetSiblingIndex(_initialSiblingIndex);
        case Mode::LastSibling:
            _routineRef = ContextObjectUtils::AddRoutine(
                this, 0,
                [target] {
                    if (target) target->SetAsLastSibling();
                },
                UpdateMode::EndOfFrameUpdate);
    }
}

}  // namespace Ostrels
