#include "Runtime/Kinetra/Skeletons/MuscleSpace.h"
#include <algorithm>

namespace kinetra {

static constexpr int kAxisCount = 3;

static float4 JointFromAngles(AxesType type, const float4& angles) {
    // These quaternions are not normalised: only their product is.
    const float x = halfTangent(angles.x), y = halfTangent(angles.y), z = halfTangent(angles.z);
    const float4 twist{x, 0, 0, 1}, swing{0, y, z, 1};
    switch (type) {
    case AxesType::SwingTwist: return quatNormalize(quatMul(swing, twist));
    case AxesType::TwistSwing: return quatNormalize(quatMul(twist, swing));
    case AxesType::Euler: return quatNormalize(quatMul(quatMul({0, 0, z, 1}, {0, y, 0, 1}), twist));
    default: return quatNormalize({x, y, z, 1});
    }
}

static float4 EulerAngles(const float4& q) {
    return {std::atan2(2 * (q.w * q.x + q.y * q.z), 1 - 2 * (q.x * q.x + q.y * q.y)),
            std::asin(std::clamp(2 * (q.w * q.y - q.z * q.x), -1.f, 1.f)),
            std::atan2(2 * (q.w * q.z + q.x * q.y), 1 - 2 * (q.y * q.y + q.z * q.z)), 0};
}

static float4 AnglesFromJoint(AxesType type, const float4& joint) {
    if (type == AxesType::Euler) return EulerAngles(joint);
    if (type != AxesType::SwingTwist && type != AxesType::TwistSwing) return quatToAngles(joint);

    const float4 untwist = quatNormalize({-joint.x, 0, 0, joint.w});
    const float4 swing = type == AxesType::SwingTwist ? quatMul(joint, untwist) : quatMul(untwist, joint);
    return quatToAngles({0, swing.y, swing.z, swing.w}) + quatToAngles({joint.x, 0, 0, joint.w});
}

/// The angle at the joint's limit, on the side that the sign of `towards` gives.
static float Range(const Limit& limit, int axis, float towards) {
    return towards >= 0 ? limit.m_Max[axis] : -limit.m_Min[axis];
}

void SkeletonSetDoF(const Skeleton& skeleton, SkeletonPose& local, const float4& muscles, int32_t node) {
    const Axes* axes = skeleton.AxesOf(node);
    if (!axes) return;
    float4 angles = muscles;
    if (axes->m_Type != AxesType::Euler) {
        const Limit& limit = axes->m_Limit;
        const float4 ranges{Range(limit, 0, muscles.x), Range(limit, 1, muscles.y), Range(limit, 2, muscles.z), 0};
        angles = muscles * ranges * axes->m_Sgn;
    }
    const float4 joint = JointFromAngles(axes->m_Type, angles);
    local.m_X[node].q = quatNormalize(quatMul(quatMul(axes->m_PreQ, joint), quatConj(axes->m_PostQ)));
}

float4 SkeletonGetDoF(const Skeleton& skeleton, const SkeletonPose& local, int32_t node) {
    const Axes* axes = skeleton.AxesOf(node);
    if (!axes) return float4Zero();
    const float4 joint = quatMul(quatMul(quatConj(axes->m_PreQ), local.m_X[node].q), axes->m_PostQ);
    float4 angles = AnglesFromJoint(axes->m_Type, quatNormalize(joint));
    if (axes->m_Type != AxesType::Euler) angles = angles * axes->m_Sgn;

    float4 muscles;
    for (int axis = 0; axis < kAxisCount; ++axis) {
        const float range = Range(axes->m_Limit, axis, angles[axis]);
        muscles[axis] = range == 0 ? 0 : angles[axis] / range;
    }
    return muscles;
}

void SkeletonAlignBoneAxis(const Skeleton& skeleton, const float4& reference, float4& rotation, int32_t node) {
    const Axes* axes = skeleton.AxesOf(node);
    if (!axes) return;
    const float4 bone = quatMulVec(axes->m_PostQ, kAxisX);
    rotation = quatNormalize(quatMul(quatArc(quatMulVec(rotation, bone), quatMulVec(reference, bone)), rotation));
}

} // namespace kinetra
