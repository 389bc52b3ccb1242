#pragma once
#include <string>

#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Keeps a text translated, also when the language changes. Templates get one by writing "text": "term:Shop/title".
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

    /// At once, so that layout never sees the label without its text.
    void InitialSetup() override { LocalizeContent(); }
    void MonoAwake() override;
    void MonoDestroy() override;

private:
    Engine::Ref<Engine::Component> _component;
    std::string _term;
    Engine::Subscription _languageListener;
};

}  // namespace Ostrels
