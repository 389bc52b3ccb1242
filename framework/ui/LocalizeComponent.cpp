/*
 * Writes the translation of a term into a text at setup, on awake and whenever the language
 * changes, until the component is destroyed.
 */
#include "framework/ui/LocalizeComponent.h"

#include "engine/ui/Text.h"
#include "engine/world/SceneObject.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/Localization.h"

namespace Ostrels {

void LocalizeComponent::MonoAwake() {
    LocalizeContent();
    if (Localization* localization = Core::Localization()) {
        _languageListener = localization->OnLanguageChange.Subscribe([this] { LocalizeContent(); });
    }
}

void LocalizeComponent::MonoDestroy() {
    _languageListener.Disconnect();
}

void LocalizeComponent::LocalizeContent() {
    if (!_component) _component = Get<Engine::Text>();
    // A component that is set but is not a text gives null here, and nothing is written.
    auto* text = dynamic_cast<Engine::Text*>(_component.Get());
    const Localization* localization = Core::Localization();
    if (text && localization) text->SetText(localization->GetTranslation(_term, true));
}

}  // namespace Ostrels
