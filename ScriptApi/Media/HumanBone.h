#pragma once
#include "ScriptApi/Math/Quaternion.h"

namespace UlmarEngine {

/// Limits of a bone's rotation around each of its axes, in degrees.
struct HumanLimit {
    Vector3 m_Min, m_Max, m_Center;
    float m_AxisLength = 0;
    int32_t m_UseDefaultValues = 0; ///< nonzero uses the limits of the human avatar
};

/// Maps a bone of a skeleton to a bone of the human body.
struct HumanBone {
    static void Describe(Description<HumanBone>& type) { type.Struct("UlmarEngine.HumanBone"); }
    const String& boneName() const { return m_BoneName; }
    void SetBoneName(const String& name) { m_BoneName = name; }
    const String& humanName() const { return m_HumanName; }
    void SetHumanName(const String& name) { m_HumanName = name; }

    String m_BoneName, m_HumanName;
    HumanLimit limit;
};

/// The rest pose of a bone.
struct SkeletonBone {
    static void Describe(Description<SkeletonBone>& type) { type.Struct("UlmarEngine.SkeletonBone"); }
    String name;
    Vector3 position;
    Quaternion rotation;
    Vector3 scale;
    int32_t transformModified = 0;
};

} // namespace UlmarEngine
