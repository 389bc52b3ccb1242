#pragma once
#include "engine/world/ClassInfo.h"

namespace Ostrels {

/// How matches are run on this device.
class SimulationSessionConfig {
    ENGINE_RECORD(SimulationSessionConfig) {
        FIELD(PredictionWindow);
        FIELD(InputDelay);
    }

public:
    int32_t PredictionWindow = 60;  // ticks that an online match may run ahead of what the server has confirmed
    int32_t InputDelay = 0;         // ticks between a choice and its effect
};

}  // namespace Ostrels
