#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "engine/world/Prototype.h"

namespace Engine {

/// One of a list of texts. A press opens the list, a press anywhere closes it.
class Dropdown : public Selectable, public IPointerClick, public ISubmit {
    ENGINE_CLASS(Dropdown, Selectable) {
        FIELD(_options);
        FIELD(_value);
        FIELD(_caption);
        FIELD(_list, Required);
        FIELD(_content, Required);
        FIELD(_item, Required);
        FIELD(_maxHeight);
    }

public:
    static constexpr int None = -1;

    void OnCreate() override;
    void OnDisable() override;

    const std::vector<std::string>& Options() const { return _options; }
    void SetOptions(std::vector<std::string> options);
    /// Index of the chosen option, or None.
    int Value() const { return _value; }
    void SetValue(int value);
    /// Without telling OnValueChanged.
    void SetWithoutNotify(int value);
    /// Shown while nothing is chosen.
    void SetPlaceholder(std::string text);
    Event<int> OnValueChanged;

    bool IsOpen() const { return _list && _list->IsActiveSelf(); }
    void Open();
    void Close();

    void OnPointerClick(const PointerEvent& event) override;
    void OnSubmit() override;
    std::string Summary() const override;

private:
    void ShowCaption();
    void AddItem(int index);
    /// Below the field, or above it where that has more room; never beyond the edge of the screen.
    void PlaceList(float height);
    /// Takes every touch outside of the open list.
    void AddBlocker();

    std::vector<std::string> _options;
    std::string _placeholder;
    int _value = 0;
    Ref<Text> _caption;
    Ref<SceneObject> _list;     // the panel, inactive at first, with a canvas of its own
    Ref<SceneObject> _content;  // where the items go
    Prototype<Toggle> _item;
    float _maxHeight = 480;  // beyond which the list scrolls
    Ref<SceneObject> _blocker;
};

}  // namespace Engine
