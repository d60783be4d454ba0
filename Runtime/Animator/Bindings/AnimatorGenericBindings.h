#pragma once
#include "Runtime/Animation/WatchedObjects.h"
#include "Runtime/Animator/Bindings/BindingsGuard.h"
#include "Runtime/Animator/Bindings/TransformPaths.h"
#include "Runtime/Kinetra/Blobs/Allocators.h"
#include "Runtime/Modules/IAnimationBinding.h"

struct AnimationSetBindings;
namespace kinetra {
struct AnimatorValueSet;
struct ControllerConstant;
struct ValueArray;
} // namespace kinetra

/// Ties the values of a controller to one animator's scene: each slot of its ValueArray to a transform or a property.
/// What these hold at the time of binding becomes the values' defaults. A target that is destroyed drops out.
class AnimatorGenericBindings {
public:
    struct Source {
        const AnimationSetBindings& set;
        const kinetra::ControllerConstant& controller;
        const kinetra::AvatarConstant& avatar;
        const TransformBindingList& transforms; // the avatar's root and all below it
        const Transform& animatorTransform;
        bool hasTransformHierarchy; // if false, transform curves drive only skeleton nodes
        bool allowConstantClipSamplingOptimization;
    };
    bool Bind(const Source& source); // returns false when out of memory
    ~AnimatorGenericBindings();

    const kinetra::AnimatorValueSet& GetValueSet() const { return *m_ValueSet; }
    bool AreConstantsSkipped() const { return m_AreConstantsSkipped; } // the scene already has all constant values
    bool HasTransforms() const { return !m_Positions.empty() || !m_Rotations.empty() || !m_Scales.empty(); }
    std::span<Transform* const> FindStrays(const Transform& root) { return m_Targets.FindStrays(root); }

    /// Writes all transforms but the animator's own, and leaves their changes pending. May run on a worker thread.
    void WriteTransformValues(const kinetra::ValueArray& values) const;

    bool IsRootTransformAnimated() const { return m_Root.position >= 0 || m_Root.rotation >= 0 || m_Root.scale >= 0; }
    /// Leaves the changes pending, too.
    void WriteRootTransformValues(const kinetra::ValueArray& values, Transform& animatorTransform) const;

    // Main thread only: writing may run scripts.
    void WriteFloatValues(const kinetra::ValueArray& values, BindingsGuard guard) const;
    void WriteObjectReferenceValues(const kinetra::ValueArray& values, BindingsGuard guard) const;

private:
    using Transforms = Vector<Transform*, MemLabel::Animation>; // by slot; null where nothing is written

    void BindTransforms(const Source& source, size_t count);
    void BindProperties(const Source& source);
    static void BoundCurveObjectDestroyed(void* self, Object& object, ObjectEvent event);

    Transforms m_Positions, m_Rotations, m_Scales;
    struct {
        int32_t position = -1, rotation = -1, scale = -1;
    } m_Root; // the slots of the animator's own transform
    Vector<BoundCurve, MemLabel::Animation> m_FloatCurves, m_ReferenceCurves; // by slot
    Vector<ClassID, MemLabel::Animation> m_ReferencedClasses;
    kinetra::AnimatorValueSet* m_ValueSet = nullptr;
    bool m_AreConstantsSkipped = false;
    kinetra::memory::KinetraAllocator m_Allocator;
    WatchedObjects m_Targets{BoundCurveObjectDestroyed, this};
};
