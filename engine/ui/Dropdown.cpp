#include "engine/ui/Dropdown.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/world/World.h"

namespace Engine {

void Dropdown::OnCreate() {
    _list->SetActive(false);
    SetWithoutNotify(_value);
}

void Dropdown::OnDisable() {
    Close();
    Selectable::OnDisable();
}

void Dropdown::SetOptions(std::vector<std::string> options) {
    Close();
    _options = std::move(options);
    SetWithoutNotify(_value);
}

void Dropdown::SetValue(int value) {
    const int former = _value;
    SetWithoutNotify(value);
    if (_value != former) OnValueChanged.Raise(_value);
}

void Dropdown::SetWithoutNotify(int value) {
    _value = value >= 0 && value < static_cast<int>(_options.size()) ? value : None;
    ShowCaption();
}

void Dropdown::SetPlaceholder(std::string text) {
    _placeholder = std::move(text);
    ShowCaption();
}

void Dropdown::ShowCaption() {
    if (_caption) _caption->SetText(_value == None ? _placeholder : _options[static_cast<size_t>(_value)]);
}

void Dropdown::OnPointerClick(const PointerEvent&) {
    OnSubmit();
}

void Dropdown::OnSubmit() {
    if (!IsActiveAndEnabled() || !IsInteractable()) return;
    if (IsOpen()) {
        Close();
    } else {
        Open();
    }
}

void Dropdown::Open() {
    if (IsOpen() || _options.empty() || !_list) return;
    for (int i = 0; i < static_cast<int>(_options.size()); ++i) AddItem(i);
    AddBlocker();
    _list->SetActive(true);
    RebuildLayout(*_list);
    const float frame = _list->Size().y - _content->Parent()->Size().y;
    PlaceList(std::min(_content->Size().y + frame, _maxHeight));
}

void Dropdown::PlaceList(float height) {
    const Canvas* const canvas = Canvas::TopmostOf(Owner());
    if (!canvas) return;
    const SceneObject& screen = canvas->Owner();
    const Rect own = Owner().LocalRect(), whole = screen.LocalRect();
    const auto heightOnScreen = [&](float y) { return screen.PointFromWorld(Owner().PointToWorld({0, y, 0})).y; };
    const float below = heightOnScreen(own.Y) - whole.Y, above = whole.Top() - heightOnScreen(own.Top());
    const float gap = std::abs(_list->AnchoredPosition().y);
    const bool isUp = below < height + gap && above > below;
    const float edge = isUp ? 1 : 0;
    _list->SetAnchors({_list->AnchorMin().x, edge}, {_list->AnchorMax().x, edge});
    _list->SetPivot({_list->Pivot().x, 1 - edge});
    _list->SetAnchoredPosition({_list->AnchoredPosition().x, isUp ? gap : -gap});
    _list->SetSize({_list->Size().x, std::min(height, std::max(isUp ? above : below, 2 * gap) - gap)});
}

void Dropdown::AddItem(int index) {
    Toggle* const item = GetWorld().Instantiate(_item, _content.Get());
    if (!item) return;
    item->SetWithoutNotify(index == _value);
    if (Text* const label = item->Owner().GetInChildren<Text>(true))
        label->SetText(_options[static_cast<size_t>(index)]);
    item->OnValueChanged.Add([self = Ref<Dropdown>(this), index](bool) {
        if (!self) return;
        self->Close();
        self->SetValue(index);
    });
}

void Dropdown::AddBlocker() {
    Canvas* const canvas = Canvas::TopmostOf(Owner());
    if (!canvas) return;
    SceneObject& blocker = GetWorld().CreateRect("Blocker", &canvas->Owner());
    blocker.Stretch();
    Canvas& layer = blocker.Add<Canvas>();
    const Canvas* const own = _list->Get<Canvas>();
    layer.SetOverrideSorting(true);
    if (own) layer.SetSortingLayer(own->SortingLayer());
    layer.SetSortingOrder(own ? own->SortingOrder() - 1 : 0);
    blocker.Add<Image>().SetAlpha(0);
    blocker.Add<Button>().OnClick().Add([self = Ref<Dropdown>(this)] {
        if (self) self->Close();
    });
    _blocker = &blocker;
}

void Dropdown::Close() {
    if (_blocker) _blocker->Destroy();
    _blocker = nullptr;
    if (!IsOpen()) return;
    _list->SetActive(false);
    for (SceneObject* item : _content->Children()) item->Destroy();
}

std::string Dropdown::Summary() const {
    const std::string selectable = Selectable::Summary();
    return std::to_string(_value) + (selectable.empty() ? "" : " " + selectable);
}

}  // namespace Engine
