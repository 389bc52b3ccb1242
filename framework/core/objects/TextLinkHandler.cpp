/*
 * Turns a press on the text's own object into a link id, which is logged, raised to listeners and
 * then passed to OpenLink.
 */
#include "framework/core/objects/TextLinkHandler.h"

#include "framework/services/Logger.h"

namespace Ostrels {

void TextLinkHandler::OnPointerDown(const Engine::PointerEvent& event) {
    if (!_text || event.Over.Object != &_text->Owner()) return;
    const std::string* link = _text->LinkAt(event.Over.Local);
    if (!link) return;
    const std::string linkId = *link;  // a listener may change the text
    Logger::Log("Link clicked: " + linkId, this);
    OnLinkClicked.Raise(linkId);
    OpenLink(linkId);
}

}  // namespace Ostrels
