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

    /// Those that vary come first. The others have the same value in all clips that have them, so an animator can
    /// leave them out when its scene has that value already.
    Vector<TransformBinding, MemLabel::Animation> transformBindings;
    size_t animatedTransformCount = 0;
    Vector<kinetra::float4, MemLabel::Animation> constantValues; // one for each of the others

    Vector<AnimationClip*, MemLabel::Animation> clips; // by clip ID; null for a missing one
    bool hasEvents = false;
    kinetra::AnimationSet* animationSet = nullptr;
    kinetra::memory::KinetraAllocator allocator;

    ~AnimationSetBindings() { DestroyAnimationSet(animationSet, allocator); }
};

/// Null when there is no memory.
std::unique_ptr<AnimationSetBindings> CreateAnimationSetBindings(const kinetra::ControllerConstant& controller,
                                                                 std::span<AnimationClip* const> clips);
