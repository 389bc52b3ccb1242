/*
 * Hands the page's initialization, data and reload calls on to the other contents at and below its
 * object.
 */
#include "client/menu/shared/UIPage.h"

#include "engine/world/SceneObject.h"

namespace Ostrels {

void UIPage::ForEachPart(const std::function<void(IUIContent&)>& action) {
    for (IUIContent* const part : Owner().GetAllInChildren<IUIContent>(true)) {
        // The page is a content too, so if the search returns it, it would pass the call to
        // itself.
        if (part != this) action(*part);
    }
}

void UIPage::OnUIInitialized(const InitializationData& initData) {
    ForEachPart([&](IUIContent& part) { part.OnUIContentInitialized(initData); });
}
void UIPage::OnUIUpdateCustomData(std::any& customData) {
    ForEachPart([&](IUIContent& part) { part.OnUIContentUpdateCustomData(customData); });
}
void UIPage::OnUIStartReloadContainer() {
    ForEachPart([](IUIContent& part) { part.OnUIContentWillUpdateCustomData(); });
}

}  // namespace Ostrels
