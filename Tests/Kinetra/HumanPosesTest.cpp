/*
 * Checks how a humanoid pose made of muscle values becomes a posed skeleton, and how poses are
 * masked and blended and limbs are twisted and moved by IK. Cases that pose a skeleton go through
 * Body: Assume writes a HumanPose into its bones, the step under test may change them, and the
 * expectations then read bones in global space or muscles from the local pose. IK goals go into
 * placed after Assume and before Solve. The mask and blend cases work on HumanPose values alone
 * and need no avatar.
 */
#include "Packer/Animation/HumanMotion.h"
#include "Runtime/Kinetra/Humans/HumanIK.h"
#include "Runtime/Kinetra/Humans/Retarget.h"
#include "Runtime/Kinetra/Humans/Twist.h"
#include "Runtime/Kinetra/Skeletons/MuscleSpace.h"
#include "Tests/Kinetra/Support.h"

namespace {
// Gives the muscles irregular but repeatable values within 0.6 of zero, so that a skipped muscle
// or swapped sides would show. The sines of 1, 2 and 5 make the first three about 0.505, 0.546 and
// -0.575.
HumanPose CrookedPose() {
    HumanPose pose;
    pose.m_RootX = {{0.3f, 1, 0.2f}, quatNormalize({0.1f, 0.4f, -0.2f, 1})};
    for (int i = 0; i < HumanDoFCount; ++i) pose.m_DoFArray[i] = 0.6f * std::sin(float(i * i + 1));
    return pose;
}

// One human and its current pose. The global pose is worked out from the local one, so a change to
// local needs Update before At or Facing is read, while Muscles reads local and needs none.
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

    // Members are initialised in the order they are declared, so avatar has to come first: the
    // references below it are bound to its human and to poses from its allocator.
    BuiltAvatar avatar;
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
    // The root position of a pose is in units of the human's scale: a height of 1 puts the centre
    // of mass at m_Scale.
    EXPECT_TRUE(IsNear(HumanCenterOfMass(body.human, body.global), pose.m_RootX.t * body.human.m_Scale));
    EXPECT_TRUE(IsSameTurn(HumanBodyOrientation(body.human, body.global), pose.m_RootX.q));

    for (const float4& axis : {kAxisX, kAxisY, kAxisZ}) { // one for each branch of the conversion
        // These turns are at or near 180 degrees, where w is too small to divide by (0 for X,
        // about 0.087 for Y and Z), so the quaternion has to be found from its largest other
        // component.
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
        const auto fromHips = [&, muscle = muscle, bone = bone](float value) {
            HumanPose pose;
            pose.m_DoFArray[muscle] = value;
            body.Assume(pose);
            // A moved limb also shifts the centre of mass, and with it the hips, so the bone is
            // measured from the hips and not in global space.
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
            return {of.At(bone).t, AxesFrameFromNode(of.human, of.human.NodeOf(bone), of.At(bone).q)};
        };
        EXPECT_TRUE(IsNear(frameOf(mirrored, OppositeGoal(goal)), MirrorGoal(frameOf(body, goal), goal)));
    }
}

TEST(Retargeting, MissingBonesFoldOntoTheirNeighbours) {
    Rig rig = MakeHumanoidRig();
    // Spoiling the first letter takes a bone out of the human but leaves its node in the rig.
    // Children carry the name in their own paths, so they are changed alike and the hierarchy
    // holds: A/Chest/B becomes A/_hest/B.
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
    // The missing shoulder's 0.2 is added at a smaller share: 0.28125 of it gives 0.05625 for y,
    // 0.15 of it gives 0.03 for z, and the twist in x gets nothing.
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
        // An unturned thumb points halfway between X and Z, so its z is about 0.71, while the
        // other fingers lie along X with a z of 0. The thresholds below are to be read against
        // that.
        const float4 atRest = finger == 0 ? normalize(kAxisX + kAxisZ) : kAxisX;
        return quatMulVec(quatMul(quatConj(body.At(kRightHand).q), knuckle.q), atRest);
    };
    EXPECT_GT(directionOf(0, kProximalStretched, 1).z, 0.6f);
    EXPECT_LT(directionOf(0, kProximalStretched, -1).z, 0.2f);
    EXPECT_GT(directionOf(1, kFingerSpread, 1).z, 0.2f);
    EXPECT_LT(directionOf(4, kFingerSpread, 1).z, -0.2f);
}

TEST(HumanPoses, MasksSelectSingleParts) {
    HumanPose source = CrookedPose();
    source.m_GoalArray[kLeftHandGoal].m_X.t = source.m_GoalArray[kRightHandGoal].m_X.t = kAxisX;
    source.m_LeftHandPose.m_DoFArray[3] = source.m_RightHandPose.m_DoFArray[3] = 1;
    const HumanPoseMask mask = MaskOfBones({kRightHand});

    HumanPose pose = source;
    // The copy keeps the right hand and resets the other parts. The right hand then goes from 1 to
    // 1 + 2 = 3 times the source, and halfway back to 2. The last blend has a NaN weight and must
    // leave everything as it is.
    HumanPoseMaskCopy(pose, source, mask);
    HumanPoseAddMasked(pose, source, mask, 2);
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
    EXPECT_EQ(pose.m_RootX, (xform{float4Zero(), quatIdentity(), float4Zero()}));
    EXPECT_EQ(pose.m_DoFArray, HumanPose().m_DoFArray);

    HumanPoseBlend(pose, poses, &quarter, nullptr);
    const float4 turn = quatNormalize(source.m_RootX.q * quarter + quatIdentity() * (1 - quarter));
    EXPECT_TRUE(IsSameTurn(pose.m_RootX.q, turn));
    EXPECT_EQ(pose.m_RootX.t, source.m_RootX.t * quarter);
    // The weights add up in the scale, which is not filled up to 1: it is 0.25 here and 0 for the
    // empty blend above.
    EXPECT_EQ(pose.m_RootX.s, float4All(quarter));

    // With a pose to fall back on, the missing 0.75 is taken from it. Here both are the source, so
    // 0.25 and 0.75 of it make the whole.
    HumanPoseBlend(pose, poses, &quarter, &source);
    EXPECT_TRUE(IsNear(pose.m_RootX.t, source.m_RootX.t));
}

TEST(HumanTwist, IsSharedWithoutTurningHandsOrFeet) {
    Body body, untouched;
    HumanPose pose = CrookedPose();
    pose.m_DoFArray[kLeftArmTwistInOut] = 0;
    pose.m_DoFArray[kLeftForearmTwistInOut] = 0.6f;
    body.Assume(pose);
    untouched.Assume(pose);
    HumanTwistSolve(body.human, body.local, body.work);
    body.Update();
    EXPECT_NEAR(body.Muscles(kLeftLowerArm).x, 0.3f, 1e-4);
    EXPECT_NEAR(body.Muscles(kRightUpperLeg).x, pose.m_DoFArray[kRightUpperLegTwistInOut] / 2, 1e-4);
    // Sharing a twist may turn the bones in between but not the end of a limb, hence the second
    // body in the same pose without the solver.
    for (const GoalChain& limb : HumanGoalChains) EXPECT_TRUE(IsNear(body.At(limb.end), untouched.At(limb.end)));
}

TEST(HumanIK, GoalsAreReachedInPositionAndRotation) {
    Body body;
    body.Assume(HumanPose());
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
    // The 45 degrees leave the hand's own joint and reappear in the forearm as a twist of -0.5.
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
    // A parent's turn carries its children: body weight alone brings chest, head and eyes to 60
    // degrees, head weight alone leaves the chest at 0. Clamp limits the turn: at 0.5 a target at
    // 60 is reached and one at 120 stops at 75, at 1 even 30 ends at 26.6.
    for (const auto& [weights, target, chest, head, eye] : cases) {
        Body body;
        body.Assume(HumanPose());
        // At a distance of 1000 the offsets between chest, head and eyes hardly change the angle,
        // so one expected angle fits them all.
        body.placed.m_LookAtPosition = quatMulVec(Turn(kAxisY, target), kAxisZ * 1000);
        body.placed.m_LookAtWeight = weights;
        body.Solve();
        EXPECT_NEAR(DegreesBetween(body.Facing(kChest), kAxisZ), chest, 0.5);
        EXPECT_NEAR(DegreesBetween(body.Facing(kHead), kAxisZ), head, 0.5);
        EXPECT_NEAR(DegreesBetween(body.Facing(kRightEye), kAxisZ), eye, 0.5);
    }
}
} // namespace
