#pragma once
#include "engine/world/Prototype.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/navigation/UIContentInterfaces.h"
#include "framework/ui/widgets/GridView.h"

namespace Ostrels {

/// Base of pickers that fill their grid themselves and are shown by the navigation.
class BasePicker : public MonoObject, public IUIContent {
    ENGINE_CLASS(BasePicker, MonoObject) {
        FIELD(_gridView);
        FIELD(_gridCellTemplate);
    }

public:
    void OnUIContentInitialized(const InitializationData& initData) override { OnUIInitialized(initData); }
    void OnUIContentUpdateCustomData(std::any& customData) override { OnUIUpdateCustomData(customData); }
    void OnUIContentWillUpdateCustomData() override {}

protected:
    /// Fills the grid.
    virtual void UpdateList() = 0;
    virtual void OnUIInitialized(const InitializationData& /*initData*/) {}
    virtual void OnUIUpdateCustomData(std::any& /*customData*/) {}

    Engine::Ref<GridView> _gridView;
    Engine::Prototype<GridViewCell> _gridCellTemplate;
};

}  // namespace Ostrels
