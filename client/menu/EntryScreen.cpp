#include "client/menu/EntryScreen.h"

#include "client/AppClose.h"
#include "engine/ui/Text.h"
#include "engine/world/World.h"
#include "framework/core/objects/Context.h"
#include "framework/core/objects/Tags.h"
#include "framework/ui/Localization.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

void EntryScreen::OnUIInitialized(const InitializationData&) {
    const UIGraphLayer* const layer = UINavigation::Instance()->GraphData().FindLayer(_uiNodeHandler->Node().ParentId);
    for (const UINodeData& node : layer->Nodes) {
        if (node.Tags && TagExt::HasTag(*node.Tags, _doorTag)) AddDoor(node);
    }
    _leave->OnClick().Add(&AppClose::AskWhetherToLeave);
}

void EntryScreen::AddDoor(const UINodeData& node) {
    Engine::Button* const door = GetWorld().Instantiate(_door, _doors.Get());
    door->Owner().SetName(node.Text);
    door->Owner().GetInChildren<Engine::Text>()->SetText(
        Core::Localization()->GetTranslation("Screens/" + node.Text, true));
    door->OnClick().Add([id = node.Id] { UINavigation::Instance()->GoNextNode(Context::DefaultContextId, id); });
}

}  // namespace Ostrels
