/*
 * Tests joint angles and two-bone reaching on a small chain that is built anew for each test.
 * Angle tests write values into the local pose, then compare the rotation or the values read back.
 * Reach tests compare where the limb's end lands. Within one test the pose carries over from step
 * to step.
 */
#include "Runtime/Kinetra/Skeletons/MuscleSpace.h"
#include "Runtime/Kinetra/Skeletons/TwoBoneIK.h"
#include "Tests/Kinetra/Support.h"

namespace {
/// Two bones of length 1 along X, whose middle joint has limits of 1 radian.
class Joints : public testing::Test {
protected:
    Joints() {
        skeleton.m_AxesArray.Create(rig.constant.GetAllocator(), 1);
        axes() = {.m_Limit = {float4All(-1), float4All(1)}, .m_Type = AxesType::SwingTwist};
        skeleton.m_Node[limb.middle].m_AxesId = 0;
    }
    Axes& axes() { return skeleton.m_AxesArray[0]; }
    // The second global pass makes the result follow from the solved local pose. Nothing is reset,
    // so each call starts where the last one ended.
    float4 Solve(const float4& goal, float weight = 1) {
        SkeletonPoseComputeGlobal(skeleton, local, global);
        TwoBoneIK(skeleton, limb, goal, local, global, weight);
        SkeletonPoseComputeGlobal(skeleton, local, global);
        return global.m_X[limb.end].t;
    }

    BuiltAvatar rig = BuildGenericAvatar({{"A", {}}, {"A/B", {kAxisX}}, {"A/B/C", {kAxisX}}});
    Skeleton& skeleton = *rig.constant->m_AvatarSkeleton;
    SkeletonPose& local = *rig.constant->m_AvatarSkeletonPose;
    SkeletonPose& global = *rig.constant->m_DefaultPose;
    const Limb limb{1, 2, 3};
};

TEST_F(Joints, EachTypeComposesItsAnglesInItsOwnOrder) {
    const float4 values{0.5f, 0.3f, -0.4f};
    // A quaternion's y / w and z / w hold tangents of half angles, so 0.3 gives tan(0.15) and -0.4
    // gives -tan(0.2).
    const float4 twist = quatFromAxisAngle(kAxisX, 0.5f),
                 swing = quatNormalize({0, std::tan(0.15f), -std::tan(0.2f), 1});
    const std::pair<AxesType, float4> cases[] = {
        {AxesType::Tangents, quatNormalize({std::tan(0.25f), std::tan(0.15f), -std::tan(0.2f), 1})},
        {AxesType::SwingTwist, quatMul(swing, twist)},
        {AxesType::TwistSwing, quatMul(twist, swing)},
        {AxesType::Euler, quatMul(quatMul(quatFromAxisAngle(kAxisZ, -0.4f), quatFromAxisAngle(kAxisY, 0.3f)), twist)}};
    for (const auto& [type, joint] : cases) {
        axes() = {.m_Limit = {float4All(-1), float4All(1)}, .m_Type = type};
        SkeletonSetDoF(skeleton, local, values, limb.middle);
        EXPECT_TRUE(IsNear(local.m_X[limb.middle].q, joint));

        axes() = {Turn(kAxisY, 70), Turn(kAxisZ, 130), {-1, 1, -1, 1}, {float4All(-0.4f), float4All(2)}, 1, type};
        SkeletonSetDoF(skeleton, local, values, limb.middle);
        // Euler values go in as radians but come back as shares of the limits: 0.5 / 2 = 0.25, 0.3
        // / 2 = 0.15, -0.4 / 0.4 = -1.
        const float4 readBack = type == AxesType::Euler ? float4{0.25f, 0.15f, -1} : values;
        EXPECT_TRUE(IsNear(SkeletonGetDoF(skeleton, local, limb.middle), readBack));
    }
}

TEST_F(Joints, AnglesStopAtAHalfTurn) {
    // With limits of 1 radian, 3.5 means 3.5 radians, which must stop at pi and not wrap round to
    // -2.78.
    SkeletonSetDoF(skeleton, local, {3.5f, 0, 0}, limb.middle);
    EXPECT_NEAR(SkeletonGetDoF(skeleton, local, limb.middle).x, kPi, 1e-3);
}

TEST_F(Joints, LocalChainUndoesGlobal) {
    const xform bent{{1, 2, 3}, Turn(kAxisZ, 50), {2, 3, 4, 1}};
    local.m_X[limb.upper] = local.m_X[limb.middle] = bent;
    // Source and target are the same pose, so a child must find its parent already global here,
    // and still global when the chain is undone.
    SkeletonPoseComputeGlobalChain(skeleton, local, local, limb.end, 0);
    EXPECT_TRUE(IsNear(local.m_X[limb.middle], xformMul(bent, bent)));
    SkeletonPoseComputeLocalChain(skeleton, local, local, limb.end, 0);
    EXPECT_TRUE(IsNear(local.m_X[limb.middle], bent));
}

TEST_F(Joints, IKReachesItsGoalFromAnyPose) {
    EXPECT_TRUE(IsNear(Solve({0, 1, 0}, 0), {2, 0, 0}));
    EXPECT_TRUE(IsNear(Solve({-3, 0, 0}), {-2, 0, 0}, 1e-3f)); // straight, opposite and out of reach
    EXPECT_TRUE(IsNear(Solve({0.3f, 1, -0.5f}), {0.3f, 1, -0.5f}));
    EXPECT_LT(SkeletonGetDoF(skeleton, local, limb.middle).z, 0) << "it must bend about its hinge, against the stretch";
    EXPECT_TRUE(IsNear(Solve({}), {}, 1e-3f));

    local.m_X[limb.end].t = {}; // a bone without length
    // Only the upper bone's length of 1 is left to reach with.
    EXPECT_TRUE(IsNear(Solve({0, 0, 3}), {0, 0, 1}));
}

TEST_F(Joints, StretchEasesInAtTheEndOfTheReach) {
    SkeletonPoseComputeGlobal(skeleton, local, global);
    for (const auto& [distance, factor] : {std::pair{1.5f, 1.f}, {2, 1.025f}, {2.2f, 1.1f}, {9, 1.1f}}) {
        // The last round's stretch is still in these offsets and would add up. The reach is 2: a
        // goal at 1.5 changes nothing, one at 2 already stretches by 2.5 percent, and 2.2 and 9
        // both give the full 0.1.
        local.m_X[limb.middle].t = local.m_X[limb.end].t = kAxisX;
        TwoBoneStretch(limb, kAxisY * distance, 0.1f, local, global);
        EXPECT_NEAR(local.m_X[limb.end].t.x, factor, 1e-5);
    }
}
} // namespace
