#include "Runtime/Kinetra/Clips/ClipTime.h"

namespace kinetra {

ClipTime ClipTimeFromStateTime(const ClipMuscleConstant& clip, const ClipMuscleInput& input, double stateTime) {
    const double shifted = stateTime + (clip.m_CycleOffset + input.cycleOffset);
    double cycles = 0;
    const double fraction = std::isnan(shifted) ? 0 : std::modf(shifted, &cycles);
    const float forwards = clip.m_LoopTime ? float(fraction) : saturate(float(stateTime));
    const float normalized = input.reverse ? 1 - forwards : forwards;
    return {clip.m_StartTime + clip.Length() * normalized, normalized, float(cycles)};
}

} // namespace kinetra
