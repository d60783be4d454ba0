// Whole frames of both kinds of animation, down to the transforms.
#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Threads/JobScheduler.h"
#include "Tests/Support/AnimationWorld.h"

namespace {
// Five limbs of twelve bones make the 60 bones that both benchmarks animate.
constexpr int kLimbs = 5, kBonesPerLimb = 12, kKeyCount = 16;
constexpr float kLength = 2, kDeltaTime = 1 / 60.f;

// Holds the main thread's memory for one benchmark run. Both benchmarks declare it before the
// AnimationWorld, so the world is destroyed first, while that memory still exists.
struct PlayersMemory {
    PlayersMemory() { InitializeMainThreadMemory(); }
    ~PlayersMemory() { ShutdownMainThreadMemory(); }
};

// Builds each limb as one chain, in which a bone's path extends its parent's, so parents come
// before children. The inner loop ends on the size of the whole rig: limb 1 fills entries 12 to
// 23, from "Limb 1" down to the same name with eleven "/Bone" behind it.
Rig MakeRig() {
    Rig rig;
    for (int limb = 0; limb < kLimbs; ++limb)
        for (std::string path = "Limb " + std::to_string(limb); int(rig.size()) < (limb + 1) * kBonesPerLimb;
             path += "/Bone")
            rig.push_back({path, {}});
    return rig;
}

/// Adds a position curve and a rotation curve for each bone.
template <class Builder> Builder AddCurves(Builder clip, const Rig& rig, float phase) {
    // The builder came in by value, so a caller can pass the same empty builder for several clips.
    for (const RigBone& bone : rig) {
        TimedValues<Vector3f> positions;
        TimedValues<Quaternionf> rotations;
        for (int key = 0; key < kKeyCount; ++key) {
            // Dividing by kKeyCount - 1 puts the last of the 16 keys exactly on the clip's end:
            // key 15 gives 2 * 15 / 15 = 2. The phase runs on across keys and bones, so the bones
            // do not share one motion.
            const float time = kLength * float(key) / (kKeyCount - 1), swing = std::sin(phase += 0.7f);
            positions.push_back({time, {swing, 1 - swing, 0.5f * swing}});
            rotations.push_back({time, EulerToQuaternion({swing, 0.3f * swing, -swing})});
        }
        clip.Position(bone.path, SmoothCurve(positions)).Rotation(bone.path, SmoothCurve(rotations));
    }
    return clip;
}

/// The baseline evaluates the same curves and blends them into an array.
void LegacyBlendOfTwoClips(benchmark::State& state) {
    // At 1/60 second a frame this is ten seconds, or five passes through the two-second clips.
    constexpr int kFrames = 600;
    const PlayersMemory memory;
    AnimationWorld world;
    const Rig rig = MakeRig();
    const LegacyClipBuilder looping(AnimationWrapMode::Loop);
    Animation& animation = world.AddAnimation(
        world.PlaceRigged(rig), {AddCurves(looping, rig, 0).Build("Walk"), AddCurves(looping, rig, 1).Build("Run")});
    // Two enabled states of weight 0.5 match the factor of 0.5 in the baseline's interpolation.
    for (const auto& each : animation.GetStates()) {
        each->SetEnabled(true);
        each->SetWeight(0.5f);
    }

    ClipCurves walk = animation.GetState("Walk")->GetClip()->curves, run = animation.GetState("Run")->GetClip()->curves;
    // One index serves this array and the four curve lists, so each list needs a curve for each
    // bone, in the order of the rig.
    std::vector<std::pair<Vector3f, Quaternionf>> pose(rig.size());
    auto plainLoop = [&] {
        for (int frame = 0; frame < kFrames; ++frame) {
            // Does the looping by hand: frame 150 is at 2.5 seconds and samples the curves at 0.5.
            const float time = std::fmod(float(frame) * kDeltaTime, kLength);
            for (size_t bone = 0; bone < pose.size(); ++bone) {
                const Quaternionf a = walk.rotations[bone].curve.EvaluateClamp(time);
                const Quaternionf b = run.rotations[bone].curve.EvaluateClamp(time);
                // A quaternion and its negative are the same rotation. Negating b when the dot
                // product is negative blends along the shorter way, and the result is normalized
                // because a linear blend of unit quaternions can be shorter than 1.
                pose[bone] = {Lerp(walk.positions[bone].curve.EvaluateClamp(time),
                                   run.positions[bone].curve.EvaluateClamp(time), 0.5f),
                              Normalize(Lerp(a, Dot(a, b) < 0 ? -b : b, 0.5f))};
            }
            // Together these two calls make the compiler treat the pose as read in each frame, so
            // it can't drop the work.
            benchmark::DoNotOptimize(pose.data());
            benchmark::ClobberMemory();
        }
    };
    CompareWith(
        state, [&] { world.Step(kDeltaTime, kFrames); }, plainLoop);
}

/// Each animator blends two clips on 60 bones. The argument is 1 if the bones are transforms, and 0 for a rig without
/// them. The baseline runs the same frames without workers, so a ratio of 0.25 is four times as fast.
void ThousandAnimators(benchmark::State& state) {
    constexpr int kAnimators = 1000, kFrames = 10;
    const bool hasTransforms = state.range(0);
    const PlayersMemory memory;
    AnimationWorld world;
    const Rig rig = MakeRig();
    auto play = [&](float phase) {
        return Play(MakeAnimatorClip("Clip", AddCurves(MuscleClipBuilder().Loop(), rig, phase)));
    };
    const PackedObject avatar = MakeAvatar("Rig", BuildGenericAvatar(rig));
    // The parameter of 0.4 lies between the thresholds 0 and 1, so the blend doesn't rest on one
    // clip alone.
    const PackedObject controller =
        MakeController("Blend", {.parameters = {FloatParameter("Speed", 0.4f)},
                                 .layers = {{.states = {{"Move", Blend1D("Speed", {{0, play(0)}, {1, play(1)}})}}}}});
    // The avatar describes the full rig in both cases; without transforms the object itself is
    // placed with an empty rig. The last argument of GotoState goes from 0 to 0.999, which spreads
    // the animators out instead of starting them alike.
    for (int i = 0; i < kAnimators; ++i)
        world
            .AddAnimator(world.PlaceRigged(hasTransforms ? rig : Rig()), controller,
                         {{"m_Avatar", avatar}, {"m_HasTransformHierarchy", hasTransforms}})
            .GotoState(0, 0, float(i) / kAnimators);

    auto onAllCores = [&] { world.Step(kDeltaTime, kFrames); };
    // Leaves no scheduler behind, which is why CompareWith also receives CreateJobScheduler.
    auto onOneCore = [&] {
        DestroyJobScheduler();
        world.Step(kDeltaTime, kFrames);
    };
    CreateJobScheduler();
    CompareWith(state, onAllCores, onOneCore, CreateJobScheduler);
    DestroyJobScheduler();
    // One item is one animator in one frame, so an iteration counts 1000 * 10 = 10000 items.
    state.SetItemsProcessed(state.iterations() * kAnimators * kFrames);
}
} // namespace

// With manual time the library reports the time that the benchmark hands it, not its own
// measurement of the loop.
BENCHMARK(LegacyBlendOfTwoClips)->UseManualTime();
BENCHMARK(ThousandAnimators)->Arg(true)->Arg(false)->UseManualTime()->Unit(benchmark::kMillisecond);
