#pragma once
#include <string>

#include "client/menu/panels/PackageOdds.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// Explains what may be in a package, an ItemPackageData.
class ItemPackageInfoUI : public UIContent {
    ENGINE_CLASS(ItemPackageInfoUI, UIContent) {
        FIELD(_title, Engine::Required);
        FIELD(_itemPackageOddsTabs, Engine::Required);
        FIELD(_itemPackageOddsContainer, Engine::Required);
    }

public:
    void AnalyzeItemPackage(const ItemPackageData& package);
    /// Groups that differ in their number only are draws from the same contents: "weapon" for "weapon_2".
    static std::string GetGroupFamily(const std::string& groupId);

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    void AddTab(const std::string& title, const PackageContents& contents);

    Engine::Ref<Engine::Text> _title;
    Engine::Prototype<ItemPackageOddsTabs> _itemPackageOddsTabs;
    Engine::Ref<Engine::SceneObject> _itemPackageOddsContainer;
};

}  // namespace Ostrels
