#include "engine/ui/InputField.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <cmath>

#include "engine/text/Characters.h"
#include "engine/ui/Image.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

constexpr float CaretWidth = 3;

bool IsAllowed(UChar32 point, InputValidation validation) {
    switch (validation) {
        case InputValidation::LettersAndDigits:
            return u_isalnum(point);
        case InputValidation::Digits:
            return point >= '0' && point <= '9';
        default:
            return !u_iscntrl(point) && point != 0x2028 && point != 0x2029;
    }
}

}  // namespace

void InputField::OnCreate() {
    _textComponent->SetRichText(false);
    if (_text.empty()) _text = _textComponent->GetText();
    SceneObject& text = _textComponent->Owner();
    _textPlace = text.AnchoredPosition();
    const auto add = [this](const char* name, const Color& color, SceneObject* parent) {
        SceneObject& line = GetWorld().CreateRect(name, parent);
        line.SetAnchors({0, 0}, {0, 0});
        line.SetPivot({0, 0});
        Image& image = line.Add<Image>();
        image.SetColor(color);
        image.SetRaycastTarget(false);
        line.SetActive(false);
        return Ref<SceneObject>(&line);
    };
    _selection = add("Selection", _selectionColor.WithAlpha(0.6f), text.Parent());
    _selection->SetSiblingIndex(text.SiblingIndex());  // behind the letters
    _caretLine = add("Caret", _caretColor, &text);
    ShowText();
}

// --- Text

std::string InputField::Accepted(std::string_view text) const {
    std::string accepted;
    int32_t next = 0;
    const auto length = static_cast<int32_t>(text.size());
    while (next < length) {
        const int32_t start = next;
        UChar32 point;
        U8_NEXT(text.data(), next, length, point);
        if (point >= 0 && IsAllowed(point, _validation))
            accepted += text.substr(static_cast<size_t>(start), static_cast<size_t>(next - start));
    }
    return accepted;
}

void InputField::SetText(std::string_view text) {
    const std::string former = _text;
    SetWithoutNotify(text);
    if (_text != former) OnValueChanged.Raise(std::string(_text));
}

void InputField::SetWithoutNotify(std::string_view text) {
    _text = _characterLimit > 0 ? Characters::First(text, static_cast<size_t>(_characterLimit)) : text;
    _caret = _mark = Characters::Count(_text);
    ShowText();
}

void InputField::SetPlaceholder(std::string text) {
    if (_placeholder) _placeholder->SetText(std::move(text));
}

void InputField::SetCharacterLimit(int limit) {
    _characterLimit = std::max(limit, 0);
    SetText(std::string(_text));
}

void InputField::Insert(std::string_view text) {
    std::string added = Accepted(text);
    const std::vector<size_t> places = Characters::Boundaries(_text);
    const std::string before = _text.substr(0, places[MarkStart()]), after = _text.substr(places[MarkEnd()]);
    if (_characterLimit > 0) {
        const size_t room = static_cast<size_t>(_characterLimit), taken = places.size() - 1 - (MarkEnd() - MarkStart());
        added = Characters::First(added, room - std::min(taken, room));
    }
    if (added.empty() && MarkStart() == MarkEnd()) return;
    _text = before + added + after;
    _caret = _mark = Characters::Count(before + added);
    Changed();
}

void InputField::Erase(size_t from, size_t to) {
    if (from >= to) return;
    const std::vector<size_t> places = Characters::Boundaries(_text);
    _text.erase(places[from], places[to] - places[from]);
    _caret = _mark = from;
    Changed();
}

std::string InputField::MarkedText() const {
    const std::vector<size_t> places = Characters::Boundaries(_text);
    return _text.substr(places[MarkStart()], places[MarkEnd()] - places[MarkStart()]);
}

void InputField::Changed() {
    ShowText();
    OnValueChanged.Raise(std::string(_text));
}

void InputField::ShowText() {
    if (!_textComponent) return;
    _textComponent->SetText(_text);
    if (_placeholder) _placeholder->Owner().SetActive(_text.empty());
}

// --- Typing

void InputField::OnUpdate(float deltaTime) {
    Selectable::OnUpdate(deltaTime);
    if (!IsFocused() || !_textComponent) return;
    // The key that brought the focus here is not meant for the text.
    if (GetWorld().Clock.Frame() != _focusFrame) TakeKeys();
    if (IsFocused()) ShowCaret();
}

void InputField::TakeKeys() {
    const Input& input = GetWorld().Input;
    const std::vector<KeyPress> presses = input.KeyPresses();
    for (const KeyPress& press : presses) TypeKey(press);
    if (!input.TypedText().empty()) Insert(std::string(input.TypedText()));
    // What was typed in the same frame as Enter belongs to the text.
    if (std::ranges::find(presses, Key::Enter, &KeyPress::Code) == presses.end()) return;
    OnSubmitted.Raise(std::string(_text));
    if (IsFocused()) GetWorld().Ui->Events.Select(nullptr);
}

void InputField::TypeKey(const KeyPress& press) {
    const size_t count = Characters::Count(_text);
    const bool hasMark = _mark != _caret;
    Application& application = GetWorld().Application;
    switch (press.Code) {
        case Key::Backspace:
            hasMark ? Erase(MarkStart(), MarkEnd()) : Erase(_caret > 0 ? _caret - 1 : 0, _caret);
            break;
        case Key::Delete:
            hasMark ? Erase(MarkStart(), MarkEnd()) : Erase(_caret, std::min(_caret + 1, count));
            break;
        case Key::Left:
            MoveCaret(hasMark && !press.Shift ? MarkStart() : _caret > 0 ? _caret - 1 : 0, press.Shift);
            break;
        case Key::Right:
            MoveCaret(hasMark && !press.Shift ? MarkEnd() : std::min(_caret + 1, count), press.Shift);
            break;
        case Key::Home:
            MoveCaret(0, press.Shift);
            break;
        case Key::End:
            MoveCaret(count, press.Shift);
            break;
        case Key::Escape:
            GetWorld().Ui->Events.Select(nullptr);
            break;
        case Key::A:
            if (press.Control) {
                MoveCaret(0, false);
                MoveCaret(count, true);
            }
            break;
        case Key::C:
            if (press.Control && hasMark) application.Copy(MarkedText());
            break;
        case Key::X:
            if (press.Control && hasMark) {
                application.Copy(MarkedText());
                Erase(MarkStart(), MarkEnd());
            }
            break;
        case Key::V:
            if (press.Control) Insert(application.CopiedText());
            break;
        default:
            break;
    }
}

void InputField::MoveCaret(size_t index, bool keepMark) {
    _caret = index;
    if (!keepMark) _mark = index;
    _caretTime = GetWorld().Clock.RealTime();
}

size_t InputField::CharacterUnder(glm::vec2 pixel) const {
    const SceneObject& owner = _textComponent->Owner();
    glm::vec2 local{0};
    GetWorld().Ui->TryFindLocal(owner, pixel, local);
    return _textComponent->Lines().CharacterAt(local - owner.LocalRect().Min());
}

void InputField::Activate() {
    Select();
    _mark = 0;
    _caret = Characters::Count(_text);
}

void InputField::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (IsFocused()) MoveCaret(CharacterUnder(event.Position), false);
}

void InputField::OnDrag(const PointerEvent& event) {
    if (IsFocused()) MoveCaret(CharacterUnder(event.Position), true);
}

void InputField::OnSelect() {
    Selectable::OnSelect();
    GetWorld().Input.WantsText = true;
    _caretTime = GetWorld().Clock.RealTime();
    _focusFrame = GetWorld().Clock.Frame();
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    GetWorld().Input.WantsText = false;
    _scroll = 0;
    if (!_textComponent) return;
    _textComponent->Owner().SetAnchoredPosition(_textPlace);
    _caretLine->SetActive(false);
    _selection->SetActive(false);
    OnEndEdit.Raise(std::string(_text));
}

void InputField::ShowCaret() {
    TextLayout& lines = _textComponent->Lines();
    Rect caret = lines.CaretAt(_caret);
    if (caret.Height <= 0) {
        const float height = _textComponent->FontSize() * 1.3f;
        caret = {0, (_textComponent->Owner().Size().y - height) / 2, 0, height};
    }
    // The caret stays in view, with the text moving under it.
    const float width = _textComponent->Owner().Size().x - CaretWidth;
    _scroll = std::clamp(_scroll, caret.X - width, std::max(caret.X, 0.0f));
    _textComponent->Owner().SetAnchoredPosition(_textPlace - glm::vec2(_scroll, 0));

    const bool isLit = std::fmod(GetWorld().Clock.RealTime() - _caretTime, 1.0) < 0.55;
    _caretLine->SetActive(isLit);
    _caretLine->SetAnchoredPosition({caret.X, caret.Y});
    _caretLine->SetSizeDelta({CaretWidth, caret.Height});

    const std::vector<Rect> marked = lines.Selection(MarkStart(), MarkEnd());
    _selection->SetActive(!marked.empty());
    if (marked.empty()) return;
    float left = marked[0].X, right = marked[0].Right();
    for (const Rect& part : marked) {
        left = std::min(left, part.X);
        right = std::max(right, part.Right());
    }
    const SceneObject& text = _textComponent->Owner();
    _selection->SetPosition(text.PointToWorld({text.LocalRect().Min() + glm::vec2(left, caret.Y), 0}));
    _selection->SetSizeDelta({right - left, caret.Height});
}

}  // namespace Engine
