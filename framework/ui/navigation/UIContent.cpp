#include "framework/ui/navigation/UIContent.h"

#include "engine/ui/Image.h"
#include "engine/world/World.h"

namespace Ostrels {
namespace {

void DestroyScreen(Sequence&, Engine::Object* screen) {
    static_cast<UIScreenBase*>(screen)->Owner().Destroy();
}

/// While a screen fades, a late tap must not buy anything on it, nor reach what it still hides.
void SwallowTouches(Engine::SceneObject& screen) {
    Engine::SceneObject& cover = screen.GetWorld().CreateRect("leaving", &screen);
    cover.Stretch();
    cover.Add<Engine::Image>().SetAlpha(0);
}

}  // namespace

void UIScreenBase::UIBeforeUnload() {
    if (!_hideSequence) return;
    SwallowTouches(Owner());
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
