#pragma once
#include <string>

#include "client/api/AnswerRecord.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

class TamerData;

/// A tamer of the inventory.
class UserTamer : public AnswerRecord<UserTamer> {
public:
    std::string Id;       // the inventory entry
    std::string TamerId;  // in TamersData

    /// Null, with a warning, when the player does not own the tamer or the game data does not know it.
    const TamerData* GetBaseData() const;
    std::string Name() const;
    std::string Description() const;
    BattleSetup::SimTamer GetSimTamer() const;

    static constexpr std::tuple Fields{AnswerField{"id", &UserTamer::Id}, AnswerField{"key", &UserTamer::TamerId}};
};
using UserTamerPtr = std::shared_ptr<UserTamer>;

}  // namespace Ostrels
