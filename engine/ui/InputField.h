#pragma once
#include "engine/ui/Selectable.h"
#include "engine/ui/Text.h"
#include "engine/world/Event.h"
#include "engine/world/Input.h"

namespace Engine {

enum class InputValidation { Any, LettersAndDigits, Digits };
constexpr std::pair<const char*, InputValidation> InputValidationNames[] = {
    {"Any", InputValidation::Any},
    {"LettersAndDigits", InputValidation::LettersAndDigits},
    {"Digits", InputValidation::Digits}};
constexpr auto& NamesOf(InputValidation) {
    return InputValidationNames;
}

/// One line that a player types. Characters are counted as a reader does.
class InputField : public Selectable, public IDrag {
    ENGINE_CLASS(InputField, Selectable) {
        FIELD(_textComponent, Required);
        FIELD(_placeholder);
        FIELD(_characterLimit);
        FIELD(_validation);
        FIELD(_caretColor);
        FIELD(_selectionColor);
    }

public:
    void OnCreate() override;
    void OnUpdate(float deltaTime) override;

    const std::string& GetText() const { return _text; }
    void SetText(std::string_view text);
    /// Without telling OnValueChanged.
    void SetWithoutNotify(std::string_view text);
    void SetPlaceholder(std::string text);
    /// 0 is no limit.
    int CharacterLimit() const { return _characterLimit; }
    void SetCharacterLimit(int limit);
    /// Refuses characters that are typed or pasted; a text set by code stays as it is.
    void SetValidation(InputValidation validation) { _validation = validation; }

    /// Starts typing, with the whole text marked.
    void Activate();
    bool IsFocused() const { return IsSelected(); }

    Event<const std::string&> OnValueChanged;
    /// Enter was pressed.
    Event<const std::string&> OnSubmitted;
    /// Typing is over, whatever ended it.
    Event<const std::string&> OnEndEdit;

    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;

private:
    void TakeKeys();
    void TypeKey(const KeyPress& press);
    /// Puts text in place of what is marked.
    void Insert(std::string_view text);
    void Erase(size_t from, size_t to);
    void MoveCaret(size_t index, bool keepMark);
    size_t CharacterUnder(glm::vec2 pixel) const;
    std::string Accepted(std::string_view text) const;
    std::string MarkedText() const;
    size_t MarkStart() const { return std::min(_mark, _caret); }
    size_t MarkEnd() const { return std::max(_mark, _caret); }
    void Changed();
    void ShowText();
    void ShowCaret();

    Ref<Text> _textComponent, _placeholder;
    int _characterLimit = 0;
    InputValidation _validation = InputValidation::Any;
    Color _caretColor = Palette::Primary;
    Color _selectionColor = Palette::Accent;

    std::string _text;
    size_t _caret = 0, _mark = 0;  // in characters; what lies between them is marked
    double _caretTime = 0;
    int32_t _focusFrame = 0;
    float _scroll = 0;
    glm::vec2 _textPlace{0};
    Ref<SceneObject> _caretLine, _selection;
};

}  // namespace Engine
