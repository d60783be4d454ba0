/*
 * Checks clip sampling, value blending and root motion against numbers worked out by hand from
 * simple curves. `Sampler` calls the clip functions directly, so a test can pick times in any
 * order and edit the built clip between calls. The generic root motion tests step a whole animator
 * on a two-bone rig instead. Most ramps last one second, so a time can be read as a fraction of
 * the clip, and results follow from the ramp's ends.
 */
#include "Runtime/Kinetra/Clips/ClipMotion.h"
#include "Runtime/Kinetra/Clips/HumanClip.h"
#include "Runtime/Kinetra/Values/ValueBlending.h"
#include "Tests/Kinetra/Support.h"

namespace {

/// Samples one clip without an animator.
struct Sampler {
    explicit Sampler(const MuscleClipBuilder& builder) : built(builder.Build()) {}
    std::span<float> Sample(float time) {
        SampleClip(GetClip(clip), time, memory, output);
        return output.values;
    }
    /// Fills in `pose` and `motion`.
    void PlayHuman(const ClipMuscleInput& input) {
        // This step fills in the motion at the previous time, and the pose step below then
        // completes the same `motion`. Both steps and the sampling between them share one
        // `memory`.
        ClipPreviousRootAndFeet(clip, input, motion, memory);
        const float* values = Sample(ClipTimeFromStateTime(clip, input, input.time).seconds).data();
        ClipHumanPoseAndMotion(clip, input, values, motion, pose, memory);
    }

    // Members are initialized in the order of their declaration, so the arena must come before the
    // memory and output allocated from it, and `built` before the `clip` reference into it.
    memory::ChainedAllocator arena;
    BuiltMuscleClip built;
    ClipMuscleConstant& clip = *built.constant;
    ClipMemory& memory = *CreateClipMemory(GetClip(clip), ClipCurveCount(clip), arena);
    ClipOutput& output = *CreateClipOutput(ClipCurveCount(clip), arena);
    MotionOutput motion;
    HumanPose pose;
};

TEST(ClipSampling, AllThreeSectionsFollowTheirCurvesInAnyOrderOfTimes) {
    std::vector<KeyedCurve<float>> curves;
    // The key times differ from curve to curve, so the streamed curves change segments at
    // different moments. With i = 1 the keys lie at 0.1, about 0.81 and 2; with i = 6 they lie at
    // 0.6, about 1.37 and 2.
    for (float i = 1; i <= 6; ++i) curves.push_back(SmoothCurve<float>({{0.1f * i, i}, {0.7f + i / 9, -i}, {2, 3}}));
    curves.push_back(SteppedCurve<float>({{0, 1}, {1, 2}}));
    MuscleClipBuilder builder;
    builder.Float({}, ConstantCurve(42.f)); // added first, numbered last
    for (const auto& curve : curves) builder.Float({}, curve);
    builder.sampleRate = 10;
    // The corners at 0, 1 and 2 seconds fall on whole samples at 10 per second, so interpolating
    // between dense samples gives back the curve itself.
    for (float i = 1; i <= 5; ++i) builder.Float({}, curves.emplace_back(LinearCurve<float>({{0, 0}, {1, i}, {2, 0}})));
    // `curves` now has the clip's numbering: 0 to 6 are streamed, 7 to 11 dense and 12 constant.
    curves.push_back(ConstantCurve(42.f));

    Sampler sampler(builder);
    EXPECT_EQ(sampler.clip.m_Clip->m_StreamedClip.curveCount, 7u);
    EXPECT_EQ(sampler.clip.m_Clip->m_DenseClip.m_CurveCount, 5u);
    // The times repeat, go backwards and leave the clip, because the sampler keeps state between
    // calls. NAN and infinity have no expected values, but the finite time after each shows that
    // they did not spoil that state.
    for (const float time : {0.f, 0.33f, 0.33f, 1.f, 1.77f, 0.5f, 2.f, 9.f, -1.f, NAN, 0.25f, INFINITY, 1.5f}) {
        const std::span<float> values = sampler.Sample(time);
        for (uint32_t i = 0; i < curves.size() && std::isfinite(time); ++i) {
            EXPECT_NEAR(values[i], curves[i].EvaluateClamp(time), 1e-4) << "curve " << i << " at " << time;
            // Sampling a single curve through the same memory must give exactly the value of the
            // full sample, hence no tolerance.
            EXPECT_EQ(SampleClipCurve(GetClip(sampler.clip), time, sampler.memory, i), values[i]);
        }
    }
    EXPECT_NEAR(sampler.Sample(-0.05f)[7], -0.05f, 1e-6); // dense curves extrapolate just before their start
}

TEST(ClipSampling, AStreamWithoutItsOuterFramesIsSafe) {
    Sampler sampler(MuscleClipBuilder().Float({}, Ramp(5.f, 6.f)));
    BlobArray<uint32_t>& words = sampler.clip.m_Clip->m_StreamedClip.data;
    constexpr uint32_t kFrame = kStreamedFrameWords + kStreamedKeyWords;
    // The clip has one curve, so a frame is its header and one key. Moving the start skips the
    // first frame, and taking two frames off the count drops the last one as well.
    words.first = words.data() + kFrame;
    words.count -= 2 * kFrame;
    EXPECT_EQ(sampler.Sample(100)[0], 6);
    // Without the first frame no key applies yet at this time, so the value is 0 and not the
    // ramp's 5.
    EXPECT_EQ(sampler.Sample(-1)[0], 0);
}

TEST(ClipTimes, LoopsWrapAndOthersHold) {
    // The clip runs from 1 to 3 seconds. Looping times add the cycle offsets of both the clip and
    // the input: 1.25 + 0.25 + 0.25 = 1.75 wraps to 0.75, or to 0.25 in reverse. A negative time
    // keeps its sign, so -0.75 + 0.5 = -0.25 gives 0.5 seconds, before the clip's start. Without
    // looping the time is clamped and the offsets are ignored.
    const struct {
        bool loops, reverse;
        float stateTime, normalized;
    } cases[] = {{false, false, 1.7f, 1},     {false, false, -0.3f, 0},   {false, true, 0.25f, 0.75f},
                 {true, false, 1.25f, 0.75f}, {true, true, 1.25f, 0.25f}, {true, false, -0.75f, -0.25f}};
    for (const auto& [loops, reverse, stateTime, normalized] : cases) {
        ClipMuscleConstant clip;
        clip.m_StartTime = 1;
        clip.m_StopTime = 3;
        clip.m_LoopTime = loops;
        clip.m_CycleOffset = 0.25f;
        EXPECT_EQ(ClipTimeFromStateTime(clip, {.reverse = reverse, .cycleOffset = 0.25f}, stateTime).seconds,
                  1 + 2 * normalized);
    }
}

TEST(ValueBlending, RotationsShareAHemisphereAndIntsAreChosen) {
    memory::ChainedAllocator arena;
    ValueArrayConstant& layout = *CreateValueArrayConstant(ValueType::Quaternion, 2, arena);
    layout.m_ValueArray[1] = {.m_Type = ValueType::Int};
    const auto make = [&](const float4& q, int32_t number) {
        ValueArray* values = CreateValueArray(layout, arena);
        values->m_QuaternionValues[0] = q;
        values->m_IntValues[0] = number;
        return values;
    };
    const float4 q = Turn(kAxisX, 100);
    // `q` and `-q` are the same rotation, but adding them with equal weights would cancel to zero
    // unless one is flipped first.
    const ValueArray* inputs[] = {make(q, 1), make(-q, 2)};
    ValueArray& output = *make(q, 0);
    ValueArrayMask &all = *CreateValueArrayMask(layout, arena), &none = *CreateValueArrayMask(layout, arena);
    ValueArrayMaskInvert(all);

    const float halves[] = {0.5f, 0.5f}, zeros[] = {0, 0};
    ValueArrayBlend(nullptr, output, inputs, halves, all);
    EXPECT_TRUE(IsNear(output.m_QuaternionValues[0], q));
    // Integers are not averaged; when the weights are equal the first input wins.
    EXPECT_EQ(output.m_IntValues[0], 1);
    ValueArrayBlend(nullptr, output, inputs, zeros, all);
    EXPECT_EQ(output.m_QuaternionValues[0], quatIdentity());

    // Half of the way from identity to 100 degrees is 50. The integer changes only when the weight
    // exceeds one half, which is why 0.5 keeps 1 and 0.5001 takes 2.
    ValueArrayLayerBlend(output, *inputs[1], all, false, output, none, 0.5f);
    EXPECT_TRUE(IsSameTurn(output.m_QuaternionValues[0], Turn(kAxisX, 50)));
    EXPECT_EQ(output.m_IntValues[0], 1);
    ValueArrayLayerBlend(output, *inputs[1], all, false, output, none, 0.5001f);
    EXPECT_EQ(output.m_IntValues[0], 2);
}

// ---- root motion

TEST(MotionFrame, EveryBakeOptionActs) {
    using C = ClipMuscleConstant;
    // The root is at {1, 2, 3} and the clip starts at {10, 20, 30}. Keeping the original subtracts
    // the start, as in 2 - 20 = -18, and loop blend holds the start itself, 20. Height from feet
    // adds the lower foot: 2 - 1.7 = 0.3, with the start at 20 - 0.4 = 19.6. Headings work alike:
    // 40 - 100 = -60.
    const struct {
        std::vector<bool C::*> options;
        float4 position;
        float heading;
    } cases[] = {{{}, {1, 2, 3}, 40},
                 {{&C::m_KeepOriginalPositionY}, {1, -18, 3}, 40},
                 {{&C::m_LoopBlendPositionY}, {1, 20, 3}, 40},
                 {{&C::m_KeepOriginalPositionXZ}, {-9, 2, -27}, 40},
                 {{&C::m_LoopBlendPositionXZ}, {10, 2, 30}, 40},
                 {{&C::m_KeepOriginalOrientation}, {1, 2, 3}, -60},
                 {{&C::m_LoopBlendOrientation}, {1, 2, 3}, 100},
                 {{&C::m_LoopBlendOrientation, &C::m_KeepOriginalOrientation}, {1, 2, 3}, 0},
                 {{&C::m_HeightFromFeet}, {1, 0.3f, 3}, 40},
                 {{&C::m_HeightFromFeet, &C::m_KeepOriginalPositionY}, {1, 0.3f - 19.6f, 3}, 40}};
    for (const auto& [options, position, heading] : cases) {
        C clip;
        // Cleared by hand so that only the cases that list this option use it.
        clip.m_KeepOriginalPositionY = false;
        for (const auto option : options) clip.*option = true;
        clip.m_StartX = {{10, 20, 30}, Turn(kAxisY, 100)};
        clip.m_RightFootStartX.t.y = -0.4f;
        clip.m_Level = 0.5f;
        clip.m_OrientationOffsetY = 20;
        const xform frame = HumanMotionFrame(clip, {{1, 2, 3}, Turn(kAxisY, 40)}, {{0, -1.7f, 0}}, {{0, -1.3f, 0}});
        // The level and the orientation offset are added in every case, whichever options are set.
        EXPECT_TRUE(IsNear(frame, {position + kAxisY * 0.5f, Turn(kAxisY, heading + 20)}));
    }
}

class GenericRootMotion : public Playing {
protected:
    /// The cart rolls 2 forwards and bobs up by 1 in each cycle; only the first is motion.
    static MuscleClipBuilder Rolling() {
        MuscleClipBuilder clip;
        clip.Loop().Position("Frame/Cart", Ramp<Vector3f>({}, {0, 1, 2}));
        return clip.Motion(Ramp<Vector3f>({}, {0, 0, 2}), ConstantCurve(Quaternionf()));
    }
    const BuiltAvatar rig = BuildGenericAvatar({{"Frame", {.t = {5, 0, 0}}}, {"Frame/Cart", {}}}, "Frame/Cart");
};

TEST_F(GenericRootMotion, ContinuesAcrossTheLoopAndLeavesTheBone) {
    for (const float speed : {1.f, -1.f}) {
        // The avatar faces along X from the start, so motion along the clip's Z must show up in X.
        // Nine steps of 0.3 seconds are 2.7 cycles of 2 units, which makes 5.4. The bone keeps
        // only the bobbing: 0.7 of a cycle forwards, or 0.3 when played backwards.
        StartClip(Rolling(), &rig, {.speed = speed}).memory->m_AvatarX.q = Turn(kAxisY, 90);
        for (int frame = 0; frame < 9; ++frame) animator->Step(0.3f);
        EXPECT_TRUE(IsNear(animator->memory->m_AvatarX.t, {5.4f * speed, 0, 0}));
        EXPECT_TRUE(IsNear(animator->Local("Frame/Cart").t, {0, speed > 0 ? 0.7f : 0.3f, 0}));
    }
}

TEST_F(GenericRootMotion, LoopBlendClosesOnlyWhatIsNoMotion) {
    MuscleClipBuilder clip = Rolling();
    clip.options.m_LoopBlend = true;
    // The bob at 0.4 seconds is 0.4, and removing 0.4 of the difference between the clip's ends
    // leaves 0. The 0.8 of root motion is not closed.
    StartClip(clip, &rig).Step(0.4f);
    EXPECT_TRUE(IsNear(animator->memory->m_AvatarX.t, {0, 0, 0.8f}));
    EXPECT_TRUE(IsNear(animator->Local("Frame/Cart").t, {}));
}

TEST_F(GenericRootMotion, LaterLayersMoveTheRootOnlyWithClipsAndItsBoneInTheirMask) {
    const auto travel = [&](LayerPlan upper) {
        upper.name = "Upper";
        Start({.layers = {{.states = {{.motion = library.Add(Rolling())}}}, upper}}, &rig).Step(0.25f);
        return animator->memory->m_AvatarX.t.z;
    };
    // In 0.25 seconds the base layer travels 0.5 and this state 1. Without the bone in the mask
    // the base result stands, and at half weight the two mix to 0.75. The additive layer's clip
    // does not exist, so it adds nothing.
    const StatePlan faster{.motion = library.Add(Rolling()), .speed = 2};
    EXPECT_FLOAT_EQ(travel({.states = {faster}}), 0.5f);
    EXPECT_FLOAT_EQ(travel({.states = {faster}, .weight = 0.5f, .transformMask = {"Frame/Cart"}}), 0.75f);
    EXPECT_FLOAT_EQ(travel({.states = {{.motion = Play(99)}}, .additive = true, .transformMask = {"Frame/Cart"}}),
                    0.5f);
}

// ---- humanoid clips

/// The body walks 2 forwards and 1 to the right, rises by 0.2, and lifts the left arm.
MuscleClipBuilder Striding() {
    MuscleClipBuilder clip;
    clip.Loop()
        .Slot(kRootSlots, Ramp(0.f, 1.f))
        .Slot(kRootSlots + 1, Ramp(1.f, 1.2f))
        .Slot(kRootSlots + 2, Ramp(0.f, 2.f));
    clip.Slot(GoalSlots(kLeftFootGoal), Ramp(-0.1f, -0.3f)).Slot(GoalSlots(kRightFootGoal), ConstantCurve(0.5f));
    clip.options.m_LoopBlendPositionY = true;
    return clip.Muscle(kLeftArmDownUp, Ramp(0.f, 1.f)).Slot(kLeftFingerSlots, Ramp(0.f, 1.f));
}

TEST(HumanClips, ExpressThePoseInTheMotionFrame) {
    MuscleClipBuilder withMotionCurves = Striding();
    // These motion curves repeat the horizontal path of the body, so both builders must meet the
    // same expectations.
    withMotionCurves.Motion(Ramp<Vector3f>({}, {1, 0, 2}), ConstantCurve(Quaternionf()));
    for (const MuscleClipBuilder& builder : {Striding(), withMotionCurves}) {
        Sampler sampler(builder);
        // Time 1.25 wraps to 0.25, and the step of 0.35 cycles moves 0.35 sideways and 0.7
        // forwards. The target is the clip's end, 0.75 of a cycle ahead. Foot goals are relative
        // to the body: at 0.9 the left foot is at -0.1 - 0.18 = -0.28, and its height is the
        // body's 1.18.
        sampler.PlayHuman({.time = 1.25f, .previousTime = 0.9f});
        EXPECT_TRUE(IsNear(sampler.motion.m_DX, {{0.35f, 0, 0.7f}}));
        EXPECT_TRUE(IsNear(sampler.motion.m_MotionX, {{0.25f, 0, 0.5f}}));
        EXPECT_TRUE(IsNear(sampler.motion.m_TargetX, {{0.75f, 0, 1.5f}}));
        EXPECT_TRUE(IsNear(sampler.motion.m_PrevLeftFootX, {{-0.28f, 1.18f, 0}}));
        EXPECT_TRUE(IsNear(sampler.pose.m_RootX, {{0, 1.05f, 0}}));
        EXPECT_TRUE(IsNear(sampler.pose.m_GoalArray[kLeftFootGoal].m_X, {{-0.15f, 1.05f, 0}}));

        // A step by more than half of the clip counts as a backward one across the loop.
        sampler.PlayHuman({.time = 0.75f, .previousTime = 0.125f});
        // 0.75 - 0.125 = 0.625 is over one half, so it is taken as 0.625 - 1 = -0.375.
        EXPECT_NEAR(sampler.motion.m_DX.t.x, -0.375f, 1e-5);
    }
}

TEST(HumanClips, LoopBlendJoinsTheEndsAndCarriesTargetsAcrossCycles) {
    Sampler sampler(Striding());
    const ClipMuscleInput input{.time = 0.6f, .previousTime = 0.5f, .targetIndex = kMatchFirstGoal, .targetTime = 2.8f};
    sampler.PlayHuman(input);
    // Without loop blend the target wraps to 0.8 and its whole cycles are dropped: the body moves
    // on by 0.8 - 0.6 = 0.2, and the foot is at -0.1 - 0.16 = -0.26 beside it.
    EXPECT_TRUE(IsNear(sampler.motion.m_TargetX, {{0.2f - 0.26f, 1.16f, 0.4f}}));

    sampler.clip.m_LoopBlend = true;
    sampler.PlayHuman(input);
    // With loop blend the cycles count, so the body travels 2.8 - 0.6 = 2.2 of them. Feet, height
    // and muscles are linear ramps, which the blend flattens to their starting values.
    EXPECT_TRUE(IsNear(sampler.motion.m_TargetX, {{2.2f - 0.1f, 1, 4.4f}}));
    EXPECT_TRUE(IsNear(sampler.motion.m_DX, {{0.1f, 0, 0.2f}}));
    EXPECT_TRUE(IsNear(sampler.motion.m_PrevLeftFootX, {{-0.1f, 1, 0}}));
    EXPECT_TRUE(IsNear(sampler.pose.m_GoalArray[kLeftFootGoal].m_X, {{-0.1f, 1, 0}}));
    EXPECT_NEAR(sampler.pose.m_DoFArray[kLeftArmDownUp], 0, 1e-6);
    EXPECT_NEAR(sampler.pose.m_LeftHandPose.m_DoFArray[0], 0, 1e-6);
}

TEST(HumanClips, MirrorEverythingButTheMotionFrame) {
    Sampler sampler(Striding());
    const ClipMuscleInput input{.time = 0.5f, .previousTime = 0.25f, .targetIndex = kMatchFirstGoal, .mirror = true};
    sampler.PlayHuman(input);
    EXPECT_TRUE(IsNear(sampler.motion.m_DX, {{-0.25f, 0, 0.5f}}));
    EXPECT_TRUE(IsNear(sampler.motion.m_MotionX, {{0.5f, 0, 1}}));
    // The right foot's 0.5 becomes -0.5 here, and `kAxisY` used as a quaternion is a half turn
    // about Y.
    EXPECT_TRUE(IsNear(sampler.motion.m_PrevLeftFootX, {{-0.5f, 1.05f, 0}, kAxisY}));
    EXPECT_TRUE(IsNear(sampler.motion.m_TargetX, {{-1, 1.2f, 1}, kAxisY})); // from the right foot's curves
    EXPECT_FLOAT_EQ(sampler.pose.m_DoFArray[kRightArmDownUp], 0.5f);
    EXPECT_FLOAT_EQ(sampler.pose.m_RightHandPose.m_DoFArray[0], 0.5f);

    sampler.clip.m_Mirror = true; // mirrored twice: as it was
    sampler.PlayHuman(input);
    EXPECT_FLOAT_EQ(sampler.pose.m_DoFArray[kLeftArmDownUp], 0.5f);
}

} // namespace
