#pragma once
#include <string>

#include "client/menu/grids/ItemGrids.h"

namespace Ostrels {

/// The player's creatures that can learn a skill and have not learned it yet.
class OstrelsTeachingSkillsGridController : public OstrelsGridController {
    ENGINE_CLASS(OstrelsTeachingSkillsGridController, OstrelsGridController) {}

public:
    /// By its key. Counts from the next InitializeGrid on.
    void SetSkillToLearn(const std::string& skill) {
        if (!skill.empty()) _skillToLearn = skill;
    }
    bool IsEmpty() const { return Grid().CurrentItems().empty(); }

protected:
    bool Filter(const std::any& item) override;

private:
    std::string _skillToLearn;
};

}  // namespace Ostrels
