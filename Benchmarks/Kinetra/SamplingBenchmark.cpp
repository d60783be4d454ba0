// Two clips on 60 bones, sampled and blended: through the whole runtime, and by a plain loop over the same keys.
#include "Benchmarks/Objects/Ratio.h"
#include "Packer/Animation/HumanMotion.h"
#include "Packer/Animation/Rig.h"
#include "Tests/Support/RuntimeAnimator.h"
#include <cmath>

namespace {
// 600 frames of 1/60 second are ten seconds, five passes through the clip.
constexpr int kBoneCount = 60, kKeyCount = 16, kFrames = 600;
constexpr float kLength = 2, kDeltaTime = 1 / 60.f, kBlend = 0.4f;

struct BoneCurves {
    KeyedCurve<Vector3f> position;
    KeyedCurve<Quaternionf> rotation;
};

// Makes a position and a rotation curve for each bone. The seed shifts the angles, so clips of
// different seeds give the blend something to do.
std::vector<BoneCurves> MakeCurves(int seed) {
    std::vector<BoneCurves> bones;
    for (int bone = 0; bone < kBoneCount; ++bone) {
        TimedValues<Vector3f> positions;
        TimedValues<Quaternionf> rotations;
        for (int key = 0; key < kKeyCount; ++key) {
            // The 16 keys span the clip from 0 to exactly 2 seconds. Seed, bone and key are added,
            // so bone 0 of seed 1 has the angles of bone 1 of seed 0.
            const float time = kLength * float(key) / (kKeyCount - 1), angle = std::sin(float(seed + bone + key));
            positions.push_back({time, {angle, time, 1}});
            // The squares of sine and cosine add up to 1, so this is a unit quaternion, a turn
            // about the y axis by twice the angle.
            rotations.push_back({time, {0, std::sin(angle), 0, std::cos(angle)}});
        }
        bones.push_back({SmoothCurve(positions), SmoothCurve(rotations)});
    }
    return bones;
}

MuscleClipBuilder MakeClip(const std::vector<BoneCurves>& bones, float sampleRate) {
    MuscleClipBuilder clip;
    clip.Loop().sampleRate = sampleRate;
    // The bone's number serves as its path. Both clips use the same paths, which is what lets the
    // runtime blend them bone by bone.
    for (int i = 0; i < kBoneCount; ++i)
        clip.Position(std::to_string(i), bones[i].position).Rotation(std::to_string(i), bones[i].rotation);
    return clip;
}

// Plans a single state that blends a at threshold 0 with b at threshold 1. The parameter starts at
// kBlend, the same factor that the plain loop uses.
ControllerPlan BlendOf(const MotionPlan& a, const MotionPlan& b, bool footIK = false) {
    return {.parameters = {FloatParameter("Blend", kBlend)},
            .layers = {{.states = {{.motion = Blend1D("Blend", {{0, a}, {1, b}}), .footIK = footIK}}}}};
}

/// The argument is the dense sample rate; 0 streams the keys.
void SampleAndBlendTwoClips(benchmark::State& state) {
    std::vector<BoneCurves> a = MakeCurves(0), b = MakeCurves(1);
    ClipLibrary library;
    const float rate = float(state.range(0));
    // Both clips must be in the library before the controller is built, and BySlot then needs the
    // finished controller.
    const BuiltController controller =
        BuildController(BlendOf(library.Add(MakeClip(a, rate)), library.Add(MakeClip(b, rate))));
    RuntimeAnimator animator(*controller.constant, library.BySlot(controller));
    const auto ours = [&] {
        for (int frame = 0; frame < kFrames; ++frame) animator.Evaluate(kDeltaTime);
    };

    // A curve caches its current segment, so the baseline also evaluates one cubic for each curve.
    Vector3f positions[kBoneCount];
    Quaternionf rotations[kBoneCount];
    const auto plain = [&] {
        for (int frame = 0; frame < kFrames; ++frame) {
            const float time = std::fmod(float(frame) * kDeltaTime, kLength);
            for (int i = 0; i < kBoneCount; ++i) {
                // The weights are 0.6 for a and 0.4 for b.
                positions[i] = a[i].position.Evaluate(time) * (1 - kBlend) + b[i].position.Evaluate(time) * kBlend;
                const Quaternionf p = a[i].rotation.Evaluate(time), q = b[i].rotation.Evaluate(time);
                // Flips the sign of the second weight when the quaternions point apart, so that
                // they add up along the shorter arc instead of cancelling. The next line brings
                // the sum back to unit length.
                const Quaternionf sum = p * (1 - kBlend) + q * (Dot(p, q) < 0 ? -kBlend : kBlend);
                rotations[i] = sum * (1 / std::sqrt(Dot(sum, sum)));
            }
            benchmark::DoNotOptimize(positions);
            benchmark::DoNotOptimize(rotations);
        }
    };
    CompareWith(state, ours, plain);
}

/// One frame of one character: two muscle clips, retargeting, foot IK, twist and the global pose.
void HumanoidFrame(benchmark::State& state) {
    const BuiltAvatar avatar = BuildHumanoidAvatar(MakeHumanoidRig());
    ClipLibrary library;
    // Records a clip whose hips move along z at the given speed: 2 units over the two seconds for
    // speed 1, and 4 for speed 2.
    const auto record = [&](float speed) {
        MuscleClipBuilder clip;
        RecordHumanMotion(clip.Loop(), *avatar.constant->m_Human, kLength, [=](float time) {
            Stance stance{.hips = {.t = {0, 0.9f, speed * time}}};
            // The sine has a period of two seconds, the length of the clip, so the muscles end
            // where they began and the loop has no jump.
            stance.muscles.fill(0.3f * std::sin(time * kinetra::kPi));
            return stance;
        });
        return library.Add(clip);
    };
    const BuiltController controller = BuildController(BlendOf(record(1), record(2), /*footIK*/ true));
    RuntimeAnimator animator(*controller.constant, library.BySlot(controller), avatar.constant.Get());
    // Timed by the library itself, as there is no baseline to compare with.
    for (auto _ : state) animator.Step(kDeltaTime);
}
} // namespace

BENCHMARK(SampleAndBlendTwoClips)->Arg(0)->Arg(30)->UseManualTime();
BENCHMARK(HumanoidFrame);
