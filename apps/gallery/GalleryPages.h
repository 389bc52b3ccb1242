// The pages of the gallery: every part of the toolkit in use.
#pragma once
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
#include "engine/world/ClassTable.h"
#include "framework/ui/widgets/BaseGridController.h"
#include "framework/ui/widgets/ScrollView.h"
#include "framework/ui/widgets/UIDragButton.h"

namespace Gallery {

/// One page at a time, chosen by its tab.
class PageSwitch final : public Engine::Component {
    ENGINE_CLASS(PageSwitch, Component) {
        FIELD(_tabs, Engine::Required);
        FIELD(_pages, Engine::Required);
        METHOD(Leave);
    }

public:
    void OnCreate() override;
    void Show(size_t page);
    void Leave();

private:
    std::vector<Engine::Ref<Engine::Toggle>> _tabs;
    std::vector<Engine::Ref<Engine::SceneObject>> _pages;
};

/// Tells in words what was done last with the widgets around it.
class ActionLog final : public Engine::Component, public Engine::IPointerClick {
    ENGINE_CLASS(ActionLog, Component) { FIELD(_text, Engine::Required); }

public:
    void OnStart() override;
    /// For links in a text.
    void OnPointerClick(const Engine::PointerEvent& event) override;

private:
    void Tell(const std::string& text);
    Engine::Ref<Engine::Text> _text;
};

/// Shows a widget as if a finger held it down.
class HeldDown final : public Engine::Component {
    ENGINE_CLASS(HeldDown, Component) {}

public:
    void OnEnable() override;
};

/// Shows the creature that belongs to a number.
class CreatureCell final : public Ostrels::SelectableUIElement {
    ENGINE_CLASS(CreatureCell, SelectableUIElement) {
        FIELD(_sky, Engine::Required);
        FIELD(_pictures, Engine::Required);
        FIELD(_colors, Engine::Required);
    }

protected:
    void OnUpdateContent(const Ostrels::GridViewItemData& itemData) override;

private:
    Engine::Ref<Engine::Image> _sky;
    std::vector<Engine::SpriteRef> _pictures;
    std::vector<Engine::Color> _colors;
};

/// Ten thousand creatures, of which one can be chosen.
class CollectionPage final : public Ostrels::BaseGridController<CreatureCell> {
    ENGINE_CLASS(CollectionPage, BaseGridController) {
        FIELD(_selection, Engine::Required);
        METHOD(JumpToStart);
        METHOD(JumpToEnd);
    }

public:
    static constexpr int Count = 10000;
    void MonoAwake() override;
    /// For the page's buttons.
    void JumpToStart() { ScrollTo(0, false, 0.6f, Engine::Ease::InOutCubic); }
    void JumpToEnd() { ScrollTo(Count - 1, false, 0.6f, Engine::Ease::InOutCubic); }

protected:
    std::optional<std::vector<std::any>> GetGridElements() override;
    Ostrels::GridSortKey Sort(const std::any&) override { return {}; }
    bool Filter(const std::any&) override { return true; }

private:
    Engine::Ref<Engine::Text> _selection;
};

/// A row of a list.
class NewsCell final : public Ostrels::ScrollViewCell {
    ENGINE_CLASS(NewsCell, ScrollViewCell) { FIELD(_text, Engine::Required); }

protected:
    void OnUpdateContent(const Ostrels::ScrollViewItemData& itemData) override;

private:
    Engine::Ref<Engine::Text> _text;
};

class NewsList final : public Ostrels::MonoObject {
    ENGINE_CLASS(NewsList, MonoObject) {
        FIELD(_list, Engine::Required);
        FIELD(_cell, Engine::Required);
    }

public:
    void MonoAwake() override;

private:
    Engine::Ref<Ostrels::ScrollView> _list;
    Engine::Prototype<NewsCell> _cell;
};

/// Cards that can be tapped or dragged, one at a time. Let go, they fly back.
class CardHand final : public Ostrels::MonoObject, public Ostrels::IDragManager {
    ENGINE_CLASS(CardHand, MonoObject) { FIELD(_told, Engine::Required); }

public:
    void MonoAwake() override;
    Ostrels::UIDragButton* Current() const override { return _current.Get(); }
    void SetCurrent(Ostrels::UIDragButton* button) override { _current = button; }
    float DragThreshold() const override { return 12; }

private:
    Engine::Ref<Engine::Text> _told;
    Engine::Ref<Ostrels::UIDragButton> _current;
};

/// Gives the screen a notch, or takes it away.
class NotchSwitch final : public Engine::Component {
    ENGINE_CLASS(NotchSwitch, Component) {
        FIELD(_notch, Engine::Required);
        METHOD(Switch);
    }

public:
    void Switch();

private:
    Engine::Ref<Engine::SceneObject> _notch;
};

/// Opens and closes a pop-up with a little life.
class PopupOpener final : public Engine::Component {
    ENGINE_CLASS(PopupOpener, Component) {
        FIELD(_popup, Engine::Required);
        FIELD(_panel, Engine::Required);
        METHOD(Open);
        METHOD(Close);
    }

public:
    void OnUpdate(float deltaTime) override;
    void Open();
    void Close();

private:
    Engine::Ref<Engine::CanvasGroup> _popup;
    Engine::Ref<Engine::SceneObject> _panel;
    Engine::TweenRef _tween;
};

/// A thing that can be dragged from slot to slot.
class DragToken final : public Engine::Component, public Engine::IDrag {
    ENGINE_CLASS(DragToken, Component) {}

public:
    void OnUpdate(float deltaTime) override;
    void OnDragBegin(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;
    void OnDragEnd(const Engine::PointerEvent& event) override;
    /// Goes into a slot; a token that lies there comes to where this one was.
    void TradeInto(Engine::SceneObject& slot);

private:
    void MoveInto(Engine::SceneObject& slot);

    Engine::Ref<Engine::SceneObject> _home;
    Engine::TweenRef _tween;
};

/// Takes tokens.
class DropSlot final : public Engine::Component, public Engine::IDrop {
    ENGINE_CLASS(DropSlot, Component) {}

public:
    void OnDrop(const Engine::PointerEvent& event) override;
};

/// After InstallUserInterface.
void AddGalleryClasses(Engine::World& world);
/// Starts the framework without its services and opens the gallery. Null when that
/// fails; the log tells why.
Engine::SceneObject* OpenGallery(Engine::World& world);

}  // namespace Gallery
