#pragma once
#include <string>

#include "engine/ui/Canvas.h"

namespace Ostrels {

/// Gives all that its object and those below show the same place in the order of drawing.
class SortingLayerSetter : public Engine::Component {
    ENGINE_CLASS(SortingLayerSetter, Component) {
        FIELD(_sortingLayerName);
        FIELD(_sortingOrder);
    }

public:
    void OnStart() override {
        for (Engine::Canvas* canvas : Owner().GetAllInChildren<Engine::Canvas>()) {
            canvas->SetSortingLayer(_sortingLayerName);
            canvas->SetSortingOrder(_sortingOrder);
        }
    }

private:
    std::string _sortingLayerName = "Default";
    int32_t _sortingOrder = 0;
};

}  // namespace Ostrels
