#pragma once
#include "engine/world/ClassInfo.h"

namespace Ostrels {

/// How matches are run on this device.
class SimulationSessionConfig {
    ENGINE_RECORD(SimulationSessionConfig) { FIELD(PredictionWindow); }

public:
    int32_t PredictionWindow = 60;  // ticks that an online match may run ahead of what the server has confirmed
};

}  // namespace Ostrels
