/*
 * Starts small controllers, evaluates them for chosen lengths of time and checks the resulting
 * weights, state times, parameters and bone positions. Motions mostly hold or ramp a single
 * number, so the value read back shows how far a fade has gone. `Evaluate` takes seconds while
 * state times count cycles, so expectations divide by the state's length. A fade started by a
 * parameter makes no progress in the evaluation that starts it, which is why many tests evaluate
 * once more; one started by an exit time carries the surplus over.
 */
#include "Runtime/Kinetra/Controllers/Conditions.h"
#include "Tests/Kinetra/Support.h"
#include <gmock/gmock.h>

namespace {
using testing::FloatNear;
using testing::Pointwise;

// ---- blend trees

class BlendTrees : public Playing {
protected:
    /// Returns the weights by leaf slot.
    std::vector<float> Weigh(const MotionPlan& tree, Vector2f at) {
        Start({.parameters = {FloatParameter("X", at.x), FloatParameter("Y", at.y), IntParameter("Int")},
               .layers = {{.states = {{.motion = tree}}}}})
            .Evaluate(0);
        // Leaves that the tree gives no entry in `clipInfos` keep the weight 0 from this
        // initialization.
        std::vector<float> weights(controller.clips.size());
        const ControllerWorkspace& workspace = *animator->workspace->controllerWorkspace;
        for (const ClipInfo& info : std::span(workspace.clipInfos, workspace.clipInfoCount))
            weights[info.clipID] = info.weight;
        return weights;
    }
    MotionPlan Line(const std::vector<float>& thresholds, const char* parameter = "X") {
        std::vector<std::pair<float, MotionPlan>> children;
        // Every child plays the same clip, yet each has a leaf slot of its own, so the weights can
        // still be told apart.
        for (const float threshold : thresholds) children.emplace_back(threshold, clip);
        return Blend1D(parameter, children);
    }
    MotionPlan Plane(BlendType type, const std::vector<Vector2f>& positions) {
        std::vector<std::pair<Vector2f, MotionPlan>> children;
        for (const Vector2f position : positions) children.emplace_back(position, clip);
        return Blend2D(type, "X", "Y", children);
    }
    const MotionPlan clip = Holding(0);
};

TEST_F(BlendTrees, WeighTheirChildren) {
    using enum BlendType;
    // `star` is `ring` with a child in the centre. The centre takes the weight left over near the
    // origin; without it, `ring` has to spread that weight over its children.
    const std::vector<Vector2f> ring = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    const std::vector<Vector2f> star = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {0, 0}};
    // In one dimension the two neighbours share by distance: at 2 between 1 and 3 each gets 0.5.
    // Inputs beyond the ends hold the end child, the later of two equal thresholds wins, and NAN
    // picks the first child. A parameter that is not a float, or an unknown blend type, gives
    // equal shares.
    const struct {
        MotionPlan tree;
        // For the simple directional `ring` at {0.25, 0}, 0.25 goes to the first child and the
        // other 0.75 is split in four, giving 0.4375 and three times 0.1875. For the three
        // cartesian children at {0.5, 0.5}, the raw weights 0.75, 0.25 and 0.25 are divided by
        // their sum 1.25, giving 0.6, 0.2 and 0.2.
        Vector2f at;
        // Slots follow the tree, not the order of writing: in the nested case the outer tree's own
        // clip comes first with 0.2, and the inner children share the remaining 0.8.
        std::vector<float> weights;
    } cases[] = {
        {Line({0, 1}), {0.25f}, {0.75f, 0.25f}},
        {Line({0, 1}), {-3}, {1, 0}},
        {Line({0, 1, 3}), {2}, {0, 0.5f, 0.5f}},
        {Line({5}), {0}, {1}},
        {Line({0, 1, 1, 2}), {1}, {0, 0, 1, 0}},
        {Line({0, 1}), {NAN}, {1, 0}},
        {Line({0, 1, 2, 3}, "Int"), {}, {0.25f, 0.25f, 0.25f, 0.25f}},
        {Plane(SimpleDirectional, star), {0.5f, 0.5f}, {0.5f, 0.5f, 0, 0, 0}},
        {Plane(SimpleDirectional, star), {2, 0}, {1, 0, 0, 0, 0}},
        {Plane(SimpleDirectional, star), {0, 0}, {0, 0, 0, 0, 1}},
        {Plane(SimpleDirectional, ring), {0.25f, 0}, {0.4375f, 0.1875f, 0.1875f, 0.1875f}},
        {Plane(SimpleDirectional, {{0, 0}, {0, 0}}), {1, 0}, {0, 0}},
        {Plane(SimpleDirectional, {{1, 0}, {-1, 0}}), {0.5f, 0.5f}, {0.5f, 0.5f}},
        {Plane(FreeformDirectional, star), {0, 1}, {0, 1, 0, 0, 0}},
        {Plane(FreeformDirectional, star), {0, 0}, {0, 0, 0, 0, 1}},
        {Plane(FreeformDirectional, star), {0.25f, 0}, {0.25f, 0, 0, 0, 0.75f}},
        {Plane(FreeformDirectional, ring), {0.8660254f, 0.5f}, {2 / 3.f, 1 / 3.f, 0, 0}}, // weights go by the angle
        {Plane(FreeformDirectional, {{0, 1}, {0, 3}}), {0, 1.5f}, {0.75f, 0.25f}},
        {Plane(FreeformDirectional, {{1, 1}}), {3, 0}, {1}},
        {Plane(FreeformCartesian, {{0, 0}, {2, 0}, {0, 2}}), {0.5f, 0}, {0.75f, 0.25f, 0}},
        {Plane(FreeformCartesian, {{0, 0}, {2, 0}, {0, 2}}), {0.5f, 0.5f}, {0.6f, 0.2f, 0.2f}},
        {Plane(FreeformCartesian, {{1, 1}}), {3, 0}, {1}},
        {Plane(BlendType(9), {{1, 1}, {2, 2}}), {1, 1}, {0.5f, 0.5f}},
        {Blend1D("Y", {{0, Line({0, 1})}, {1, clip}}), {0.5f, 0.2f}, {0.2f, 0.4f, 0.4f}},
    };
    for (const auto& [tree, at, weights] : cases)
        EXPECT_THAT(Weigh(tree, at), Pointwise(FloatNear(1e-5f), weights)) << "case " << &at - &cases[0].at;
}

TEST_F(BlendTrees, BlendTheLengthsOfTheirWeightedLeaves) {
    MotionPlan backwards = Holding(30, 2);
    // Speed stretches the length, so 2 seconds at half speed count as 4, and the negative sign
    // plays the clip in reverse.
    backwards.speed = -0.5f;
    Weigh(Blend1D("X", {{0, Holding(10, 7)}, {1, Holding(20, 2)}, {2, backwards}}), {1.5f});
    // At 1.5 the last two children weigh 0.5 each: the length is (2 + 4) / 2 = 3 and the value (20
    // + 30) / 2 = 25. The first child has no weight, so its 7 seconds do not count and the
    // reversed clip is the second entry in `clipInfos`.
    EXPECT_FLOAT_EQ(animator->Machine().m_CurrentStateDuration, 3);
    EXPECT_FLOAT_EQ(animator->Float("Value"), 25);
    EXPECT_TRUE(animator->workspace->controllerWorkspace->clipInfos[1].reverse);
    EXPECT_EQ(animator->set->maxBlendedClips, 4u);
}

// ---- state machines

class StateMachines : public Playing {
protected:
    int Current() const { return int(animator->Machine().m_CurrentStateIndex); }
    // The next state's index has a meaning only during a transition, so -1 stands for none.
    int Next() const { return animator->Machine().m_InTransition ? int(animator->Machine().m_NextStateIndex) : -1; }
    // In cycles of the current state, not seconds, and as a double so that small steps survive at
    // large times.
    double Time() const { return animator->Machine().m_CurrentStatePreviousTime; }
    // A holds 0 for 2 seconds and B holds 10 for 4, so "Value" divided by 10 is the progress of
    // the fade. The target is always B, whatever the given plan says.
    void StartPair(TransitionPlan transition, float speed = 1) {
        transition.to = "B";
        Start(
            {.parameters = {TriggerParameter("Go"), BoolParameter("On", true), IntParameter("Int", 2),
                            FloatParameter("Float", 2)},
             .layers = {{.states = {{.name = "A", .motion = Holding(0, 2), .transitions = {transition}, .speed = speed},
                                    {.name = "B", .motion = Holding(10, 4)}}}}});
    }
};

TEST_F(StateMachines, ConditionsNeedAParameterOfTheirType) {
    // A transition without conditions is never taken, and otherwise all of them must hold.
    // Comparisons are strict, so 2 is not below 2. A condition of the wrong kind fails even where
    // the number would fit, such as `IfEqual` on a float of 2.
    const std::pair<std::vector<ConditionPlan>, bool> cases[] = {{{}, false},
                                                                 {{If("On")}, true},
                                                                 {{If("On"), If("Go")}, false},
                                                                 {{IfNot("Go"), IfAbove("Int", 1.5f)}, true},
                                                                 {{IfBelow("Float", 2)}, false},
                                                                 {{IfBelow("Float", 2.5f), IfEqual("Int", 2)}, true},
                                                                 {{IfNotEqual("Int", 2)}, false},
                                                                 {{IfEqual("Float", 2)}, false},
                                                                 {{If("Float")}, false},
                                                                 {{IfAbove("On", 0)}, false}};
    for (const auto& [conditions, holds] : cases) {
        StartPair({.conditions = conditions});
        animator->Evaluate(0.1f);
        // B has index 1, so the index can be compared with the expected bool.
        EXPECT_EQ(Current(), holds) << "case " << &holds - &cases[0].second;
    }
}

TEST_F(StateMachines, AStateKeepsItsPaceForHours) {
    StartPair({});
    // Ten hours are 18000 cycles. There, neighbouring floats are about 0.002 apart while a frame
    // adds only 1 / 120, so a time kept as a float would drift far beyond the tolerance.
    animator->Evaluate(10 * 60 * 60);
    const double start = Time();
    for (int frame = 0; frame < 600; ++frame) animator->Evaluate(1 / 60.f);
    EXPECT_NEAR(Time() - start, 10 / 2.0, 1e-5); // its cycle takes 2 seconds
}

TEST_F(StateMachines, ExitTimesHoldWheneverTheyArePassed) {
    constexpr float kNever = -1;
    // The step includes `to` but not `from`, so an exit just passed does not fire twice. Exits up
    // to 1 recur in each cycle: 0.02 is met at 1.02 when going from 0.95 to 1.05, with 0.03 to
    // spare. Later exits are met once, so 2.5 is not met at 1.5.
    const struct {
        float exit, from, to, overshoot;
    } cases[] = {{0.75f, 0.7f, 0.8f, 0.05f},
                 {0.75f, 1.7f, 1.8f, 0.05f},
                 {0.75f, 0.75f, 0.8f, kNever},
                 {0.02f, 0.95f, 1.05f, 0.03f},
                 {0.97f, 0.95f, 1.05f, 0.08f},
                 {0.5f, 0.95f, 1.05f, kNever},
                 {1, 0.5f, 1, 0},
                 {0.5f, 0.1f, 1.2f, 0.7f},
                 {0.05f, 0.1f, 1.2f, 0.15f},
                 {2.5f, 1.4f, 1.6f, kNever},
                 {2.5f, 2.4f, 2.6f, 0.1f}};
    for (const auto& [exit, from, to, overshoot] : cases) {
        StartPair({.conditions = {ExitAt(exit)}});
        const auto& transition =
            controller.constant->StateMachine(0).m_StateConstantArray[0]->m_TransitionConstantArray[0];
        // The function takes the later time first. A lone exit time needs no parameters, so none
        // are passed.
        EXPECT_NEAR(EvaluateTransitionConditions(*transition, nullptr, {}, to, from).value_or(kNever), overshoot, 1e-5)
            << exit << " from " << from << " to " << to;
    }
}

TEST_F(StateMachines, OvershootCarriesIntoTheTransitionAndTheNextState) {
    StartPair({.conditions = {ExitAt(0.5f)}, .duration = 0.4f, .offset = 0.25f});
    // The exit lies at 1 second. The fade lasts 0.4 of A's 2 seconds, so the surplus of 0.2 is 0.2
    // / 0.8 = 0.25 of it and the value is 2.5. B begins at its offset and gains 0.2 / 4 = 0.05.
    animator->Evaluate(1.2f); // 0.2 seconds past the exit
    EXPECT_NEAR(animator->Float("Value"), 2.5f, 1e-4);
    EXPECT_NEAR(animator->Machine().m_NextStatePreviousTime, 0.25f + 0.05f, 1e-5);
    animator->Evaluate(0.8f);
    EXPECT_EQ(Current(), 1);
    EXPECT_EQ(Next(), -1);
    // B kept the 0.3 it had reached during the fade and gained 0.8 / 4 = 0.2.
    EXPECT_NEAR(Time(), 0.5f, 1e-5);
    EXPECT_EQ(animator->Float("Value"), 10);
}

TEST_F(StateMachines, OnlyACompletedTransitionConsumesItsTrigger) {
    StartPair({.conditions = {If("Go"), If("On")}, .duration = 0.5f});
    animator->BoolParameter("Go") = true;
    // The fade takes half of A's 2 seconds. The first evaluation only starts it and the second
    // brings it half-way, so the trigger must still be set.
    for (int frame = 0; frame < 2; ++frame) animator->Evaluate(0.5f);
    EXPECT_EQ(Next(), 1);
    EXPECT_TRUE(animator->BoolParameter("Go"));
    animator->Evaluate(0.5f);
    EXPECT_FALSE(animator->BoolParameter("Go"));
    EXPECT_TRUE(animator->BoolParameter("On"));
}

TEST_F(StateMachines, SpeedZeroHoldsTheTimeButNotTheTransitions) {
    StartPair({.conditions = {If("Go")}, .duration = 0.5f}, 0);
    animator->Evaluate(3);
    EXPECT_EQ(Time(), 0);
    animator->BoolParameter("Go") = true;
    // One evaluation starts the fade and the other two cover its 0.5 seconds, during which B
    // advances by 0.5 / 4 = 0.125 although A stands still.
    for (int frame = 0; frame < 3; ++frame) animator->Evaluate(0.25f);
    EXPECT_EQ(Current(), 1);
    EXPECT_FLOAT_EQ(Time(), 0.125f);

    // A clip with no speed must hold the state's time just as a state with no speed does.
    MotionPlan still = Holding(0);
    still.speed = 0;
    Start({.layers = {{.states = {{.motion = still}}}}}).Evaluate(3);
    EXPECT_EQ(Time(), 0);
}

TEST_F(StateMachines, TransitionsInterruptByPriority) {
    // In order: two from any state, then two of the state's own. Transition i leads to state i + 1.
    for (const bool canBeInterrupted : {false, true})
        for (int running = 0; running < 4; ++running)
            for (int later = 0; later < 4; ++later) {
                // Each transition lasts a whole cycle, so the first is still running when the wish
                // changes.
                const auto to = [&](int i) -> TransitionPlan {
                    return {std::to_string(i), {IfEqual("Wish", i)}, 1, 0, canBeInterrupted};
                };
                Start({.parameters = {IntParameter("Wish", running)},
                       .layers = {
                           {.states = {{.name = "Start", .transitions = {to(2), to(3)}}, {"0"}, {"1"}, {"2"}, {"3"}},
                            .anyStateTransitions = {to(0), to(1)}}}});
                animator->Evaluate(0.1f);
                animator->IntParameter("Wish") = later;
                animator->Evaluate(0.1f);
                // Only a transition that comes earlier in the order may interrupt. With 2 running,
                // a wish for 0 or 1 takes over and a wish for 3 waits. Asking again for the
                // running one does not restart it.
                const bool interrupts = canBeInterrupted && later < running;
                EXPECT_EQ(Next() - 1, interrupts ? later : running);
                EXPECT_EQ(animator->Machine().m_InInterruptedTransition, interrupts);
            }
}

TEST_F(StateMachines, GotoJumpsFadesOrSetsTheTime) {
    StartPair({});
    // An empty name means the current state. The time is set as given, and the evaluation that
    // applies it adds nothing to it.
    animator->Goto(0, "", 0.75f);
    animator->Evaluate(0.2f);
    EXPECT_EQ(Time(), 0.75f);
    animator->Goto(0, "Base Layer.B", 0.5f);
    animator->Evaluate(0.4f);
    EXPECT_EQ(Current(), 1);
    // A jump to another state does advance in the same evaluation: 0.5 + 0.4 / 4 = 0.6.
    EXPECT_FLOAT_EQ(Time(), 0.6f);
    animator->Goto(0, "A", 0, 0.5f);
    animator->Evaluate(1);
    // The fade lasts 0.5 of B's 4 seconds, so 1 second is half of it.
    EXPECT_FLOAT_EQ(animator->Float("Value"), 5);

    // Start times that are not finite must not reach the output. Going to B without a duration
    // also ends the fade still running from above, so the value is B's alone.
    for (const float wild : {NAN, INFINITY, -INFINITY}) {
        animator->Goto(0, "B", wild);
        animator->Evaluate(0.1f);
        EXPECT_EQ(animator->Float("Value"), 10);
    }
}

// ---- layers

class Layers : public Playing {
protected:
    MotionPlan Placing(const char* path, float x) {
        // Both ends of the ramp are equal, so the bone stays at x for the whole clip.
        return library.Add(MuscleClipBuilder().Position(path, Ramp<Vector3f>({x, 0, 0}, {x, 0, 0})));
    }
    // The default positions differ from the clips' values, so a result shows whether a bone came
    // from a clip or from its default.
    const BuiltAvatar rig = BuildGenericAvatar({{"A", {.t = {100, 0, 0}}}, {"B", {.t = {200, 0, 0}}}});
};

TEST_F(Layers, OverrideFromTheDefaultsAndObeyTheirMasks) {
    MuscleClipBuilder both;
    both.Position("A", ConstantCurve<Vector3f>({20, 0, 0})).Position("B", ConstantCurve<Vector3f>({40, 0, 0}));
    Start({.layers = {{.states = {{.motion = Placing("A", 10)}}},
                      {.name = "Half", .states = {{.motion = library.Add(both)}}, .weight = 0.5f}}},
          &rig)
        .Evaluate(0);
    // A mixes 10 and 20 equally. The base layer does not animate B, so the upper layer blends from
    // the default: (200 + 40) / 2 = 120.
    EXPECT_EQ(animator->Local("A").t.x, 15);
    EXPECT_EQ(animator->Local("B").t.x, 120);

    Start({.layers = {{.states = {{.motion = library.Add(both)}}, .transformMask = {"B"}}}}, &rig).Evaluate(0);
    // A is outside the mask and keeps its default although the clip animates it.
    EXPECT_EQ(animator->Local("A").t.x, 100);
    EXPECT_EQ(animator->Local("B").t.x, 40);
}

TEST_F(Layers, AdditiveOnesAddTheDifferenceFromTheClipsStart) {
    const auto turned = [](float degrees) { return ToQuaternion(Turn(kAxisY, degrees)); };
    MuscleClipBuilder sway;
    // No curve starts at a neutral value, so adding the values themselves instead of their change
    // would show.
    sway.Position("A", Ramp<Vector3f>({5, 0, 0}, {9, 0, 0})).Scale("A", Ramp<Vector3f>({2, 2, 2}, {4, 2, 2}));
    sway.Rotation("A", Ramp(turned(30), turned(70)));
    Start({.parameters = {FloatParameter("X")},
           .layers = {{.states = {{.motion = Placing("A", 10)}}},
                      {.name = "Added",
                       .states = {{.motion = Blend1D("X", {{0, library.Add(sway)}, {1, Placing("B", 3)}})}},
                       .additive = true}}},
          &rig)
        .Evaluate(1);
    // Over the clip the position gains 4, the rotation 40 degrees and the X scale 2, which are
    // added to 10, no turn and 1.
    EXPECT_TRUE(IsNear(animator->Local("A"), {{14, 0, 0}, Turn(kAxisY, 40), {3, 1, 1, 2}}));

    animator->FloatParameter("X") = 0.5f; // the other clip does not animate A, and adds nothing to it
    animator->Evaluate(0);
    EXPECT_TRUE(IsNear(animator->Local("A"), {{12, 0, 0}, Turn(kAxisY, 20), {2, 1, 1, 1.5f}}));
    // `Placing` never moves, so its difference from the start is nothing and B keeps its default.
    EXPECT_EQ(animator->Local("B").t.x, 200);
}

TEST_F(Layers, SyncedOnesFollowTheStatesAndMayShareTheTiming) {
    for (const bool affectsTiming : {false, true}) {
        Start({.layers = {{.states = {{"A", Holding(0, 2), {{"B", {ExitAt(0.5f)}, 0.5f}}}, {"B", Holding(0, 2)}}},
                          {.name = "Synced",
                           .states = {{"A", Holding(40, 6)}},
                           .weight = 0.25f,
                           .syncedTo = "Base Layer",
                           .affectsTiming = affectsTiming}}})
            .Evaluate(0);
        // With shared timing the layer's weight mixes the lengths: 2 + (6 - 2) * 0.25 = 3. The
        // value is 40 * 0.25 = 10 either way.
        const float duration = affectsTiming ? 3 : 2;
        EXPECT_EQ(animator->Machine().m_CurrentStateDuration, duration);
        EXPECT_EQ(animator->Float("Value"), 10);
        // The exit is at half a cycle and the fade takes another half, so 0.75 of a cycle is its
        // middle. The synced layer has nothing to play in B, so its contribution falls from 10 to
        // 5.
        animator->Evaluate(0.75f * duration); // half-way to a state without a motion of its own
        EXPECT_FLOAT_EQ(animator->Float("Value"), 5);
    }
}

TEST_F(Layers, AnInterruptedTransitionBlendsOnFromWhereItWas) {
    for (const float interruptAt : {0.f, 0.5f}) { // at 0 a single clip plays, straight into the output
        // "Other" comes before "To" because only an earlier transition can interrupt a later one.
        Start({.parameters = {BoolParameter("Turn")},
               .layers = {{.states = {{"From",
                                       Placing("A", 10),
                                       {{"Other", {If("Turn")}, 1}, {"To", {IfNot("Turn")}, 1, 0, true}}},
                                      {"To", interruptAt ? Placing("A", 30) : MotionPlan()},
                                      {"Other", Placing("B", 0)}}}}},
              &rig)
            .Evaluate(0);
        animator->Evaluate(interruptAt);
        const float x = animator->Local("A").t.x;
        EXPECT_EQ(x, interruptAt ? 20 : 10);

        animator->BoolParameter("Turn") = true;
        animator->Evaluate(0.1f);
        // The evaluation that interrupts shows the pose as it was, without a jump and without
        // progress.
        EXPECT_EQ(animator->Local("A").t.x, x);
        EXPECT_EQ(animator->Local("B").t.x, 200);
        animator->Evaluate(0.5f);
        // "Other" does not animate A, so A fades from the kept pose to its default of 100, while B
        // fades from its default of 200 to 0.
        EXPECT_EQ(animator->Local("A").t.x, (x + 100) / 2);
        EXPECT_EQ(animator->Local("B").t.x, 100);
    }
}

TEST_F(Layers, AnInterruptedTransitionKeepsUpWithAMovingPose) {
    MuscleClipBuilder slide;
    slide.Position("A", Ramp<Vector3f>({0, 0, 0}, {80, 0, 0}));
    Start({.parameters = {IntParameter("Turn")},
           .layers = {{.states = {{"From",
                                   Placing("A", 10),
                                   {{"Last", {IfEqual("Turn", 2)}, 1, 0, true},
                                    {"Slide", {IfEqual("Turn", 1)}, 1, 0, true},
                                    {"To", {IfEqual("Turn", 0)}, 1, 0, true}}},
                                  {"To", Placing("A", 30)},
                                  {"Slide", library.Add(slide)},
                                  {"Last", library.Add(slide)}}}}},
          &rig)
        .Evaluate(0);
    // "To" is half-way in, so the first interruption starts from (10 + 30) / 2 = 20.
    animator->Evaluate(0.5f);
    for (const int turn : {1, 2}) { // the second interrupts the first
        const float interrupted = animator->Local("A").t.x;
        animator->IntParameter("Turn") = turn;
        // Starts the new transition without moving time, so the steps below add up to its progress
        // exactly.
        animator->Evaluate(0);
        for (int frame = 1; frame <= 6; ++frame) {
            animator->Evaluate(0.125f);
            const float progress = 0.125f * float(frame);
            // The pose at the interruption stays fixed as the source while the target moves on.
            // After six steps the first round is at lerp(20, 60, 0.75) = 50, still unfinished, and
            // the second starts from there.
            EXPECT_FLOAT_EQ(animator->Local("A").t.x, std::lerp(interrupted, 80 * progress, progress)) << turn;
        }
    }
}

TEST_F(Layers, AnInterruptedFadeGoesOnFromWhereItWas) {
    // The upper layer either goes on to another clip, ending at 50, or to an empty state, which
    // uncovers the base layer's 10.
    const std::pair<MotionPlan, float> cases[] = {{Placing("A", 50), 50}, {{}, 10}};
    for (const bool fadesOut : {true, false})
        for (const auto& [next, end] : cases) {
            Start({.parameters = {BoolParameter("Turn")},
                   .layers = {{.states = {{.motion = Placing("A", 10)}}},
                              {.name = "Upper",
                               .states = {{"From",
                                           fadesOut ? Placing("A", 30) : MotionPlan(),
                                           {{"Other", {If("Turn")}, 1}, {"To", {IfNot("Turn")}, 1, 0, true}}},
                                          {"To", fadesOut ? MotionPlan() : Placing("A", 30)},
                                          {"Other", next}}}}},
                  &rig)
                .Evaluate(0);
            animator->Evaluate(0.75f);
            // At 0.75 of the first fade, 30 going to 10 has reached 15, and 10 going to 30 has
            // reached 25.
            const float interrupted = fadesOut ? 15 : 25;
            EXPECT_FLOAT_EQ(animator->Local("A").t.x, interrupted);

            animator->BoolParameter("Turn") = true;
            for (const float progress : {0.f, 0.25f, 0.5f, 1.f}) {
                // Turns the listed progress into steps of 0, 0.25, 0.25 and 0.5, whose sums are
                // the listed values. The step of 0 starts the interrupting fade.
                animator->Evaluate(progress > 0.25f ? progress / 2 : progress);
                EXPECT_FLOAT_EQ(animator->Local("A").t.x, std::lerp(interrupted, end, progress)) << progress;
            }
        }
}

TEST_F(Layers, AnInterruptedStateDoesNotShowAgainAtTheEnd) {
    Start({.parameters = {BoolParameter("Turn")},
           .layers = {{.states = {{"From",
                                   Placing("A", 10),
                                   {{"Empty", {If("Turn")}, 1}, {"To", {IfNot("Turn")}, 1, 0, true}}},
                                  {"To", Placing("A", 30)},
                                  {"Empty"}}}}},
          &rig)
        .Evaluate(0);
    animator->BoolParameter("Turn") = true;
    // The first evaluation only starts the fade, so 10 remains. The last value matters most: once
    // the fade is complete, the kept pose must be gone.
    for (const float x : {10, 55, 100}) { // fades to the default, 100, in two steps
        animator->Evaluate(0.5f);
        EXPECT_FLOAT_EQ(animator->Local("A").t.x, x);
    }
}

TEST_F(Layers, WhatOnlyOneOfTwoStatesAnimatesFadesFromTheLayerBelow) {
    MuscleClipBuilder walk;
    walk.Position("A", ConstantCurve<Vector3f>({10, 0, 0})).Position("B", ConstantCurve<Vector3f>({20, 0, 0}));
    Start(
        {.parameters = {BoolParameter("Bite")},
         .layers = {{.states = {{.motion = library.Add(walk)}}},
                    {.name = "Upper",
                     .states = {{"Roar", Placing("A", 50), {{"Bite", {If("Bite")}, 1}}}, {"Bite", Placing("B", 60)}}}}},
        &rig)
        .Evaluate(0);
    EXPECT_FLOAT_EQ(animator->Local("A").t.x, 50);
    EXPECT_FLOAT_EQ(animator->Local("B").t.x, 20);
    animator->BoolParameter("Bite") = true;
    animator->Evaluate(0);
    for (const float progress : {0.f, 0.25f, 0.75f, 1.f}) {
        SCOPED_TRACE(progress);
        // "Bite" does not animate A, so A goes back to the base layer's 10 and not to the rig's
        // default of 100. B likewise starts from the base layer's 20.
        EXPECT_FLOAT_EQ(animator->Local("A").t.x, std::lerp(50, 10, progress));
        EXPECT_FLOAT_EQ(animator->Local("B").t.x, std::lerp(20, 60, progress));
        // These steps lead from one listed progress to the next: 0.25, then 0.5, then 0.25.
        animator->Evaluate(progress < 0.25f || progress > 0.5f ? 0.25f : 0.5f);
    }
}

TEST_F(Layers, MissingClipsAreSkipped) {
    Start({.parameters = {FloatParameter("X", 0.75f)},
           .layers = {{.states = {{.motion = Blend1D("X", {{0, Placing("A", 0)}, {1, Play(99)}})}}}}},
          &rig)
        .Evaluate(0);
    // The missing clip's share of 0.75 is filled by the default of 100, and the remaining 0.25
    // goes to the clip that holds 0.
    EXPECT_EQ(animator->Local("A").t.x, 75);
}

TEST_F(Layers, CurvesDriveParametersAndChooseReferences) {
    MuscleClipBuilder clip;
    clip.Parameter("Driven", Ramp(0.f, 8.f)).References({}, {{0, 71}, {0.5f, 72}});
    Start({.parameters = {FloatParameter("Other"), FloatParameter("Driven")},
           .layers = {{.states = {{.motion = library.Add(clip)}}}}});
    // This refers to the output itself, so it shows the result of each later evaluation without
    // being fetched again.
    const int32_t& reference = animator->output->dynamicValues->m_IntValues[0];
    animator->Evaluate(0.25f);
    EXPECT_FLOAT_EQ(animator->FloatParameter("Driven"), 2);
    EXPECT_EQ(reference, 71);
    // The time is now 0.75, past the key at 0.5, and the value steps without mixing the two
    // references.
    animator->Evaluate(0.5f);
    EXPECT_EQ(reference, 72);

    auto& remap = animator->set->clips[0].bindings.intRemap;
    // The shortened table no longer covers the second reference, which is still the one chosen at
    // this time, so the lookup yields 0.
    remap = remap.first(sizeof(int32_t));
    animator->Evaluate(0);
    EXPECT_EQ(reference, 0);
}

} // namespace
