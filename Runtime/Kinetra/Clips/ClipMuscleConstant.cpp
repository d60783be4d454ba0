#include "Runtime/Kinetra/Clips/ClipMuscleConstant.h"
#include <algorithm>

namespace kinetra {

const Clip& GetClip(const ClipMuscleConstant& constant) {
    static const Clip empty;
    return constant.m_Clip ? *constant.m_Clip : empty;
}

bool HasMotionCurves(const ClipMuscleConstant& constant) {
    const auto slots = std::span(constant.m_IndexArray).subspan(kMotionSlots, kXFormSlotCount);
    return std::ranges::any_of(slots, [](int32_t curve) { return curve != -1; });
}

const char* FindFault(const ClipMuscleConstant& constant) {
    if (const char* fault = FindFault(GetClip(constant))) return fault;
    const uint32_t curveCount = ClipCurveCount(constant);
    if (constant.m_ValueArrayDelta.size() < curveCount) return "some curves lack their start and stop values";
    if (!AllNameOneOf(constant.m_IndexArray, curveCount)) return "a muscle names a curve it lacks";
    return nullptr;
}

} // namespace kinetra
