/*
 * Shuffles a list in place, drawing from the caller's generator.
 */
#pragma once
#include <utility>
#include <vector>

#include "simulation/kit/Random.h"

namespace Ostrels {

class ListUtils {
public:
    template <class T>
    static void Shuffle(std::vector<T>& list, SimKit::RandomGenerator& random) {
        const int count = static_cast<int>(list.size());
        // Position i is drawn from itself and the places after it; earlier positions stay settled.
        for (int i = 0; i < count; ++i) std::swap(list[i], list[random.Next(i, count)]);
    }
};

}  // namespace Ostrels
