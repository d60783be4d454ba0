#include "Runtime/Kinetra/Clips/ClipTime.h"

namespace kinetra {

ClipTime ClipTimeFromStateTime(const ClipMuscleConstant& clip, const ClipMuscleInput& input, float stateTime) {
    const float shifted = stateTime + (clip.m_CycleOffset + input.cycleOffset);
    float cycles = 0;
    const float fraction = std::isnan(shifted) ? 0 : std::modf(shifted, &cycles);
    const float forwards = clip.m_LoopTime ? fraction : saturate(stateTime);
    const float normalized = input.reverse ? 1 - forwards : forwards;
    return {clip.m_StartTime + clip.Length() * normalized, normalized, cycles};
}

} // namespace kinetra
