#pragma once
#include "Runtime/Kinetra/Clips/ClipMuscleConstant.h"

namespace kinetra {

/// For each value of a layout, by kind and slot, the first of the clip's curves that feed it; -1 when the clip does not
/// animate it. The arrays come from the allocator of the AnimationSet, which frees them.
struct ClipBindings {
    int16_t* positionIndices = nullptr;
    int16_t* quaternionIndices = nullptr;
    int16_t* scaleIndices = nullptr;
    int16_t* floatIndices = nullptr;
    int16_t* intIndices = nullptr;
    /// An int curve samples an index into this table of 32-bit words (object references). The clip owns it.
    std::span<const std::byte> intRemap;
};

/// One leaf slot of a controller, and the clip that plays there.
struct AnimationSetClip {
    const ClipMuscleConstant* constant = nullptr; // null for a missing clip
    int32_t clipID = -1;                          // copied to ClipInfo::clipID
    uint32_t usedCurveCount = 0;                  // how many curves are sampled when constant values are skipped
    ClipBindings bindings;
};

/// A controller's clips by leaf slot: LeafInfoConstant::m_IndexOffset plus the leaf's position in its blend tree.
using LeafClipTable = std::span<const AnimationSetClip>;

/// Moves sampled curves into the values, and sets the flags of those. The others take their default, as does an int
/// whose index lies outside of the remap table. intCurveStride is the size of one entry there, in bytes.
void ValuesFromClip(const ValueArray& defaults, const float* curves, const ClipBindings& bindings,
                    int32_t intCurveStride, ValueArray& values, ValueArrayMask& mask);

/// Reads the flagged values at the clip's start and stop time.
void DeltasFromClip(const ClipMuscleConstant& clip, const ClipBindings& bindings, const ValueArrayMask& mask,
                    ValueArray& start, ValueArray& stop);

} // namespace kinetra
