#pragma once
#include "Packer/Animation/Curves.h"
#include "Packer/FieldValue.h"
#include "Runtime/Animation/AnimationEvent.h"
#include "Runtime/Animation/ClipCurves.h"
#include "Runtime/Animation/WrapMode.h"

/// Makes a clip for the Animation component:
///     const Quaternionf shut, wide = EulerToQuaternion({0, 1.2f, 0}); // in radians; see Runtime/Math/Rotations.h
///     const PackedObject open = LegacyClipBuilder(AnimationWrapMode::Once)
///                                   .Rotation("Leaf", SmoothCurve<Quaternionf>({{0, shut}, {1.2f, wide}}))
///                                   .Float("Lamp", "Light", "m_Intensity", LinearCurve<float>({{0, 0}, {1, 2}}))
///                                   .Event({.time = 1.2f, .functionName = "Creak"})
///                                   .Build("Open");
///     AddComponent(door, "Animation", {{"m_Animation", open}, {"m_Animations", {open}}});
/// Paths lead down from the component, whose own is "". A curve needs two keys to animate anything.
class LegacyClipBuilder {
public:
    explicit LegacyClipBuilder(AnimationWrapMode wrapMode = AnimationWrapMode::Default) : m_WrapMode(wrapMode) {}

    LegacyClipBuilder& Position(std::string path, KeyedCurve<Vector3f> curve);
    LegacyClipBuilder& Rotation(std::string path, KeyedCurve<Quaternionf> curve);
    LegacyClipBuilder& Scale(std::string path, KeyedCurve<Vector3f> curve);

    /// A stored float or bool of an engine class. Also "m_IsActive" of "GameObject", "blendShape.Smile" of
    /// "SkinnedMeshRenderer", and "_Color.r" or "[1]._MainTex.offset.x" of "Material".
    LegacyClipBuilder& Float(std::string path, const char* className, std::string attribute, KeyedCurve<float> curve);
    LegacyClipBuilder& Float(std::string path, const Script::Type& script, std::string field, KeyedCurve<float> curve);

    LegacyClipBuilder& Event(AnimationEvent event); // in any order
    /// Stores the rotations compressed, with keys at hundredths of a second. A clip with a stepped rotation stays as it
    /// is.
    LegacyClipBuilder& Compress();

    PackedObject Build(const char* name) const; // under the name by which it is played

private:
    AnimationWrapMode m_WrapMode;
    bool m_IsCompressed = false;
    ClipCurves m_Curves;
    std::vector<AnimationEvent> m_Events;
};
