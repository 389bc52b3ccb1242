// Small components that show the state of a widget: each changes one property of one thing.
#pragma once
#include <cstdint>
#include <utility>
#include <vector>

#include "engine/ui/Image.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/core/routines/Routines.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

/// Flags; a listener may answer several.
enum class ListenerEventType : int32_t {
    None = 0,
    Highlighted = 1,
    Pressed = 2,
    Selected = 4,
    Disabled = 8,
    Normal = 16
};
constexpr std::pair<const char*, ListenerEventType> ListenerEventNames[] = {
    {"None", ListenerEventType::None},         {"Highlighted", ListenerEventType::Highlighted},
    {"Pressed", ListenerEventType::Pressed},   {"Selected", ListenerEventType::Selected},
    {"Disabled", ListenerEventType::Disabled}, {"Normal", ListenerEventType::Normal}};
constexpr auto& NamesOf(ListenerEventType) {
    return ListenerEventNames;
}

class IUIListener {
public:
    virtual ~IUIListener() = default;
    /// What it answers.
    virtual ListenerEventType GetEventType() const = 0;
    virtual void OnUIListenerEvent(ListenerEventType eventType) = 0;
};

/// The listeners of a widget, as one of its fields.
class UIListeners {
    ENGINE_RECORD(UIListeners) { FIELD(_list); }

public:
    /// Reaches those that answer all of the given flags.
    void OnUIListenerEvent(ListenerEventType eventType) const;

private:
    std::vector<Engine::Ref<IUIListener>> _list;
};

/// TComponent: what a template names as the target.
template <class TComponent, class TValue>
class UIBaseListener : public MonoObject, public IUIListener {
    ENGINE_CLASS(UIBaseListener, MonoObject) {
        FIELD(_eventType);
        FIELD(_component);
        FIELD(_normal);
        FIELD(_disabled);
        FIELD(_highlighted);
        FIELD(_selected);
        FIELD(_pressed);
    }

public:
    struct Transition {
        ENGINE_RECORD(Transition) {
            FIELD(value);
            FIELD(duration);
        }

    public:
        TValue value{};
        float duration = 0;  // seconds
    };

    ListenerEventType GetEventType() const override { return _eventType; }
    void OnUIListenerEvent(ListenerEventType eventType) override {
        const std::pair<ListenerEventType, const Transition*> transitions[] = {
            {ListenerEventType::Highlighted, &_highlighted},
            {ListenerEventType::Pressed, &_pressed},
            {ListenerEventType::Selected, &_selected},
            {ListenerEventType::Disabled, &_disabled},
            {ListenerEventType::Normal, &_normal}};
        for (const auto& [type, transition] : transitions) {
            if (type == eventType) Apply(_component, *transition);
        }
    }
    void MonoDestroy() override {
        if (_tween) _tween->Kill();
    }

protected:
    virtual void Apply(const TComponent& component, const Transition& transition) = 0;
    /// In place of the one that runs.
    void Start(Engine::TweenRef tween) {
        if (_tween) _tween->Kill();
        _tween = TweenExt::Run(std::move(tween), this, UpdateMode::Any);
    }

    TComponent _component;

private:
    ListenerEventType _eventType = ListenerEventType::None;
    Transition _normal, _disabled, _highlighted, _selected, _pressed;
    Engine::TweenRef _tween;
};

class UIListenerCanvasGroup : public UIBaseListener<Engine::Ref<Engine::CanvasGroup>, float> {
    ENGINE_CLASS(UIListenerCanvasGroup, UIBaseListener) {}
    void Apply(const Engine::Ref<Engine::CanvasGroup>& group, const Transition& transition) override;
};

class UIListenerColor : public UIBaseListener<std::vector<Engine::Ref<Engine::Image>>, Engine::Color> {
    ENGINE_CLASS(UIListenerColor, UIBaseListener) {}
    void Apply(const std::vector<Engine::Ref<Engine::Image>>& images, const Transition& transition) override;
};

class UIListenerScale : public UIBaseListener<Engine::Ref<Engine::SceneObject>, glm::vec3> {
    ENGINE_CLASS(UIListenerScale, UIBaseListener) {}
    void Apply(const Engine::Ref<Engine::SceneObject>& target, const Transition& transition) override;
};

/// Where the target stands among its siblings.
enum class SiblingOrder : int32_t { LastSibling = 0, InitialIndex = 1, FirstSibling = 2 };
constexpr std::pair<const char*, SiblingOrder> SiblingOrderNames[] = {{"LastSibling", SiblingOrder::LastSibling},
                                                                      {"InitialIndex", SiblingOrder::InitialIndex},
                                                                      {"FirstSibling", SiblingOrder::FirstSibling}};
constexpr auto& NamesOf(SiblingOrder) {
    return SiblingOrderNames;
}

class UIListenerSetSiblingOrder : public UIBaseListener<Engine::Ref<Engine::SceneObject>, SiblingOrder> {
    ENGINE_CLASS(UIListenerSetSiblingOrder, UIBaseListener) {}

public:
    using Mode = SiblingOrder;
    void InitialSetup() override;
    void MonoDestroy() override { _routineRef.Kill(); }

private:
    void Apply(const Engine::Ref<Engine::SceneObject>& target, const Transition& transition) override;

    size_t _initialSiblingIndex = 0;
    RoutineRef _routineRef;
};

}  // namespace Ostrels
