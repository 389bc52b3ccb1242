#pragma once
#include <functional>

#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// A screen or tab page made of parts that each show something of what it is opened with.
class UIPage : public UIContent {
    ENGINE_CLASS(UIPage, UIContent) {}

protected:
    void OnUIInitialized(const InitializationData& initData) override;
    void OnUIUpdateCustomData(std::any& customData) override;
    void OnUIStartReloadContainer() override;

private:
    void ForEachPart(const std::function<void(IUIContent&)>& action);
};

}  // namespace Ostrels
