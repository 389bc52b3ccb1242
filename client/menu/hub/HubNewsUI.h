#pragma once
#include <vector>

#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// How far the player is with the season and with the missions of the day.
class HubNewsUI : public MonoObject {
    ENGINE_CLASS(HubNewsUI, MonoObject) {
        FIELD(_battlePass, Engine::Required);
        FIELD(_missions, Engine::Required);
    }

public:
    struct Row {
        ENGINE_RECORD(Row) {
            FIELD(Text, Engine::Required);
            FIELD(Bar, Engine::Required);
        }
        Engine::Ref<Engine::Text> Text;
        Engine::Ref<Engine::Slider> Bar;

        void Show(const std::string& text, float progress) const;
    };

    void MonoAwake() override;
    void Refresh();

private:
    void ShowBattlePass() const;
    void ShowMissions() const;

    Row _battlePass, _missions;
    std::vector<Engine::Subscription> _listeners;
};

}  // namespace Ostrels
