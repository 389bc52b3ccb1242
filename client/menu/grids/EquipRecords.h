// What the pickers of the preset editor list.
#pragma once
#include <string>

#include "client/state/user/UserItem.h"

namespace Ostrels {

struct EquipItem {
    Ostrels::UserItemPtr UserItem = Ostrels::UserItem::DEFAULT();  // the default empties the slot
    bool Equipped = false;                                         // in another preset than the edited one
};

struct EquipSkin {
    Ostrels::UserItemPtr UserItem = Ostrels::UserItem::DEFAULT();  // the default is the creature's own look
    std::string OstrelId;                                          // names portrait and model
};

}  // namespace Ostrels
