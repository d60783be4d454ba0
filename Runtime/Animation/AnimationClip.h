#pragma once
#include "Runtime/Animation/AnimationClipBindingConstant.h"
#include "Runtime/Animation/AnimationEvent.h"
#include "Runtime/Animation/ClipCurves.h"
#include "Runtime/Animation/Motion.h"
#include "Runtime/Animation/WrapMode.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Kinetra/Blobs/OwnedConstant.h"
#include "Runtime/Math/Geometry/AABB.h"

struct CompressedAnimationCurve;
namespace kinetra {
struct ClipMuscleConstant;
}

enum class AnimationType : int32_t { Legacy = 1, Generic = 2, Humanoid = 3 };

/// Keyframed animation, with events. An Animation component samples a legacy clip's curves; an Animator samples the
/// muscle clip of the other types. After a clip is filled in, AwakeAfterLoad must run, which tells its states and
/// users.
class AnimationClip : public Motion {
    ENGINE_CLASS(AnimationClip, Motion, 74)
public:
    ClipCurves curves;
    Vector<AnimationEvent, MemLabel::Animation> events; // in ascending time
    AnimationClipBindingConstant bindingConstant;       // what the muscle clip's curves drive
    AnimationWrapMode wrapMode = AnimationWrapMode::Default;
    float sampleRate = 60;     // frames a second
    bool isCompressed = false; // stores rotation curves compressed, with keys at hundredths of a second

    AnimationType GetAnimationType() const { return m_AnimationType; }
    bool IsAnimatorMotion() const { return m_AnimationType != AnimationType::Legacy; }
    const kinetra::ClipMuscleConstant* GetRuntimeAsset() const { // null without a muscle clip
        return m_MuscleClip.byteSize ? m_MuscleClip.Get() : nullptr;
    }
    void SetMuscleClip(kinetra::OwnedConstant<kinetra::ClipMuscleConstant> muscleClip, AnimationType type);

    TimeRange GetRange() const { return m_Range; } // of all keys and events; 0 to 1 without any
    float GetLength() const;                       // in seconds; of a legacy clip, the end of its range

    bool HasAnimationEvents() const { return !events.empty(); }
    /// Fires the events after `from`, up to and including `to`. A step that ends before it began has wrapped around the
    /// clip's end.
    void FireAnimationEvents(float from, float to, Component& target);

    void AddState(MemberList<AnimationState>::Node& state) { m_States.Add(state); } // tells it of changes to the clip

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

private:
    using CompressedCurves = Vector<CompressedAnimationCurve, MemLabel::Animation>;

    template <class Kind> void TransferRotationCurves(Kind& transfer);
    void CompressRotationCurves(CompressedCurves& compressed) const;
    void DecompressRotationCurves(const CompressedCurves& compressed);
    TimeRange ComputeRange() const;
    const char* FindMuscleClipFault() const;
    void DropMuscleClip();

    AnimationType m_AnimationType = AnimationType::Legacy;
    bool m_UseHighQualityCurve = true; // stored, but not used
    AABB m_Bounds{};                   // stored, but not used
    kinetra::OwnedConstant<kinetra::ClipMuscleConstant> m_MuscleClip;
    TimeRange m_Range;
    MemberList<AnimationState> m_States;
};
