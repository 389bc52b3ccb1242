#pragma once
#include <string>

#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Keeps a text translated, also when the language changes.
class LocalizeComponent : public MonoObject {
    ENGINE_CLASS(LocalizeComponent, MonoObject) {
        FIELD(_component);
        FIELD(_term);
    }

public:
    const std::string& Term() const { return _term; }
    /// Only a text is translated; without one it is the text of the same object.
    Engine::Component* Component() const { return _component.Get(); }
    void LocalizeContent();

    void MonoAwake() override;
    void MonoDestroy() override;

private:
    Engine::Ref<Engine::Component> _component;
    std::string _term;
    Engine::Event<>::Id _languageListener = 0;
};

}  // namespace Ostrels
