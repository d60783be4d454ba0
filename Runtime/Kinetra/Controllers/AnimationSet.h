#pragma once
#include "Runtime/Kinetra/Clips/AnimationSetClip.h"
#include "Runtime/Kinetra/Controllers/ControllerConstant.h"

namespace kinetra {

/// A controller's clips, and one layout for all the values that they animate. The runtime creates it empty, and the
/// controller's bindings fill it from the same allocator. All animators of a controller share it.
struct AnimationSet {
    uint32_t maxBlendedClips = 0; // in one layer, during a transition
    uint32_t layerCount = 0;
    uint32_t clipCount = 0;
    AnimationSetClip* clips = nullptr;
    uint32_t additionalCount = 0;                 // the number of the controller's parameters
    int32_t* additionalIndexArray = nullptr;      // by parameter: the entry of valuesConstant that drives it, or -1
    ValueArrayConstant* valuesConstant = nullptr; // owned
    ValueArrayMask** layerMasks = nullptr;        // owned: the values that each layer may write; null allows all
    int32_t gravityWeightIndex = -1;              // the float slot of the gravity weight, or -1
    int32_t intCurveStride = -1;                  // bytes from one entry of ClipBindings::intRemap to the next

    LeafClipTable Clips() const { return {clips, clipCount}; }
};

AnimationSet* CreateAnimationSet(const ControllerConstant& controller, uint32_t clipCount, Allocator& allocator);
void DestroyAnimationSet(AnimationSet* set, Allocator& allocator);

/// What one animator needs to sample the set's clips.
struct AnimationSetMemory {
    uint32_t clipCount = 0;
    ClipMemory** clipMemories = nullptr; // null for a missing clip
    ClipOutput* clipOutput = nullptr; // shared by all clips: each one's values are moved out before the next is sampled
};

/// With skipConstants, each clip is sampled only up to its usedCurveCount.
AnimationSetMemory* CreateAnimationSetMemory(const AnimationSet& set, bool skipConstants, Allocator& allocator);
void DestroyAnimationSetMemory(AnimationSetMemory* memory, Allocator& allocator);

} // namespace kinetra
