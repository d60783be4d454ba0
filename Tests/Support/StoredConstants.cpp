/*
 * Builds an example animation that uses many features of the runtime, and plays stored controllers
 * and avatars against it. The example has a human and a generic avatar, two clips and a controller
 * with three layers. The TryStored functions read a constant, return false if a fault is found,
 * and otherwise step a RuntimeAnimator through changing parameters.
 */
#include "Tests/Support/StoredConstants.h"
#include "Packer/Animation/HumanMotion.h"
#include <algorithm>

using namespace kinetra;

static MuscleClipBuilder MakeExampleClip(const Human& actor, float speed) {
    MuscleClipBuilder clip;
    clip.Loop().options.m_LoopBlend = true;
    clip.Position("Base/Mast", LinearCurve<Vector3f>({{0, {}}, {1, {0, 0, speed}}}));
    // The middle key is a unit quaternion: 0.36 + 0.64 = 1.
    clip.Rotation("Base/Mast/Boom", SmoothCurve<Quaternionf>({{0, {}}, {0.5f, {0, 0.6f, 0, 0.8f}}, {1, {}}}));
    clip.Scale("Base", ConstantCurve(Vector3f{1, 1, 1}));
    // The controller has a parameter of this name, so the curve is linked to it.
    clip.Parameter("Driven", LinearCurve<float>({{0, 0}, {1, speed}}));
    clip.References({}, {{0, 7}, {0.5f, 8}});
    // Only the faster clip gets motion curves, so the blend trees mix clips with and without them.
    if (speed > 1) clip.Motion(LinearCurve<Vector3f>({{0, {}}, {1, {0, 0, speed}}}), ConstantCurve(Quaternionf()));
    clip.sampleRate = 2;
    RecordHumanMotion(clip, actor, 1, [=](float time) {
        // At speed 2, half a second in, the hips are at z = 1 and the arm's muscle is at 0.5.
        Stance stance{.hips = {.t = {0, 0.9f, speed * time}}};
        stance.muscles[kLeftArmDownUp] = time;
        return stance;
    });
    return clip;
}

ExampleAnimation::ExampleAnimation() {
    Rig body = MakeHumanoidRig();
    // A copy of the path, since push_back may move the bones in memory.
    const std::string hand =
        std::ranges::find_if(body, [](auto& bone) { return bone.path.ends_with("LeftHand"); })->path;
    body.push_back({hand + "/Left Index Proximal", {.t = {-0.1f, 0, 0}}});
    human = BuildHumanoidAvatar(body);
    crane = BuildGenericAvatar({{"Base", {}}, {"Base/Mast", {}}, {"Base/Mast/Boom", {.t = {0, 4, 0}}}}, "Base/Mast");

    const MotionPlan slow = library.Add(MakeExampleClip(*human.constant->m_Human, 1));
    const MotionPlan fast = library.Add(MakeExampleClip(*human.constant->m_Human, 2));
    const auto plane = [&](BlendType type) {
        return Blend2D(type, "X", "Y", {{{0, 0}, slow}, {{1, 0}, fast}, {{0, 1}, slow}});
    };
    // X chooses between the planes and is also a coordinate within each: at 0.25, the first two
    // planes have equal weight.
    const MotionPlan tree = Blend1D("X", {{0, plane(BlendType::SimpleDirectional)},
                                          {0.5f, plane(BlendType::FreeformDirectional)},
                                          {1, plane(BlendType::FreeformCartesian)}});
    controller = BuildController(
        {.parameters = {FloatParameter("X"), FloatParameter("Y"), FloatParameter("Driven"), IntParameter("Count"),
                        TriggerParameter("Go")},
         .layers = {{.states = {{.name = "Move",
                                 .motion = tree,
                                 .transitions = {{"Rest", {ExitAt(0.3f), IfAbove("X", 0)}, 1, 0, true}},
                                 .footIK = true},
                                {.name = "Rest", .motion = slow, .mirror = true}},
                     .anyStateTransitions = {{"Move", {If("Go"), IfEqual("Count", 3)}, 0.3f, 0, false, true}}},
                    {.name = "Synced",
                     .states = {{.name = "Rest", .motion = fast}},
                     .weight = 0.5f,
                     .transformMask = {"Base/Mast"},
                     .syncedTo = "Base Layer",
                     .affectsTiming = true},
                    {.name = "Added", .states = {{.name = "Sway", .motion = slow}}, .additive = true}}});
    // Points into the library's clips, so the library must live as long as these are used.
    clips = library.BySlot(controller);
}

void PlayEverything(RuntimeAnimator& animator) {
    const ValueArray& parameters = *animator.memory->m_ControllerMemory->m_Values;
    animator.input->stabilizeFeet = true;
    for (int frame = 0; frame < 6; ++frame) {
        // X goes from 0 to 1 in steps of 0.2 and so crosses the whole range of the outer blend
        // tree.
        std::ranges::fill(parameters.Floats(), 0.2f * float(frame));
        std::ranges::fill(parameters.Ints(), frame);
        // True in odd frames. In frame 3, Go is set while Count is 3, which meets both conditions
        // of the transition from any state.
        std::ranges::fill(parameters.Bools(), frame % 2);
        animator.input->targetIndex = frame;
        animator.input->targetTime = 0.5f * float(frame);
        animator.Evaluate(0.25f);
        animator.Retarget();
        // Goals and weights are set between Retarget and FinishPose, which runs the IK that uses
        // them. Without a human pose there are none to set.
        if (HumanPose* pose = animator.output->humanPose) {
            pose->m_LookAtWeight = float4All(0.5f);
            for (HumanGoal& goal : pose->m_GoalArray) goal.m_WeightT = goal.m_WeightR = 0.7f;
        }
        animator.FinishPose();
    }
}

void PlayEverything(const ControllerConstant& controller, std::span<const BuiltMuscleClip* const> clips,
                    const AvatarConstant& avatar) {
    RuntimeAnimator animator(controller, clips, &avatar);
    PlayEverything(animator);
}

bool TryStoredController(std::span<const uint8_t> bytes, const ExampleAnimation& example) {
    const auto controller = ReadConstant<ControllerConstant>(bytes);
    if (FindFault(*controller)) return false;
    // Played on both avatars, as a human and a generic one take different paths through the
    // runtime.
    PlayEverything(*controller, example.clips, *example.human.constant);
    PlayEverything(*controller, example.clips, *example.crane.constant);
    return true;
}

bool TryStoredAvatar(std::span<const uint8_t> bytes, const ExampleAnimation& example) {
    auto avatar = ReadConstant<AvatarConstant>(bytes);
    // The repair comes first, so that FindFault judges the avatar as it will be played. If the
    // repair fails, the avatar is rejected without that check.
    if (!RepairHumanIndexArrays(*avatar, avatar.GetAllocator()) || FindFault(*avatar)) return false;
    PlayEverything(*example.controller.constant, example.clips, *avatar);
    return true;
}
