#pragma once
#include <functional>
#include <string>
#include <variant>
#include <vector>

#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// A panel for testers, which Control and Tab or three fingers open: what this run is, and things to try.
class DebugConsole {
public:
    template <class T>
    struct Value {
        std::function<T()> Get;
        std::function<void(T)> Set;
    };
    struct Option {
        std::string Category;
        std::string Name;
        std::variant<std::function<void()>, Value<std::string>, Value<int32_t>> Effect;
        int32_t SortPriority = 0;  // higher ones come first within the category
    };
    struct Info {
        std::string Category, Title, Value;
    };

    /// Called before the panel is filled.
    std::function<void()> OnOpening;

    ~DebugConsole() { DestroyPanel(); }

    void AddInfo(const std::string& category, const std::string& title, const std::string& value);
    void RemoveInfo(const std::string& category);
    void AddOption(Option option);
    void RemoveOption(const std::string& name);

    const std::vector<Info>& Infos() const { return _infos; }
    const std::vector<Option>& Options() const { return _options; }

    void DestroyPanel();
    void SetTriggerEnabled(bool enabled) { _isTriggerEnabled = enabled; }
    /// Once a frame: opens and closes the panel.
    void Update();

private:
    void OpenPanel();

    std::vector<Info> _infos;
    std::vector<Option> _options;
    bool _isTriggerEnabled = true;
    Engine::Ref<Engine::SceneObject> _panel;
};

class DebugConsolePanel : public MonoObject {
    ENGINE_CLASS(DebugConsolePanel, MonoObject) {
        FIELD(_info, Engine::Required);
        FIELD(_options, Engine::Required);
        FIELD(_category, Engine::Required);
        FIELD(_action, Engine::Required);
        FIELD(_value, Engine::Required);
        FIELD(_close, Engine::Required);
    }

public:
    /// The options must stay as they are while the panel is shown.
    void Show(const DebugConsole& console);

private:
    Engine::Ref<Engine::Text> _info;
    Engine::Ref<Engine::SceneObject> _options;  // where the rows go
    Engine::Prototype<Engine::Text> _category;
    Engine::Prototype<UIButton> _action;
    Engine::Prototype<Engine::InputField> _value;
    Engine::Ref<UIButton> _close;
};

}  // namespace Ostrels
