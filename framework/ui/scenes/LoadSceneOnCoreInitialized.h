#pragma once
#include <string>

#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Opens a scene as soon as start-up has finished. For applications whose modules do not choose the first one.
class LoadSceneOnCoreInitialized : public MonoObject {
    ENGINE_CLASS(LoadSceneOnCoreInitialized, MonoObject) { FIELD(scene, Engine::Required); }

public:
    void MonoStart() override;

private:
    std::string scene;
};

}  // namespace Ostrels
