#pragma once
#include <string>

#include "engine/ui/PointerEvents.h"
#include "engine/ui/Text.h"
#include "engine/world/Event.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Hears which link of a text the player presses. The game derives what opens them.
class TextLinkHandler : public MonoObject, public Engine::IPointerDown {
    ENGINE_CLASS(TextLinkHandler, MonoObject) { FIELD(_text); }

public:
    Engine::Event<const std::string&> OnLinkClicked;

    void OnPointerDown(const Engine::PointerEvent& event) override;
    virtual void OpenLink(const std::string& /*linkId*/) {}

private:
    Engine::Ref<Engine::Text> _text;
};

}  // namespace Ostrels
