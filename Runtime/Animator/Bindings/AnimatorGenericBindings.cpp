#include "Runtime/Animator/Bindings/AnimatorGenericBindings.h"
#include "Runtime/Animation/AnimatableProperties.h"
#include "Runtime/Animator/Bindings/AnimationSetBindings.h"
#include "Runtime/Animator/Bindings/BoundCurves.h"
#include "Runtime/Animator/Bindings/KinetraConversion.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Kinetra/Evaluation/AnimatorValueSet.h"
#include <cassert>
#include <optional>

using kinetra::float4;
using kinetra::ValueArray;
using Source = AnimatorGenericBindings::Source;

// ---- binding

namespace {
/// The transform and the skeleton node that a path names. Either may be missing.
struct PathTarget {
    Transform* transform = nullptr;
    int32_t node = -1;
};

PathTarget FindPath(const Source& source, uint32_t path) {
    const TransformBindingList& list = source.transforms;
    if (source.hasTransformHierarchy) {
        const auto found = std::ranges::find(list, path, &TransformBindingEntry::pathHash);
        return found == list.end() ? PathTarget() : PathTarget{found->transform, found->skeletonIndex};
    }
    const int32_t node = SkeletonFindNode(source.avatar.m_AvatarSkeleton.Get(), path);
    const auto exposed = std::ranges::find(list, node, &TransformBindingEntry::skeletonIndex);
    return {node >= 0 && exposed != list.end() ? exposed->transform : nullptr, node};
}

template <class T> T& Select(TransformAttribute attribute, T& position, T& rotation, T& scale) {
    return attribute == TransformAttribute::Position   ? position
           : attribute == TransformAttribute::Rotation ? rotation
                                                       : scale;
}

/// Reads the transform or, in a rig without transforms, the avatar's rest pose.
std::optional<float4> GetCurrentValue(const Source& source, PathTarget target, TransformAttribute attribute) {
    kinetra::xform x;
    if (source.hasTransformHierarchy && target.transform)
        x = {ToFloat4(target.transform->GetLocalPosition()), ToFloat4(target.transform->GetLocalRotation()),
             ToFloat4(target.transform->GetLocalScale())};
    else if (!source.hasTransformHierarchy && target.node >= 0)
        x = source.avatar.m_AvatarSkeletonPose->m_X[size_t(target.node)];
    else
        return std::nullopt;
    return Select(attribute, x.t, x.q, x.s);
}

/// Counts the varying ones, and the constant ones up to the last whose value the scene does not have yet.
size_t CountTransformBindingsToWrite(const Source& source) {
    constexpr float kTolerance = 1e-5f;
    const AnimationSetBindings& set = source.set;
    for (size_t count = set.transformBindings.size(); count > set.animatedTransformCount; --count) {
        const auto [path, attribute] = set.transformBindings[count - 1];
        const float4& constant = set.constantValues[count - 1 - set.animatedTransformCount];
        const std::optional<float4> current = GetCurrentValue(source, FindPath(source, path), attribute);
        for (int lane = 0; current && lane < GetTransformBindingFloatCount(attribute); ++lane)
            if (!(std::abs((*current)[lane] - constant[lane]) < kTolerance)) return count;
    }
    return set.animatedTransformCount;
}
} // namespace

bool AnimatorGenericBindings::Bind(const Source& source) {
    assert(!m_ValueSet); // an object binds once
    const AnimationSetBindings& set = source.set;
    size_t transformCount = set.transformBindings.size();
    if (source.allowConstantClipSamplingOptimization) {
        transformCount = CountTransformBindingsToWrite(source);
        m_AreConstantsSkipped = transformCount == set.animatedTransformCount;
    }
    const size_t valueCount = set.floatBindings.size() + set.referenceBindings.size() + transformCount;
    m_ValueSet =
        CreateAnimatorValueSet(source.controller, *set.animationSet, uint32_t(valueCount), source.avatar, m_Allocator);
    if (!m_ValueSet) return false;

    BindTransforms(source, transformCount);
    BindProperties(source);
    ValueArrayCopyByDestinationMap(source.controller.Parameters(), source.controller.DefaultParameters(),
                                   *m_ValueSet->valuesConstant, *m_ValueSet->defaultValues,
                                   set.animationSet->additionalIndexArray);
    return true;
}

AnimatorGenericBindings::~AnimatorGenericBindings() { DestroyAnimatorValueSet(m_ValueSet, m_Allocator); }

void AnimatorGenericBindings::BindTransforms(const Source& source, size_t count) {
    ValueArray& defaults = *m_ValueSet->defaultValues;
    kinetra::NodeValueIndices slotCounts{0, 0, 0};
    for (const auto& [path, attribute] : std::span(source.set.transformBindings).first(count)) {
        auto slotOf = [which = attribute](auto& slots) -> int32_t& {
            return Select(which, slots.position, slots.rotation, slots.scale);
        };
        const int32_t slot = slotOf(slotCounts)++;
        const PathTarget target = FindPath(source, path);
        if (target.node >= 0) slotOf(m_ValueSet->nodeIndices[target.node]) = slot;
        if (const std::optional<float4> current = GetCurrentValue(source, target, attribute))
            Select(attribute, defaults.m_PositionValues, defaults.m_QuaternionValues, defaults.m_ScaleValues)[slot] =
                *current;
        if (!source.hasTransformHierarchy) continue;

        const bool isRoot = target.transform == &source.animatorTransform;
        if (isRoot) slotOf(m_Root) = slot;
        Select(attribute, m_Positions, m_Rotations, m_Scales).push_back(isRoot ? nullptr : target.transform);
        if (target.transform) m_Targets.Add(*target.transform);
    }
}

void AnimatorGenericBindings::BindProperties(const Source& source) {
    const ValueArray& defaults = *m_ValueSet->defaultValues;
    for (const GenericBinding& binding : source.set.floatBindings) {
        BoundCurve& bound = m_FloatCurves.emplace_back();
        if (Transform* transform = FindPath(source, binding.path).transform)
            BindGenericBinding(binding, *transform, bound);
        if (!bound.targetObject) continue;
        defaults.Floats()[m_FloatCurves.size() - 1] = GetBoundCurveFloatValue(bound);
        m_Targets.Add(*bound.targetObject);
    }
    for (const GenericBinding& binding : source.set.referenceBindings) {
        BoundCurve& bound = m_ReferenceCurves.emplace_back();
        Transform* transform = FindPath(source, binding.path).transform;
        m_ReferencedClasses.push_back(transform ? BindPPtrGenericBinding(binding, *transform, bound) : kNothingBound);
        if (!bound.targetObject) continue;
        defaults.Ints()[m_ReferenceCurves.size() - 1] = GetBoundCurveInstanceID(bound);
        m_Targets.Add(*bound.targetObject);
    }
}

void AnimatorGenericBindings::BoundCurveObjectDestroyed(void* self, Object& object, ObjectEvent event) {
    if (event != ObjectEvent::WillBeDestroyed) return;
    auto& bindings = *static_cast<AnimatorGenericBindings*>(self);
    for (Transforms* transforms : {&bindings.m_Positions, &bindings.m_Rotations, &bindings.m_Scales})
        for (Transform*& transform : *transforms)
            if (transform == &object) transform = nullptr;
    for (auto* curves : {&bindings.m_FloatCurves, &bindings.m_ReferenceCurves})
        for (BoundCurve& bound : *curves)
            if (bound.targetObject == &object) bound = {};
}

// ---- writing

void AnimatorGenericBindings::WriteTransformValues(const ValueArray& values) const {
    const float4 *positions = values.Positions().data(), *rotations = values.Quaternions().data();
    const float4* scales = values.Scales().data();
    for (size_t slot = 0; slot < m_Positions.size(); ++slot)
        if (Transform* transform = m_Positions[slot]) transform->SetLocalPositionIfChanged(ToVector3(positions[slot]));
    for (size_t slot = 0; slot < m_Rotations.size(); ++slot)
        if (Transform* transform = m_Rotations[slot])
            transform->SetLocalRotationIfChanged(ToUnitQuaternion(rotations[slot]));
    for (size_t slot = 0; slot < m_Scales.size(); ++slot)
        if (Transform* transform = m_Scales[slot]) transform->SetLocalScaleIfChanged(ToVector3(scales[slot]));
}

void AnimatorGenericBindings::WriteRootTransformValues(const ValueArray& values, Transform& animatorTransform) const {
    if (m_Root.position >= 0)
        animatorTransform.SetLocalPositionIfChanged(ToVector3(values.m_PositionValues[m_Root.position]));
    if (m_Root.rotation >= 0)
        animatorTransform.SetLocalRotationIfChanged(ToUnitQuaternion(values.m_QuaternionValues[m_Root.rotation]));
    if (m_Root.scale >= 0) animatorTransform.SetLocalScaleIfChanged(ToVector3(values.m_ScaleValues[m_Root.scale]));
}

/// write(curve, slot) returns whether it changed a field. An object is told once after a run of changes.
template <class Write> static void WriteCurves(std::span<const BoundCurve> curves, BindingsGuard guard, Write write) {
    assert(IsMainThread());
    Object* changed = nullptr;
    auto notify = [](Object* object) {
        if (object && !object->IsDestroyed()) NotifyAnimatedObjectChanged(*object);
    };
    for (size_t slot = 0; guard && slot < curves.size(); ++slot) {
        const BoundCurve bound = curves[slot];
        if (bound.targetObject && write(bound, slot) && bound.targetObject != changed)
            notify(std::exchange(changed, bound.targetObject));
    }
    notify(changed);
}

void AnimatorGenericBindings::WriteFloatValues(const ValueArray& values, BindingsGuard guard) const {
    WriteCurves(m_FloatCurves, guard, [&](const BoundCurve& bound, size_t slot) {
        if (!SetBoundCurveFloatValue(bound, values.Floats()[slot])) return false;
        // Part of a rect transform's local pose can have a float curve of its own.
        if (const int changes = GetTransformChangeOfField(*bound.targetObject, reinterpret_cast<void*>(bound.target)))
            static_cast<Transform*>(bound.targetObject)->NotifyTransformChange(changes);
        return true;
    });
}

void AnimatorGenericBindings::WriteObjectReferenceValues(const ValueArray& values, BindingsGuard guard) const {
    WriteCurves(m_ReferenceCurves, guard, [&](const BoundCurve& bound, size_t slot) {
        return SetBoundCurveInstanceID(bound, values.Ints()[slot], m_ReferencedClasses[slot]);
    });
}
