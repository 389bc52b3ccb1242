#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {
namespace {

void DestroyScreen(Sequence&, Engine::Object* screen) {
    static_cast<UIScreenBase*>(screen)->Owner().Destroy();
}

}  // namespace

void UIScreenBase::UIBeforeUnload() {
    if (!_hideSequence) return;
    _hideSequence->SubscribeToOnFinish(this, &DestroyScreen);  // first: it may end inside the call
    _hideSequence->Run();
}

void UIContent::OnUIContentInitialized(const InitializationData& initData) {
    _uiNodeHandler = initData.NodeHandler;
    OnUIInitialized(initData);
}

void UIContainer::OnUIContentInitialized(const InitializationData& initData) {
    _uiNodeHandler = initData.NodeHandler;
    OnUIInitialized(initData);
}

}  // namespace Ostrels
