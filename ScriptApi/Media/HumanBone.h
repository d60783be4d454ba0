#pragma once
#include "ScriptApi/Math/Quaternion.h"

namespace UlmarEngine {

/// How far a bone turns around each of its axes, in degrees.
struct HumanLimit {
    Vector3 m_Min, m_Max, m_Center;
    float m_AxisLength = 0;
    int32_t m_UseDefaultValues = 0; ///< not 0: the human's own limits hold
};

/// Which bone of a skeleton stands for which one of a human.
struct HumanBone {
    static void Describe(Description<HumanBone>& type) { type.Struct("UlmarEngine.HumanBone"); }
    const String& boneName() const { return m_BoneName; }
    void SetBoneName(const String& name) { m_BoneName = name; }
    const String& humanName() const { return m_HumanName; }
    void SetHumanName(const String& name) { m_HumanName = name; }

    String m_BoneName, m_HumanName;
    HumanLimit limit;
};

/// How a bone stands at rest.
struct SkeletonBone {
    static void Describe(Description<SkeletonBone>& type) { type.Struct("UlmarEngine.SkeletonBone"); }
    String name;
    Vector3 position;
    Quaternion rotation;
    Vector3 scale;
    int32_t transformModified = 0;
};

} // namespace UlmarEngine
