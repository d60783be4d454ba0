#pragma once
#include "Runtime/Animation/AnimationClipBindingConstant.h"
#include "Runtime/Kinetra/Blobs/Allocators.h"
#include "Runtime/Kinetra/Controllers/AnimationSet.h"
#include <memory>

class AnimationClip;

struct TransformBinding {
    uint32_t path;
    TransformAttribute attribute;
};

/// Everything that a controller's clips animate, each property once, in the order of the set's values: floats,
/// references, transforms. All animators of the controller share it. It points into the clips, and must go when one of
/// them changes.
struct AnimationSetBindings : Labeled<MemLabel::Animation> {
    Vector<GenericBinding, MemLabel::Animation> floatBindings, referenceBindings;

    /// Varying ones first, then those with one constant value in all clips that have them: an animator can leave these
    /// out when its scene already has that value.
    Vector<TransformBinding, MemLabel::Animation> transformBindings;
    size_t animatedTransformCount = 0;                           // how many of them vary
    Vector<kinetra::float4, MemLabel::Animation> constantValues; // one for each transform binding that doesn't vary

    Vector<AnimationClip*, MemLabel::Animation> clips; // by clip ID; null for a missing one
    bool hasEvents = false;
    kinetra::AnimationSet* animationSet = nullptr;
    kinetra::memory::KinetraAllocator allocator;

    ~AnimationSetBindings() { DestroyAnimationSet(animationSet, allocator); }
};

/// Returns null when out of memory.
std::unique_ptr<AnimationSetBindings> CreateAnimationSetBindings(const kinetra::ControllerConstant& controller,
                                                                 std::span<AnimationClip* const> clips);
