/*
 * Passes each call straight to an engine function bound by name. The bounds go through unchanged,
 * so the engine decides how min and max are treated.
 */
#include "ScriptApi/Math/Random.h"

namespace UlmarEngine {
namespace {
Native<float()> getValue{"UlmarEngine.Random::get_value"};
Native<float(float, float)> range{"UlmarEngine.Random::Range"};
Native<int32_t(int32_t, int32_t)> randomRangeInt{"UlmarEngine.Random::RandomRangeInt"};
} // namespace

float Random::value() { return getValue(); }
float Random::Range(float min, float max) { return range(min, max); }
int32_t Random::RandomRangeInt(int32_t min, int32_t max) { return randomRangeInt(min, max); }

} // namespace UlmarEngine
