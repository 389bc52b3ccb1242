#include "apps/gallery/GalleryPages.h"

#include "apps/gallery/StagePages.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Gallery {

using namespace Engine;

// --- Pages

void PageSwitch::OnCreate() {
    for (size_t i = 0; i < _tabs.size(); ++i) {
        _tabs[i]->OnValueChanged.Add([this, i](bool isOn) {
            if (isOn) Show(i);
        });
    }
}

void PageSwitch::Show(size_t page) {
    for (size_t i = 0; i < _pages.size(); ++i) _pages[i]->SetActive(i == page);
    _tabs[page]->SetIsOn(true);
}

void PageSwitch::Leave() {
    GetWorld().Application.Quit();
}

// --- Controls

void ActionLog::OnStart() {
    for (Button* button : Owner().GetAllInChildren<Button>()) {
        button->OnClick().Add([this, button] { Tell("Clicked " + button->Owner().Name()); });
    }
    for (Toggle* toggle : Owner().GetAllInChildren<Toggle>()) {
        toggle->OnValueChanged.Add(
            [this, toggle](bool isOn) { Tell("Switched " + toggle->Owner().Name() + (isOn ? " on" : " off")); });
    }
    for (Slider* slider : Owner().GetAllInChildren<Slider>()) {
        slider->OnValueChanged.Add([this, slider](float) { Tell("Moved " + slider->Owner().Name()); });
    }
    for (Dropdown* dropdown : Owner().GetAllInChildren<Dropdown>()) {
        dropdown->OnValueChanged.Add(
            [this, dropdown](int value) { Tell("Chose " + dropdown->Options()[static_cast<size_t>(value)]); });
    }
    for (InputField* field : Owner().GetAllInChildren<InputField>()) {
        field->OnValueChanged.Add([this](const std::string& text) { Tell("Typed " + text); });
        field->OnSubmitted.Add([this](const std::string& text) { Tell("Entered " + text); });
    }
}

void ActionLog::OnPointerClick(const PointerEvent& event) {
    Text* const text = event.Over.Object ? event.Over.Object->Get<Text>() : nullptr;
    const std::string* const link = text ? text->LinkAt(event.Over.Local) : nullptr;
    if (link) Tell("Followed the link " + *link);
}

void ActionLog::Tell(const std::string& text) {
    _text->SetText(text);
}

void HeldDown::OnEnable() {
    auto* const selectable = Get<Selectable>();
    if (!selectable) return;
    selectable->OnPointerEnter({});
    selectable->OnPointerDown({});
}

// --- Collection

void CollectionPage::OnStart() {
    _grid->OnCellCreated = [this](SceneObject& cell) {
        cell.Get<Toggle>()->OnValueChanged.Add([this, &cell](bool isOn) {
            const size_t index = std::stoul(cell.Name());
            if (isOn) _selected = index;
            if (!isOn && index == _selected) _selected = Count;
            _selection->SetText(_selected == Count ? "Nothing chosen" : "Chosen: No. " + std::to_string(_selected + 1));
            _grid->Refresh();
        });
    };
    _grid->OnCellShown = [this](SceneObject& cell, size_t index) { ShowCell(cell, index); };
    _grid->SetCell(_cell);
    _grid->Show(Count);
}

void CollectionPage::ShowCell(SceneObject& cell, size_t index) {
    cell.SetName(std::to_string(index));
    const size_t kind = index * 5 % _pictures.size();
    cell.Find("sky")->Get<Image>()->SetColor(_colors[kind]);
    cell.Find("picture")->Get<Image>()->SetSprite(_pictures[kind]);
    cell.Find("number")->Get<Text>()->SetText(std::to_string(index + 1));
    cell.Get<Toggle>()->SetWithoutNotify(index == _selected);
}

// --- Pop-up

void PopupOpener::Open() {
    if (_tween) _tween->Kill();
    _popup->Owner().SetActive(true);
    _popup->SetAlpha(0);
    _panel->SetLocalScale({0.8f, 0.8f, 1});
    const auto opening = Sequence::Make();
    opening->Append(Tween::To(_popup.Get(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 1.0f, 0.15f));
    opening->Join(Tween::Scale(_panel.Get(), glm::vec3(1), 0.3f)->SetEase(Ease::OutBack));
    _tween = opening;
}

void PopupOpener::Close() {
    if (_tween) _tween->Kill();
    _tween = Tween::To(_popup.Get(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0.0f, 0.12f);
    _tween->OnComplete([popup = _popup] {
        if (popup) popup->Owner().SetActive(false);
    });
}

void PopupOpener::OnUpdate(float deltaTime) {
    if (_tween) _tween->Advance(deltaTime);
}

// --- Drag and drop

void DragToken::OnDragBegin(const PointerEvent&) {
    if (_tween) _tween->Kill();
    _home = Owner().Parent();
    // On top of everything while it is on its way, and out of the way of what it is dropped on.
    Owner().SetParent(&Owner().GetInParents<Canvas>()->Owner(), Keep::World);
    Owner().Get<CanvasGroup>()->SetBlocksRaycasts(false);
    _tween = Tween::Scale(&Owner(), glm::vec3(1.15f, 1.15f, 1), 0.1f);
}

void DragToken::OnDrag(const PointerEvent& event) {
    Owner().SetPosition(Owner().Position() + glm::vec3(event.Delta, 0));
}

void DragToken::OnDragEnd(const PointerEvent&) {
    Owner().Get<CanvasGroup>()->SetBlocksRaycasts(true);
    if (Owner().Parent()->Get<DropSlot>() == nullptr && _home) MoveInto(*_home);
}

void DragToken::MoveInto(SceneObject& slot) {
    if (_tween) _tween->Kill();
    Owner().SetParent(&slot, Keep::World);
    const auto landing = Sequence::Make();
    landing->Append(Tween::LocalPosition(&Owner(), glm::vec3(0), 0.2f)->SetEase(Ease::OutCubic));
    landing->Join(Tween::Scale(&Owner(), glm::vec3(1), 0.25f)->SetEase(Ease::OutBack));
    _tween = landing;
}

void DragToken::TradeInto(SceneObject& slot) {
    if (DragToken* const other = slot.GetInChildren<DragToken>(); other && _home) other->MoveInto(*_home);
    MoveInto(slot);
}

void DragToken::OnUpdate(float deltaTime) {
    if (_tween) _tween->Advance(deltaTime);
}

void DropSlot::OnDrop(const PointerEvent& event) {
    DragToken* const token = event.Dragged ? event.Dragged->Get<DragToken>() : nullptr;
    if (token) token->TradeInto(Owner());
}

void AddGalleryClasses(World& world) {
    ClassTable& classes = world.Classes();
    classes.Add<PageSwitch>();
    classes.Add<ActionLog>();
    classes.Add<HeldDown>();
    classes.Add<CollectionPage>();
    classes.Add<PopupOpener>();
    classes.Add<DragToken>();
    classes.Add<DropSlot>();
    AddStagePages(world);
}

}  // namespace Gallery
