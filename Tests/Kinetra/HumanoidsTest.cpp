/*
 * Plays recorded human motion through whole controllers and checks where the body ends up. A
 * function of time gives the stance, that is the hips and the soles; Record turns it into a muscle
 * clip made on the fixture's actor, Start or StartClip puts the clip into a controller for some
 * avatar, and Step moves time on before bones, output or memory are read. As a clip holds muscles
 * and not bone positions, it can be played on an avatar of other proportions, whose feet then need
 * IK to stay on the spot.
 */
#include "Packer/Animation/HumanMotion.h"
#include "Tests/Kinetra/Support.h"

namespace {
class Humanoids : public Playing {
protected:
    /// The hips glide forwards over two planted feet.
    static Stance Lunge(float time) {
        // The stance gives the soles, but the foot bones are ankles: on these rigs they sit 0.08
        // above the sole, hence the 0.08 in the expectations.
        return {.hips = {{0, 0.8f, 0.4f * time}}, .soles = {xform{{-0.1f, 0, 0}}, xform{{0.1f, 0, 0.4f}}}};
    }
    // Records on actor, whichever avatar is to play the clip later. A case that needs other
    // options changes them on the returned builder before it goes into the library.
    MuscleClipBuilder Record(const std::function<Stance(float)>& perform) const {
        MuscleClipBuilder clip;
        // The Y option also decides about gravity: a clip with it gives a gravity weight of 1, one
        // without it 0.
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
    // The hips, now second in the list, come down by the 0.25 that the armature was raised, so
    // that the body rests as high as without it.
    rig[1].local.t.y -= 0.25f;
    const BuiltAvatar nested = BuildHumanoidAvatar(rig);

    const xform start{{3, 1, 2}, Turn(kAxisY, 70)};
    StartClip(Record(Lunge), &nested).memory->m_AvatarX = start;
    for (int frame = 1; frame <= 10; ++frame) {
        animator->Step(0.1f);
        EXPECT_TRUE(IsNear(animator->Global(kHips), xformMul(start, Lunge(0.1f * frame).hips), 2e-3f));
        EXPECT_TRUE(IsNear(animator->Global(kLeftFoot), xformMul(start, {{-0.1f, 0.08f, 0}}), 2e-3f));
    }
    // The hips glide 0.4 in all; most of that has to appear in the avatar's own transform and not
    // just in the bones.
    EXPECT_GT(length(animator->memory->m_AvatarX.t - start.t), 0.3f);
    EXPECT_EQ(animator->output->motionOutput->m_GravityWeight, 1);
}

TEST_F(Humanoids, StandAtRestWhileNothingAnimatesThem) {
    const Rig rig = MakeHumanoidRig();
    // The controller begins in the state without a motion and has no transition out of it, so the
    // clip of the second state is not played.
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
    // The order matters: the loop ends with foot IK on, and the check of the feet spacing after it
    // relies on that animator.
    for (const bool footIK : {false, true}) {
        StartClip(Record(Lunge), &stout, {.footIK = footIK}).Step(0.1f);
        const float4 ankle = animator->Global(kRightFoot).t;
        animator->Step(0.8f);
        // Comparing the result with footIK also demands that the foot slides when IK is off;
        // otherwise the case would prove nothing.
        EXPECT_EQ(bool(IsNear(animator->Global(kRightFoot).t, {ankle.x, 0.08f, ankle.z}, 1e-3f)), footIK);
    }

    const float x = animator->Global(kRightFoot).t.x;
    stout.constant->m_Human->m_FeetSpacing = 0.1f;
    // A step of no length evaluates the pose again with the new spacing but at the same time in
    // the clip.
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
        // The first pass takes 19 steps, 0.95 in time, and so leaves its transition just short of
        // the end; the second takes 20, a full 1.0, and completes its own.
        for (int frame = 0; frame < 18 + state; ++frame) {
            animator->Step(0.05f);
            const float4 foot = animator->Global(kRightFoot).t;
            EXPECT_LT(length(foot - last), 0.015f) << frame;
            way = std::max(way, length(foot - planted));
            last = foot;
        }
    }
    // Shows that IK did fade out in between, as a foot that stayed in its place would pass the
    // other checks.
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
        // Halfway, the ramp stands at 0.2 + 0.5 * 0.8 = 0.6. An additive layer adds the change
        // since the clip's start, 0.6 - 0.2 = 0.4.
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
        // The kick ends at a height of 0.3 and 0.6 forwards. Many small steps give a wrong root
        // motion the time to add up in m_AvatarX.
        for (int frame = 0; frame < 50; ++frame) animator->Step(0.02f);
        EXPECT_GT(animator->Global(kRightFoot).t.z, 0.2f);
        EXPECT_LT(length(animator->memory->m_AvatarX.t), 0.01f) << additive;
    }
}

TEST_F(Humanoids, AnAdditiveLayerLeavesGravityAsItIs) {
    MuscleClipBuilder jump = Record(Lunge);
    jump.options.m_LoopBlendPositionY = false;
    const MotionPlan breathe = library.Add(Record(Lunge));
    // Both bases carry the same additive layer, whose own gravity weight would be 1; the base
    // alone decides the result. Naming std::pair once settles the element type for the second,
    // bare pair of braces.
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
        // The base layer is empty, so the result is the rest pose plus what the sway has changed
        // by 0.5: hips 0.1 to the side, 10 degrees of roll and 0.25 in the arm.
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
    // Stabilizing must not freeze a foot that the clip itself moves: after ten steps the sole has
    // gone 0.3 forwards and turned by -30 degrees, and the ankle has to be above it.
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
    // Returns how far the avatar itself moves after both transitions have begun, so the glide
    // before them does not count.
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
    // Ten steps of 0.04 take the same 0.4 as forty of 0.01. A speed of 1 that fades out evenly
    // over a time of 1 covers 0.4 - 0.4 * 0.4 / 2 = 0.32 by then.
    EXPECT_NEAR(travel(0.04f, 10), 0.75f * 0.32f, 0.02f);
}

TEST_F(Humanoids, AMirroredStatePlantsTheOtherFoot) {
    StartClip(Record(Lunge), &actor, {.mirror = true, .footIK = true}).Step(0.5f);
    // Mirroring gives the left foot the right sole's place with x reversed: (0.1, 0, 0.4) becomes
    // (-0.1, 0, 0.4).
    EXPECT_TRUE(IsNear(animator->Global(kLeftFoot), {{-0.1f, 0.08f, 0.4f}}, 2e-3f));
    EXPECT_TRUE(IsNear(animator->Global(kRightFoot), {{0.1f, 0.08f, 0}}, 2e-3f));
}

TEST_F(Humanoids, ThePivotMovesToTheSlowerFoot) {
    const float scale = actor.constant->m_Human->m_Scale;
    // The left sole moves at 0.5 times the human's scale, a speed that does not depend on the
    // rig's size once the scale is divided out, while the right one stands still.
    StartClip(Record([=](float time) {
                  return Stance{.hips = {{0, 0.75f, 0}}, .soles = {xform{{-0.1f, 0, 0.5f * scale * time}}, xform()}};
              }),
              &actor)
        .Step(0.2f);
    EXPECT_NEAR(animator->memory->m_PivotWeight, 0.75f, 1e-3);
}
} // namespace
