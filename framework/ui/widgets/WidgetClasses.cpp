#include "framework/ui/widgets/WidgetClasses.h"

#include "engine/world/ClassTable.h"
#include "framework/ui/camera/CameraComponents.h"
#include "framework/ui/input/InputModule.h"
#include "framework/ui/widgets/AnimationPulse.h"
#include "framework/ui/widgets/CollapsibleElement.h"
#include "framework/ui/widgets/FlexibleGridLayoutGroup.h"
#include "framework/ui/widgets/GridView.h"
#include "framework/ui/widgets/ScreenAdaptation.h"
#include "framework/ui/widgets/ScrollView.h"
#include "framework/ui/widgets/Tabs.h"
#include "framework/ui/widgets/TimelineEventsMock.h"
#include "framework/ui/widgets/UIButton.h"
#include "framework/ui/widgets/UIDragButton.h"
#include "framework/ui/widgets/UIToggle.h"

namespace Ostrels {

void AddWidgetClasses(Engine::ClassTable& classes) {
    classes.Add<BaseInputOverride>();
    classes.Add<CameraSubscriber>();
    classes.Add<VirtualCameraUpdater>();

    classes.Add<UIButton>();
    classes.Add<UIToggle>();
    classes.Add<UIDragButton>();
    classes.Add<UIListenerCanvasGroup>();
    classes.Add<UIListenerColor>();
    classes.Add<UIListenerScale>();
    classes.Add<UIListenerSetSiblingOrder>();

    classes.Add<SafeArea>();
    classes.Add<UICanvasScaler>();
    classes.Add<CanvasScalerRatio>();
    classes.Add<ConstantScreenSizeUI>();
    classes.Add<CanvasCameraAssigner>();
    classes.Add<CustomScrollBar>();
    classes.Add<AutoScrollRect>();

    classes.Add<UIToggleTab>();
    classes.Add<Tabs>();
    classes.Add<SwipeDetector>();
    classes.Add<TabsSwipper>();
    classes.Add<CollapsibleElement>();
    classes.Add<CollapsibleToggleElement>();
    classes.Add<AnimationPulse>();
    classes.Add<TimelineEventsMock>();

    classes.Add<GridView>();
    classes.Add<ScrollView>();
    classes.Add<FlexibleGridLayoutElement>();
    classes.Add<FlexibleGridLayoutGroup>();
}

}  // namespace Ostrels
