#include "framework/ui/widgets/WidgetClasses.h"

#include "engine/world/ClassTable.h"
#include "framework/ui/camera/CameraComponents.h"
#include "framework/ui/input/InputModule.h"
#include "framework/ui/widgets/FlexibleGridLayoutGroup.h"
#include "framework/ui/widgets/GridView.h"
#include "framework/ui/widgets/ScrollView.h"

namespace Ostrels {

void AddWidgetClasses(Engine::ClassTable& classes) {
    classes.Add<BaseInputOverride>();
    classes.Add<CameraSubscriber>();
    classes.Add<VirtualCameraUpdater>();

    classes.Add<GridView>();
    classes.Add<ScrollView>();
    classes.Add<FlexibleGridLayoutElement>();
    classes.Add<FlexibleGridLayoutGroup>();
}

}  // namespace Ostrels
