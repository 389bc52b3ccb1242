// The banners among which the player chooses a gacha.
#pragma once
#include "client/api/services/GachaService.h"
#include "framework/ui/widgets/BaseGridController.h"

namespace Ostrels {

// A cell for one gacha. It can be filled by the grid through OnUpdateContent or directly through
// SetGacha; both end in the same state.
class SelectableGachaElement : public SelectableUIElement {
    ENGINE_CLASS(SelectableGachaElement, SelectableUIElement) { FIELD(_banner); }

public:
    const GachaPtr& Gacha() const { return _gacha; }
    void SetGacha(const GachaPtr& gacha);
    // The type is written with its namespace because the method Gacha() hides the plain name
    // inside this class.
    void UpdateBanner(const Ostrels::Gacha& gacha);
    // Holds a GachaPtr, which is null until SetGacha has run; the std::any itself is not empty
    // even then.
    std::any GetData() override { return _gacha; }

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    Engine::Ref<Engine::SceneObject> _banner;  // by default its own object
    GachaPtr _gacha;
};

class GachaGridController : public BaseGridController<SelectableGachaElement> {
    ENGINE_CLASS(GachaGridController, BaseGridController<SelectableGachaElement>) {}

protected:
    std::optional<std::vector<std::any>> GetGridElements() override;
    GridSortKey Sort(const std::any& item) override;
    bool Filter(const std::any& item) override;
};

}  // namespace Ostrels
