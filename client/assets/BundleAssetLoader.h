#pragma once
#include <string>

#include "engine/world/World.h"

namespace Ostrels {

/// Lets a template's event put another template into the scene.
class BundleAssetLoader : public Engine::Component {
    ENGINE_CLASS(BundleAssetLoader, Engine::Component) {
        FIELD(templateReference, Engine::Required);
        METHOD(InstantiateBundleTemplate);
    }

public:
    void InstantiateBundleTemplate() { GetWorld().Instantiate(templateReference); }

private:
    std::string templateReference;  // its address
};

}  // namespace Ostrels
