/*
 * Tests human animation from the bottom up: a single joint with limits, then a body posed from
 * muscle values, then whole controllers that play recorded motion. Joints works on a bare chain of
 * two bones, Body on a humanoid avatar posed by hand, and Humanoids on an animator that is started
 * and stepped. In the first two, the code under test changes the local pose, and the global pose
 * has to be recomputed from it before positions are read; in the third, Step brings the bones up
 * to date.
 */
#include "Packer/Animation/HumanMotion.h"
#include "Runtime/Kinetra/Humans/HumanIK.h"
#include "Runtime/Kinetra/Humans/Retarget.h"
#include "Runtime/Kinetra/Humans/Twist.h"
#include "Runtime/Kinetra/Skeletons/MuscleSpace.h"
#include "Runtime/Kinetra/Skeletons/TwoBoneIK.h"
#include "Tests/Kinetra/Support.h"

namespace {

// ---- joints and limbs

/// Two bones of length 1 along X, whose middle joint has limits of 1 radian.
class Joints : public testing::Test {
protected:
    // The members are ready before this body runs, so the rig's allocator can supply the single
    // set of axes. It has to exist before axes() is used, and the middle node is then pointed at
    // it.
    Joints() {
        skeleton.m_AxesArray.Create(rig.constant.GetAllocator(), 1);
        axes() = {.m_Limit = {float4All(-1), float4All(1)}, .m_Type = AxesType::SwingTwist};
        skeleton.m_Node[limb.middle].m_AxesId = 0;
    }
    Axes& axes() { return skeleton.m_AxesArray[0]; }
    // Starts from whatever pose the last call left in local, so a row of calls also tests the way
    // from one pose to the next. TwoBoneIK is given an up-to-date global pose, and the second pass
    // turns its result into the position returned.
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
    // The three listed bones are nodes 1 to 3; node 0 lies above them, and the chain functions are
    // given it as their other end.
    const Limb limb{1, 2, 3};
};

TEST_F(Joints, EachTypeComposesItsAnglesInItsOwnOrder) {
    const float4 values{0.5f, 0.3f, -0.4f};
    // With limits of 1 radian a value is the angle itself. The swing is built from tangents of
    // half angles: 0.15 for 0.3 about Y, -0.2 for -0.4 about Z.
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

        // Now the axes are turned, two signs flipped and the limits uneven. The joint is no longer
        // worked out by hand; the values are set and read back instead.
        axes() = {Turn(kAxisY, 70), Turn(kAxisZ, 130), {-1, 1, -1, 1}, {float4All(-0.4f), float4All(2)}, 1, type};
        SkeletonSetDoF(skeleton, local, values, limb.middle);
        // Euler angles are taken as radians when set but divided by their limits when read: 0.5 /
        // 2 = 0.25, 0.3 / 2 = 0.15 and -0.4 / 0.4 = -1. The other types scale both ways and return
        // what was set.
        const float4 readBack = type == AxesType::Euler ? float4{0.25f, 0.15f, -1} : values;
        EXPECT_TRUE(IsNear(SkeletonGetDoF(skeleton, local, limb.middle), readBack));
    }
}

TEST_F(Joints, AnglesStopAtAHalfTurn) {
    // The limit of 1 does not stop a value, but the half turn does: 3.5 radians come back as about
    // 3.1416.
    SkeletonSetDoF(skeleton, local, {3.5f, 0, 0}, limb.middle);
    EXPECT_NEAR(SkeletonGetDoF(skeleton, local, limb.middle).x, kPi, 1e-3);
}

TEST_F(Joints, LocalChainUndoesGlobal) {
    const xform bent{{1, 2, 3}, Turn(kAxisZ, 50), {2, 3, 4, 1}};
    local.m_X[limb.upper] = local.m_X[limb.middle] = bent;
    // Source and target are the same pose, so the order within the chain matters. A child needs
    // its parent in global space both ways: parents must be converted first here, and last on the
    // way back.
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
    // The goal lies on the root joint. There is no direction to aim along, and the two equal bones
    // have to fold back on each other.
    EXPECT_TRUE(IsNear(Solve({}), {}, 1e-3f));

    local.m_X[limb.end].t = {}; // a bone without length
    // The one bone of length 1 that is left aims at the goal and ends at its own reach.
    EXPECT_TRUE(IsNear(Solve({0, 0, 3}), {0, 0, 1}));
}

TEST_F(Joints, StretchEasesInAtTheEndOfTheReach) {
    SkeletonPoseComputeGlobal(skeleton, local, global);
    // The reach is 2. At 1.5 nothing stretches; at 2 the bones are already 2.5 percent longer,
    // which keeps the limb from snapping straight; at 2.2, a tenth beyond the reach, the stretch
    // has come to its maximum of 0.1 and stays there.
    for (const auto& [distance, factor] : {std::pair{1.5f, 1.f}, {2, 1.025f}, {2.2f, 1.1f}, {9, 1.1f}}) {
        // The stretch is written into these lengths, so without the reset the factors would
        // multiply from one distance to the next.
        local.m_X[limb.middle].t = local.m_X[limb.end].t = kAxisX;
        TwoBoneStretch(limb, kAxisY * distance, 0.1f, local, global);
        EXPECT_NEAR(local.m_X[limb.end].t.x, factor, 1e-5);
    }
}

// ---- a body

HumanPose CrookedPose() {
    HumanPose pose;
    pose.m_RootX = {{0.3f, 1, 0.2f}, quatNormalize({0.1f, 0.4f, -0.2f, 1})};
    // The values are 0.6 times the sines of 1, 2, 5, 10 and so on: without a pattern, and well
    // inside -1 to 1.
    for (int i = 0; i < HumanDoFCount; ++i) pose.m_DoFArray[i] = 0.6f * std::sin(float(i * i + 1));
    return pose;
}

// A human with the poses needed to try one function on it. Assume puts it into a pose, Solve
// applies the goals in placed, and both end with Update, so At and Facing are current afterwards.
// Code that changes local directly has to call Update itself.
struct Body {
    explicit Body(const Rig& rig = MakeHumanoidRig()) : avatar(BuildHumanoidAvatar(rig)) {}
    void Assume(const HumanPose& pose) {
        HumanPoseToSkeleton(human, pose, nullptr, xform(), placed, local, global);
        Update();
    }
    void Update() { SkeletonPoseComputeGlobal(*human.m_Skeleton, local, global); }
    void Solve() {
        HumanSolveIK(human, placed, local, global, work);
        Update();
    }
    const xform& At(int bone) const { return global.m_X[human.NodeOf(bone)]; }
    float4 Facing(int bone) const { return quatMulVec(At(bone).q, kAxisZ); }
    float4 Muscles(int bone) const { return SkeletonGetDoF(*human.m_Skeleton, local, human.NodeOf(bone)); }

    BuiltAvatar avatar;
    // These references need avatar to be built already and so have to follow it; the three poses
    // come from its allocator.
    Human& human = *avatar.constant->m_Human;
    SkeletonPose& local = *CreateSkeletonPose(*human.m_Skeleton, avatar.constant.GetAllocator());
    SkeletonPose& global = *CreateSkeletonPose(*human.m_Skeleton, avatar.constant.GetAllocator());
    SkeletonPose& work = *CreateSkeletonPose(*human.m_Skeleton, avatar.constant.GetAllocator());
    HumanPose placed;
};

TEST(Retargeting, PutsTheCentreOfMassAndTheOrientationAtTheBody) {
    Body body;
    const HumanPose pose = CrookedPose();
    body.Assume(pose);
    EXPECT_TRUE(IsNear(HumanCenterOfMass(body.human, body.global), pose.m_RootX.t * body.human.m_Scale));
    EXPECT_TRUE(IsSameTurn(HumanBodyOrientation(body.human, body.global), pose.m_RootX.q));

    for (const float4& axis : {kAxisX, kAxisY, kAxisZ}) { // one for each branch of the conversion
        // Close to a half turn w is too small to divide by: 170 and 10 degrees about X give 180
        // and w = 0, the other two axes about 0.087. The result must come from x, y or z instead.
        const float4 q = quatMul(Turn(axis, 170), Turn(kAxisX, 10));
        EXPECT_TRUE(IsSameTurn(quatFromFrame(quatMulVec(q, kAxisX), quatMulVec(q, kAxisY), quatMulVec(q, kAxisZ)), q));
    }
}

TEST(Retargeting, MusclesMoveTheWayTheirNamesSay) {
    const struct {
        HumanDoF muscle;
        HumanBone bone;
        float4 direction;
    } cases[] = {{kSpineFrontBack, kHead, -kAxisZ},        {kChestLeftRight, kHead, kAxisX},
                 {kHeadTurnLeftRight, kLeftEye, kAxisX},   {kLeftUpperLegFrontBack, kLeftLowerLeg, -kAxisZ},
                 {kLeftUpperLegInOut, kLeftFoot, -kAxisX}, {kRightLowerLegStretch, kRightFoot, kAxisZ},
                 {kRightFootUpDown, kRightToes, -kAxisZ},  {kLeftArmDownUp, kLeftLowerArm, kAxisY},
                 {kRightArmFrontBack, kRightHand, kAxisX}, {kRightForearmStretch, kRightHand, kAxisX}};
    Body body;
    for (const auto& [muscle, bone, direction] : cases) {
        // Names from a structured binding could not be captured by a lambda before C++20, hence
        // the captures with initialisers.
        const auto fromHips = [&, muscle = muscle, bone = bone](float value) {
            HumanPose pose;
            pose.m_DoFArray[muscle] = value;
            body.Assume(pose);
            // The pose fixes the centre of mass, so a moved limb pushes the hips the other way;
            // measured from the hips, that drops out.
            return xformInvMulVec(body.At(kHips), body.At(bone).t);
        };
        const float4 before = fromHips(0);
        EXPECT_GT(dot(fromHips(0.5f) - before, direction), 0.01f) << HumanDoFName(muscle);
    }
}

TEST(Retargeting, AMirroredPoseGivesTheMirrorImage) {
    Body body, mirrored;
    HumanPose pose = CrookedPose();
    body.Assume(pose);
    HumanPoseMirror(pose);
    mirrored.Assume(pose);
    EXPECT_TRUE(IsNear(mirrored.At(kHead), xformMirror(body.At(kHead))));
    for (int goal = 0; goal < HumanGoalCount; ++goal) {
        const auto frameOf = [](const Body& of, int which) -> xform {
            const int bone = HumanGoalChains[which].end;
            // Nodes of left and right limbs need not be oriented alike, so the frames of their
            // axes are compared and not the nodes' own rotations.
            return {of.At(bone).t, AxesFrameFromNode(of.human, of.human.NodeOf(bone), of.At(bone).q)};
        };
        EXPECT_TRUE(IsNear(frameOf(mirrored, OppositeGoal(goal)), MirrorGoal(frameOf(body, goal), goal)));
    }
}

TEST(Retargeting, MissingBonesFoldOntoTheirNeighbours) {
    Rig rig = MakeHumanoidRig();
    // A changed first letter hides the bone by name while its node stays in place. The path of
    // each child contains the name too and changes with it, so parents are still found:
    // X/Neck/Head becomes X/_eck/Head.
    for (RigBone& bone : rig)
        for (const char* name : {"Chest", "Neck", "LeftShoulder"})
            if (const size_t at = bone.path.find(name); at != std::string::npos) bone.path[at] = '_';
    Body body(rig);
    EXPECT_STREQ(FindFault(*body.avatar.constant), nullptr);

    HumanPose pose;
    pose.m_DoFArray.fill(0.2f);
    body.Assume(pose);
    EXPECT_TRUE(IsNear(body.Muscles(kSpine), {0.4f, 0.4f, 0.4f}));
    EXPECT_TRUE(IsNear(body.Muscles(kHead), {0.4f, 0.4f, 0.4f}));
    // Spine and head add the missing bone's 0.2 in full, but a shoulder counts for less: 0.2 *
    // 0.28125 = 0.05625 is added in y, 0.2 * 0.15 = 0.03 in z and nothing in x. The right arm
    // keeps its shoulder and so its plain 0.2.
    EXPECT_TRUE(IsNear(body.Muscles(kLeftUpperArm), {0.2f, 0.25625f, 0.23f}));
    EXPECT_TRUE(IsNear(body.Muscles(kRightUpperArm), {0.2f, 0.2f, 0.2f}));
}

TEST(Retargeting, ABodyWithFewerBonesTakesStepsOfTheSameLength) {
    const float scale = BuildHumanoidAvatar(MakeHumanoidRig()).constant->m_Human->m_Scale;
    for (const char* missing : {"Chest", "Neck", "Shoulder", "Toes"}) {
        Rig rig = MakeHumanoidRig();
        for (RigBone& bone : rig)
            if (const size_t at = bone.path.find(missing); at != std::string::npos) bone.path[at] = '_';
        EXPECT_NEAR(BuildHumanoidAvatar(rig).constant->m_Human->m_Scale, scale, 0.03f * scale) << missing;
    }
}

TEST(Retargeting, FingersFollowTheirMuscles) {
    Rig rig = MakeHumanoidRig();
    const std::string hand = rig[rig.size() - 2].path;
    rig.push_back({hand + "/Right Index Proximal", {{0.1f, 0, 0}}});
    Body body(rig);
    HumanPose pose;
    pose.m_RightHandPose.m_DoFArray[kFingerDoFCount + kProximalStretched] = 0.5f;
    pose.m_RightHandPose.m_DoFArray[kFingerDoFCount + kFingerSpread] = -0.25f;
    body.Assume(pose);
    const int32_t node = body.human.m_RightHand->m_HandBoneIndex[kPhalanxCount];
    EXPECT_TRUE(IsNear(SkeletonGetDoF(*body.human.m_Skeleton, body.local, node), {0, -0.25f, 0.5f}));
}

TEST(Retargeting, AThumbFoldsAcrossThePalmAndSpreadFingersFanOut) {
    Rig rig = MakeHumanoidRig();
    const std::string hand = rig[rig.size() - 2].path;
    for (const std::string finger : {"Thumb", "Index", "Little"})
        rig.push_back({hand + "/Right " + finger + " Proximal", {}});
    Body body(rig);
    const auto directionOf = [&](int finger, FingerDoF muscle, float value) {
        HumanPose pose;
        pose.m_RightHandPose.m_DoFArray[finger * kFingerDoFCount + muscle] = value;
        body.Assume(pose);
        const xform& knuckle = body.global.m_X[body.human.m_RightHand->m_HandBoneIndex[finger * kPhalanxCount]];
        const float4 atRest = finger == 0 ? normalize(kAxisX + kAxisZ) : kAxisX;
        return quatMulVec(quatMul(quatConj(body.At(kRightHand).q), knuckle.q), atRest);
    };
    EXPECT_GT(directionOf(0, kProximalStretched, 1).z, 0.6f);
    EXPECT_LT(directionOf(0, kProximalStretched, -1).z, 0.2f);
    // The same spread value sends the index finger and the little finger to opposite sides, which
    // is what opens the hand.
    EXPECT_GT(directionOf(1, kFingerSpread, 1).z, 0.2f);
    EXPECT_LT(directionOf(4, kFingerSpread, 1).z, -0.2f);
}

TEST(HumanPoses, MasksSelectSingleParts) {
    HumanPose source = CrookedPose();
    source.m_GoalArray[kLeftHandGoal].m_X.t = source.m_GoalArray[kRightHandGoal].m_X.t = kAxisX;
    source.m_LeftHandPose.m_DoFArray[3] = source.m_RightHandPose.m_DoFArray[3] = 1;
    const HumanPoseMask mask = MaskOfBones({kRightHand});

    HumanPose pose = source;
    HumanPoseMaskCopy(pose, source, mask);
    HumanPoseAddMasked(pose, source, mask, 2);
    // The masked copy left 1 times the source in the right hand and the addition made it 1 + 2 =
    // 3; going halfway to the source gives 2. The NaN weight that follows must change nothing,
    // even with a full mask.
    HumanPoseBlendMasked(pose, source, mask, 0.5f);
    HumanPoseBlendMasked(pose, source, HumanPoseMask::Full(), NAN);
    for (int i = 0; i < HumanDoFCount; ++i)
        EXPECT_FLOAT_EQ(pose.m_DoFArray[i], i >= kRightHandDownUp ? 2 * source.m_DoFArray[i] : 0);
    EXPECT_EQ(pose.m_RootX, xform());
    EXPECT_EQ(pose.m_GoalArray[kLeftHandGoal].m_X, xform());
    EXPECT_EQ(pose.m_GoalArray[kRightHandGoal].m_X.t.x, 2);
    EXPECT_EQ(pose.m_LeftHandPose.m_DoFArray[3], 0);
    EXPECT_EQ(pose.m_RightHandPose.m_DoFArray[3], 2);

    HumanPoseMask legs = HumanPoseMask::Full();
    EXPECT_TRUE(HumanPoseMaskHasLegs(legs));
    legs.Set(34, false);
    EXPECT_FALSE(HumanPoseMaskHasLegs(legs));
}

TEST(HumanPoses, ABlendFillsMissingWeightWithTheIdentityOrTheRestPose) {
    const HumanPose source = CrookedPose();
    const HumanPose* const poses[] = {&source};
    const float quarter = 0.25f;
    HumanPose pose = source;
    HumanPoseBlend(pose, {}, nullptr, nullptr);
    // The extra parentheses keep the macro from splitting its argument at the commas in the
    // braces.
    EXPECT_EQ(pose.m_RootX, (xform{float4Zero(), quatIdentity(), float4Zero()}));
    EXPECT_EQ(pose.m_DoFArray, HumanPose().m_DoFArray);

    HumanPoseBlend(pose, poses, &quarter, nullptr);
    // The missing 0.75 of the rotation is filled with the identity, then the sum is brought back
    // to unit length. Position and scale get no such filling and stay at a quarter.
    const float4 turn = quatNormalize(source.m_RootX.q * quarter + quatIdentity() * (1 - quarter));
    EXPECT_TRUE(IsSameTurn(pose.m_RootX.q, turn));
    EXPECT_EQ(pose.m_RootX.t, source.m_RootX.t * quarter);
    EXPECT_EQ(pose.m_RootX.s, float4All(quarter));

    HumanPoseBlend(pose, poses, &quarter, &source);
    EXPECT_TRUE(IsNear(pose.m_RootX.t, source.m_RootX.t));
}

TEST(HumanTwist, IsSharedWithoutTurningHandsOrFeet) {
    Body body, untouched;
    HumanPose pose = CrookedPose();
    // The upper arm is kept untwisted, so that the forearm shows half of its own 0.6 and nothing
    // handed down from above.
    pose.m_DoFArray[kLeftArmTwistInOut] = 0;
    pose.m_DoFArray[kLeftForearmTwistInOut] = 0.6f;
    body.Assume(pose);
    untouched.Assume(pose);
    HumanTwistSolve(body.human, body.local, body.work);
    body.Update();
    EXPECT_NEAR(body.Muscles(kLeftLowerArm).x, 0.3f, 1e-4);
    EXPECT_NEAR(body.Muscles(kRightUpperLeg).x, pose.m_DoFArray[kRightUpperLegTwistInOut] / 2, 1e-4);
    for (const GoalChain& limb : HumanGoalChains) EXPECT_TRUE(IsNear(body.At(limb.end), untouched.At(limb.end)));
}

TEST(HumanIK, GoalsAreReachedInPositionAndRotation) {
    Body body;
    body.Assume(HumanPose());
    // Goals are set after Assume, near the present ends so that the limbs can reach them, and each
    // is turned 40 degrees further than the last to tell them apart.
    for (int goal = 0; goal < HumanGoalCount; ++goal)
        body.placed.m_GoalArray[goal] = {
            {body.At(HumanGoalChains[goal].end).t + float4{0.05f, 0.1f, -0.05f}, Turn(kAxisY, 40.f * goal)}, 1, 1};
    body.Solve();
    for (int goal = 0; goal < HumanGoalCount; ++goal) {
        const int end = HumanGoalChains[goal].end;
        const xform reached{body.At(end).t, AxesFrameFromNode(body.human, body.human.NodeOf(end), body.At(end).q)};
        EXPECT_TRUE(IsNear(reached, body.placed.m_GoalArray[goal].m_X)) << HumanBoneName(end);
    }
}

TEST(HumanIK, AHandsTwistGoesToItsForearm) {
    Body body;
    body.Assume(HumanPose());
    const int32_t hand = body.human.NodeOf(kRightHand);
    const float4 twisted = quatMul(body.At(kRightHand).q, Turn(kAxisX, 45));
    SetGoalEndRotation(body.human, twisted, kRightHandGoal, body.local, body.global, body.work);
    EXPECT_TRUE(IsSameTurn(body.local.m_X[hand].q, quatIdentity()));
    // The whole 45 degrees have moved from the hand to the forearm, where they read as half of the
    // twist's range on that side.
    EXPECT_TRUE(IsNear(body.Muscles(kRightLowerArm), {-0.5f, 0, 0}));
}

TEST(HumanIK, LookAtTurnsBodyHeadAndEyes) {
    const struct {
        float4 weights; // clamp, body, head, eyes
        float target, chest, head, eye;
    } cases[] = {{{0, 0, 0, 0}, 60, 0, 0, 0},        {{0, 1, 0, 0}, 60, 60, 60, 60},
                 {{0, 0, 1, 0}, 60, 0, 60, 60},      {{0, 0, 0, 1}, 60, 0, 0, 60},
                 {{0.5f, 0, 1, 0}, 60, 0, 60, 60},   {{0.5f, 0, 1, 0}, 120, 0, 75, 75},
                 {{1, 0, 1, 0}, 30, 0, 26.6f, 26.6f}};
    // The first four cases give weight to nothing, body, head and eyes in turn; what hangs on a
    // turned part goes along with it. The others add a clamp: 0.5 lets 60 degrees through but
    // holds 120 at 75, and 1 already shortens 30 to 26.6.
    for (const auto& [weights, target, chest, head, eye] : cases) {
        Body body;
        body.Assume(HumanPose());
        body.placed.m_LookAtPosition = quatMulVec(Turn(kAxisY, target), kAxisZ * 1000);
        body.placed.m_LookAtWeight = weights;
        body.Solve();
        EXPECT_NEAR(DegreesBetween(body.Facing(kChest), kAxisZ), chest, 0.5);
        EXPECT_NEAR(DegreesBetween(body.Facing(kHead), kAxisZ), head, 0.5);
        EXPECT_NEAR(DegreesBetween(body.Facing(kRightEye), kAxisZ), eye, 0.5);
    }
}

// ---- all stages

class Humanoids : public Playing {
protected:
    /// The hips glide forwards over two planted feet.
    static Stance Lunge(float time) {
        // Soles are given here, while the foot bones read later are ankles 0.08 higher, which is
        // why 0.08 turns up in the expectations.
        return {.hips = {{0, 0.8f, 0.4f * time}}, .soles = {xform{{-0.1f, 0, 0}}, xform{{0.1f, 0, 0.4f}}}};
    }
    MuscleClipBuilder Record(const std::function<Stance(float)>& perform) const {
        MuscleClipBuilder clip;
        // m_LoopBlendPositionY has a second effect: it sets the gravity weight of the played clip
        // to 1, and clearing it gives 0.
        clip.options.m_LoopBlendPositionY = clip.options.m_LoopBlendOrientation = true;
        clip.options.m_KeepOriginalPositionXZ = clip.options.m_KeepOriginalOrientation = true;
        RecordHumanMotion(clip, *actor.constant->m_Human, 1, perform);
        return clip;
    }
    const BuiltAvatar actor = BuildHumanoidAvatar(MakeHumanoidRig());
};

TEST_F(Humanoids, PlayBackWhatWasRecordedWhereverTheyStand) {
    Rig rig = {{"Armature", {{0, 0.25f, 0}}}}; // a node between the animator and the hips
    for (RigBone bone : MakeHumanoidRig()) rig.push_back({"Armature/" + bone.path, bone.local});
    rig[1].local.t.y -= 0.25f;
    const BuiltAvatar nested = BuildHumanoidAvatar(rig);

    const xform start{{3, 1, 2}, Turn(kAxisY, 70)};
    StartClip(Record(Lunge), &nested).memory->m_AvatarX = start;
    for (int frame = 1; frame <= 10; ++frame) {
        animator->Step(0.1f);
        EXPECT_TRUE(IsNear(animator->Global(kHips), xformMul(start, Lunge(0.1f * frame).hips), 2e-3f));
        EXPECT_TRUE(IsNear(animator->Global(kLeftFoot), xformMul(start, {{-0.1f, 0.08f, 0}}), 2e-3f));
    }
    EXPECT_GT(length(animator->memory->m_AvatarX.t - start.t), 0.3f);
    EXPECT_EQ(animator->output->motionOutput->m_GravityWeight, 1);
}

TEST_F(Humanoids, StandAtRestWhileNothingAnimatesThem) {
    const Rig rig = MakeHumanoidRig();
    // Nothing leads out of the first state, which has no motion, so the lunge in the second is not
    // reached and the rest pose has to hold.
    Start({.parameters = {FloatParameter("Speed")},
           .layers = {{.states = {{.name = "Empty", .footIK = true}, {.motion = library.Add(Record(Lunge))}}}}},
          &actor);
    const xform start{{3, 1, 2}, Turn(kAxisY, 70)};
    animator->memory->m_AvatarX = start;
    for (int frame = 0; frame < 3; ++frame) {
        animator->Step(0.1f);
        for (const int bone : {kHips, kHead, kLeftHand, kRightFoot, kLeftToes})
            EXPECT_TRUE(IsNear(animator->Global(HumanBone(bone)),
                               xformMul(start, FindRestPose(rig, HumanBoneName(bone))), 1e-3f))
                << HumanBoneName(bone);
        EXPECT_EQ(animator->output->motionOutput->m_GravityWeight, 1) << "gravity acts in full on a human at rest";
    }
}

TEST_F(Humanoids, FootIKKeepsOtherProportionsOnTheGround) {
    const BuiltAvatar stout = BuildHumanoidAvatar(MakeHumanoidRig({.shin = 0.35f, .thigh = 0.25f, .torso = 0.6f}));
    // IK comes last on purpose: the animator of the second pass is used again below to check the
    // feet spacing.
    for (const bool footIK : {false, true}) {
        StartClip(Record(Lunge), &stout, {.footIK = footIK}).Step(0.1f);
        const float4 ankle = animator->Global(kRightFoot).t;
        animator->Step(0.8f);
        // The foot must stay with IK and must slide without it, so the case also fails if the
        // proportions are too alike to need IK.
        EXPECT_EQ(bool(IsNear(animator->Global(kRightFoot).t, {ankle.x, 0.08f, ankle.z}, 1e-3f)), footIK);
    }

    const float x = animator->Global(kRightFoot).t.x;
    stout.constant->m_Human->m_FeetSpacing = 0.1f;
    animator->Step(0);
    EXPECT_NEAR(animator->Global(kRightFoot).t.x, x + 0.1f * stout.constant->m_Human->m_Scale, 1e-3);
}

TEST_F(Humanoids, FootIKFadesWithTheStatesThatAskForIt) {
    const BuiltAvatar stout = BuildHumanoidAvatar(MakeHumanoidRig({.shin = 0.35f, .thigh = 0.25f, .hipWidth = 0.3f}));
    const MotionPlan stand = library.Add(Record([](float) { return Lunge(0); }));
    Start({.parameters = {IntParameter("State")},
           .layers = {{.states = {{.name = "Planted",
                                   .motion = stand,
                                   .transitions = {{"Last", {IfEqual("State", 2)}, 1, 0, true},
                                                   {"Free", {IfEqual("State", 1)}, 1, 0, true}},
                                   .footIK = true},
                                  {"Free", stand},
                                  {.name = "Last", .motion = stand, .footIK = true}}}}},
          &stout)
        .Step(0.1f);
    const float4 planted = animator->Global(kRightFoot).t;
    float4 last = planted;
    float way = 0;
    for (const int state : {1, 2}) { // the second transition interrupts the first
        animator->IntParameter("State") = state;
        // 19 steps of 0.05 stop the first transition at 0.95, before its end at 1; the 20 steps of
        // the second pass bring the foot all the way back.
        for (int frame = 0; frame < 18 + state; ++frame) {
            animator->Step(0.05f);
            const float4 foot = animator->Global(kRightFoot).t;
            EXPECT_LT(length(foot - last), 0.015f) << frame;
            way = std::max(way, length(foot - planted));
            last = foot;
        }
    }
    // Guards against a foot that stands still because IK was not faded out at all.
    EXPECT_GT(way, 0.05f);
    EXPECT_TRUE(IsNear(last, planted, 1e-3f));
}

TEST_F(Humanoids, UpperLayersMoveOnlyTheirMusclesAndLeaveTheHips) {
    const MotionPlan lunge = library.Add(Record(Lunge));
    const MotionPlan raise = library.Add(MuscleClipBuilder().Muscle(kLeftArmDownUp, Ramp(0.2f, 1.f)));
    Start({.layers = {{.states = {{.motion = lunge}}}}}, &actor).Step(0.5f);
    const xform hips = animator->Global(kHips), knee = animator->Global(kLeftLowerLeg);

    for (const bool additive : {false, true}) {
        Start({.layers = {{.states = {{.motion = lunge}}},
                          {.name = "Arm",
                           .states = {{.motion = raise}},
                           .additive = additive,
                           .bodyMask = MaskOfBones({kLeftUpperArm})},
                          {.name = "Empty", .states = {{.motion = Play(99)}}, .additive = true}}},
              &actor)
            .Step(0.5f);
        // The ramp from 0.2 to 1 is at 0.6 by now. Overriding gives that value; adding gives the
        // change since the first frame, 0.4.
        EXPECT_FLOAT_EQ(animator->output->humanPose->m_DoFArray[kLeftArmDownUp], additive ? 0.4f : 0.6f);
        EXPECT_TRUE(IsNear(animator->Global(kHips), hips));
        EXPECT_TRUE(IsNear(animator->Global(kLeftLowerLeg), knee));
    }
}

TEST_F(Humanoids, ALayerThatLiftsOneLegLeavesTheBodyWhereItStands) {
    const auto raise = [](float height) {
        return Stance{.hips = {{0, 0.8f, 0}}, .soles = {xform{{-0.1f, 0, 0}}, xform{{0.1f, height, 2 * height}}}};
    };
    const MotionPlan stand = library.Add(Record([&](float) { return raise(0); }));
    const MotionPlan kick = library.Add(Record([&](float time) { return raise(0.1f + 0.2f * time); }));
    for (const bool additive : {false, true}) {
        Start({.layers = {{.states = {{.motion = stand}}},
                          {.name = "Leg",
                           .states = {{.motion = kick}},
                           .additive = additive,
                           .bodyMask = MaskOfBones({kRightUpperLeg, kRightLowerLeg, kRightFoot})}}},
              &actor);
        // After these 50 steps of 0.02 the kicking sole is at a height of 0.3 and 0.6 forwards,
        // and small errors in the root motion have had time to add up.
        for (int frame = 0; frame < 50; ++frame) animator->Step(0.02f);
        EXPECT_GT(animator->Global(kRightFoot).t.z, 0.2f);
        EXPECT_LT(length(animator->memory->m_AvatarX.t), 0.01f) << additive;
    }
}

TEST_F(Humanoids, AnAdditiveLayerLeavesGravityAsItIs) {
    MuscleClipBuilder jump = Record(Lunge);
    jump.options.m_LoopBlendPositionY = false;
    const MotionPlan breathe = library.Add(Record(Lunge));
    // The additive clip alone would give a gravity weight of 1, so the second base, with 0, shows
    // that the layer has no say in it.
    for (const auto& [base, gravity] : {std::pair{breathe, 1}, {library.Add(jump), 0}}) {
        Start({.layers = {{.states = {{.motion = base}}},
                          {.name = "Breath", .states = {{.motion = breathe}}, .additive = true}}},
              &actor)
            .Step(0.1f);
        EXPECT_EQ(animator->output->motionOutput->m_GravityWeight, gravity);
    }
}

TEST_F(Humanoids, AMirroredAdditiveLayerAddsTheMirrorImage) {
    const MotionPlan sway = library.Add(Record([](float time) {
        Stance stance{.hips = {{0.3f + 0.2f * time, 0.8f, 0}, Turn(kAxisZ, 10 + 20 * time)}};
        stance.muscles[kLeftArmDownUp] = 0.2f + 0.5f * time;
        return stance;
    }));
    xform hips[2], hands[2];
    for (const bool mirror : {false, true}) {
        const StatePlan state{.motion = sway, .mirror = mirror};
        // Over an empty base the additive layer adds its change since the start to the rest pose:
        // by 0.5 that is 0.1 to the side, 10 degrees of roll and 0.25 in the arm muscle.
        Start({.layers = {{.states = {{}}}, {.name = "Sway", .states = {state}, .additive = true}}}, &actor).Step(0.5f);
        hips[mirror] = animator->Global(kHips);
        hands[mirror] = animator->Global(mirror ? kRightHand : kLeftHand);
    }
    EXPECT_TRUE(IsNear(hips[1], xformMirror(hips[0])));
    EXPECT_TRUE(IsNear(hands[1].t, xformMirror(hands[0]).t));
}

TEST_F(Humanoids, PivotAndStabilizationHoldTheFeetThroughAChangeOfPose) {
    const auto standing = [&](float feetZ) {
        return library.Add(Record([=](float) {
            return Stance{.hips = {{0, 0.8f, 0}}, .soles = {xform{{-0.1f, 0, feetZ}}, xform{{0.1f, 0, feetZ}}}};
        }));
    };
    const ControllerPlan plan{.layers = {{.states = {{.name = "Back", .motion = standing(0), .footIK = true},
                                                     {.name = "Forth", .motion = standing(0.2f), .footIK = true}}}}};
    const auto slide = [&](float pivot, bool stabilize) {
        Start(plan, &actor).input->feetPivotActive = pivot;
        animator->input->stabilizeFeet = stabilize;
        animator->Step(0.1f);
        const float4 before = animator->Global(kLeftFoot).t;
        animator->Goto(0, "Forth");
        animator->Step(0.1f);
        return length(animator->Global(kLeftFoot).t - before);
    };
    EXPECT_NEAR(slide(0, false), 0.2f, 1e-3);
    EXPECT_NEAR(slide(1, false), 0, 1e-3);
    EXPECT_NEAR(slide(0, true), 0, 1e-3);
}

TEST_F(Humanoids, StabilizedFeetKeepUpWithTheirClip) {
    const auto sole = [](float time) { return xform{{-0.1f, 0.1f, 0.3f * time}, Turn(kAxisY, -30 * time)}; };
    const auto reachOut = [&](float time) { return Stance{.hips = {{0, 0.8f, 0}}, .soles = {sole(time), xform()}}; };
    StartClip(Record(reachOut), &actor, {.footIK = true}).input->stabilizeFeet = true;
    for (int frame = 0; frame < 10; ++frame) animator->Step(0.1f);
    // A stabilized foot still has to follow the clip: the sole ends 0.1 up, 0.3 forwards and
    // turned by -30 degrees, with the ankle 0.08 above it along the sole's own Y.
    EXPECT_TRUE(IsNear(animator->Global(kLeftFoot), xformMul(sole(1), {kAxisY * 0.08f}), 0.01f));
}

TEST_F(Humanoids, AnInterruptedTransitionLetsTheBodyRollOnByTimeNotByFrames) {
    // The hips move at `speed` over planted feet, which they pass as the second transition begins.
    const auto move = [&](float speed) {
        return library.Add(Record([=](float time) {
            return Stance{.hips = {{0, 0.8f, speed * (time - 0.12f)}},
                          .soles = {xform{{-0.1f, 0, 0}}, xform{{0.1f, 0, 0}}}};
        }));
    };
    const MotionPlan stand = move(0), glide = move(1);
    const auto travel = [&](float frame, int frames) {
        Start({.parameters = {IntParameter("Stop")},
               .layers = {{.states = {{"Glide",
                                       glide,
                                       {{"Second", {IfEqual("Stop", 2)}, 1, 0, true},
                                        {"First", {IfEqual("Stop", 1)}, 1, 0, true}}},
                                      {"First", stand},
                                      {"Second", stand}}}}},
              &actor)
            .Step(0.1f);
        for (const int stop : {1, 2}) {
            animator->IntParameter("Stop") = stop;
            animator->Step(0.01f);
        }
        const float start = animator->memory->m_AvatarX.t.z;
        for (int i = 0; i < frames; ++i) animator->Step(frame);
        return animator->memory->m_AvatarX.t.z - start;
    };
    EXPECT_NEAR(travel(0, 60), 0, 1e-4) << "in a paused game";
    // The centre of mass follows the hips at three quarters of their speed, as the legs stay behind.
    EXPECT_NEAR(travel(0.01f, 40), 0.75f * 0.32f, 0.02f);
    // The same 0.4 in time as above, in fewer steps. The glide's speed of 1 fades evenly to
    // nothing over a time of 1, so the hips cover 0.4 - 0.4 * 0.4 / 2 = 0.32.
    EXPECT_NEAR(travel(0.04f, 10), 0.75f * 0.32f, 0.02f);
}

TEST_F(Humanoids, AMirroredStatePlantsTheOtherFoot) {
    StartClip(Record(Lunge), &actor, {.mirror = true, .footIK = true}).Step(0.5f);
    // The recorded right sole at (0.1, 0, 0.4) turns up on the left at (-0.1, 0, 0.4), and the
    // left one on the right.
    EXPECT_TRUE(IsNear(animator->Global(kLeftFoot), {{-0.1f, 0.08f, 0.4f}}, 2e-3f));
    EXPECT_TRUE(IsNear(animator->Global(kRightFoot), {{0.1f, 0.08f, 0}}, 2e-3f));
}

TEST_F(Humanoids, ThePivotMovesToTheSlowerFoot) {
    const float scale = actor.constant->m_Human->m_Scale;
    // The scale in the left sole's path makes its speed 0.5 in units of the human's size, so the
    // expected weight does not hang on the rig's measurements. The right sole rests and is the
    // slower one.
    StartClip(Record([=](float time) {
                  return Stance{.hips = {{0, 0.75f, 0}}, .soles = {xform{{-0.1f, 0, 0.5f * scale * time}}, xform()}};
              }),
              &actor)
        .Step(0.2f);
    EXPECT_NEAR(animator->memory->m_PivotWeight, 0.75f, 1e-3);
}

} // namespace
