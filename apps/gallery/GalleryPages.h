// The pages of the gallery: every part of the toolkit in use.
#pragma once
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
#include "engine/ui/VirtualGrid.h"
#include "engine/world/ClassTable.h"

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

/// Ten thousand creatures in a grid.
class CollectionPage final : public Engine::Component {
    ENGINE_CLASS(CollectionPage, Component) {
        FIELD(_grid, Engine::Required);
        FIELD(_cell, Engine::Required);
        FIELD(_pictures, Engine::Required);
        FIELD(_colors, Engine::Required);
        FIELD(_selection, Engine::Required);
        METHOD(JumpToStart);
        METHOD(JumpToEnd);
    }

public:
    static constexpr size_t Count = 10000;
    void OnStart() override;
    /// For the page's buttons.
    void JumpToStart() { _grid->ScrollTo(0, 0.6f, Engine::Ease::InOutCubic); }
    void JumpToEnd() { _grid->ScrollTo(Count - 1, 0.6f, Engine::Ease::InOutCubic); }

private:
    void ShowCell(Engine::SceneObject& cell, size_t index);

    Engine::Ref<Engine::VirtualGrid> _grid;
    Engine::Prototype<Engine::Toggle> _cell;
    std::vector<Engine::SpriteRef> _pictures;
    std::vector<Engine::Color> _colors;
    Engine::Ref<Engine::Text> _selection;
    size_t _selected = Count;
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

}  // namespace Gallery
