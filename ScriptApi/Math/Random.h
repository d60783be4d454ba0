#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// One random generator for the whole game, seeded differently at each start.
struct Random {
    static float value();                     ///< from 0 to 1, both included
    static float Range(float min, float max); ///< both included
    static int32_t Range(std::integral auto min, std::integral auto max) { return RandomRangeInt(min, max); }
    static int32_t RandomRangeInt(int32_t min, int32_t max); ///< excludes max, which may also be less than min
};

} // namespace UlmarEngine
