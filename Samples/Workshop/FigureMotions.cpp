#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/HumanMotion.h"
#include "Samples/Workshop/Figure.h"

// The clips are recorded from a rig of ordinary proportions, which is never shown: the figures play them retargeted.
using namespace kinetra;

namespace {

constexpr HumanProportions kActor;
constexpr float kFootTrack = 0.09f; // metres from the middle to each foot

// Muscle values.
constexpr float kArmsHang = -0.6f, kElbowsLoose = 0.8f;

/// Walking and running differ only in these numbers. Lengths are in metres, angles in degrees.
struct Gait {
    float period;      // seconds for two steps
    float speed;       // metres a second
    float stanceShare; // part of the period in which a foot is on the ground
    float reach;       // how far ahead of the hips a foot lands
    float lift;        // height of the swinging foot
    float landingPitch, pushOffPitch;
    float hipHeight, bob; // the hips are this much higher over a standing foot
    float lean;
    float armSwing, elbows; // muscle values
};
constexpr Gait kWalk{.period = 1.05f,
                     .speed = 1.2f,
                     .stanceShare = 0.6f,
                     .reach = 0.32f,
                     .lift = 0.06f,
                     .landingPitch = -14,
                     .pushOffPitch = 38,
                     .hipHeight = 0.89f,
                     .bob = 0.018f,
                     .lean = 3,
                     .armSwing = 0.26f,
                     .elbows = 0.72f};
constexpr Gait kRun{.period = 0.7f,
                    .speed = 3.1f,
                    .stanceShare = 0.32f,
                    .reach = 0.27f,
                    .lift = 0.26f,
                    .landingPitch = -6,
                    .pushOffPitch = 45,
                    .hipHeight = 0.875f,
                    .bob = -0.03f,
                    .lean = 11,
                    .armSwing = 0.45f,
                    .elbows = -0.1f};

float Cycle(float phase) { return std::cos(2 * kPi * phase); }
float Ease(float t) {
    t = saturate(t);
    return t * t * (3 - 2 * t);
}
float4 Rotation(const float4& axis, float degrees) { return quatFromAxisAngle(axis, degrees * kRadiansPerDegree); }

/// The muscles of the left side, or their counterparts on the right.
struct Side {
    Stance& stance;
    int index; // 0 is left

    float& Leg(HumanDoF left) const { return stance.muscles[left + index * kLegDoFCount]; }
    float& Arm(HumanDoF left) const { return stance.muscles[left + index * kArmDoFCount]; }
    float Outwards() const { return index ? 1 : -1; }
};

/// A foot that would lie flat at `place` tips about its ball when the pitch is positive, and else about its heel.
xform Tipped(const float4& place, float pitch) {
    constexpr float kHeel = -0.06f;
    const float4 pivot = kAxisZ * (pitch > 0 ? kActor.footLength : kHeel);
    return xformMul({place + pivot, Rotation(kAxisX, pitch)}, {-pivot});
}

/// At phase 0 the left foot is in the middle of its stance in every gait, so that gaits blend in step.
void Step(const Gait& gait, float phase, Side side) {
    constexpr float kFlatFrom = 0.2f, kFlatUntil = 0.55f; // shares of the stance
    constexpr float kToeRange = 50;
    const float sinceLanding = Mathf::Repeat(phase + 0.5f * float(side.index) + gait.stanceShare / 2, 1);
    const float stride = gait.speed * gait.period;
    float4 place{side.Outwards() * kFootTrack, 0, (phase - sinceLanding) * stride + gait.reach};
    float pitch, toesBent;
    if (sinceLanding < gait.stanceShare) {
        const float t = sinceLanding / gait.stanceShare, push = Mathf::InverseLerp(kFlatUntil, 1, t);
        toesBent = gait.pushOffPitch * push * push;
        pitch = toesBent + gait.landingPitch * (1 - Ease(t / kFlatFrom));
    } else {
        const float t = Mathf::InverseLerp(gait.stanceShare, 1, sinceLanding);
        place += {0, gait.lift * std::sin(kPi * t * (1.5f - 0.5f * t)), stride * Ease(t)};
        pitch = Mathf::Lerp(gait.pushOffPitch, gait.landingPitch, Ease(t * t));
        toesBent = gait.pushOffPitch * (1 - Ease(3 * t));
    }
    side.stance.soles[side.index] = Tipped(place, pitch);
    side.Leg(kLeftToesUpDown) = -toesBent / kToeRange;
}

Stance Stride(const Gait& gait, float time) {
    const float phase = time / gait.period;
    const float leftLeads = Cycle(phase + 0.25f); // 1 while the left foot is ahead
    Stance stance;
    stance.hips = {{-0.015f * Cycle(phase), gait.hipHeight + gait.bob * Cycle(2 * phase), gait.speed * time},
                   quatMul(Rotation(kAxisY, 6 * leftLeads), Rotation(kAxisX, gait.lean))};
    stance.muscles[kSpineTwistLeftRight] = stance.muscles[kChestTwistLeftRight] = -0.15f * leftLeads;
    stance.muscles[kHeadTurnLeftRight] = 0.15f * leftLeads;
    stance.muscles[kHeadNodDownUp] = gait.lean / 50;
    for (const Side side : {Side{stance, 0}, Side{stance, 1}}) {
        Step(gait, phase, side);
        const float back = -side.Outwards() * leftLeads; // each arm swings against its leg
        side.Arm(kLeftArmDownUp) = kArmsHang;
        side.Arm(kLeftArmFrontBack) = gait.armSwing * (back + 0.2f);
        side.Arm(kLeftForearmStretch) = gait.elbows + 0.12f * back;
    }
    return stance;
}

constexpr float kBreathLength = 3;

Stance Breathe(float time) {
    const float breath = Cycle(time / kBreathLength), sway = Cycle(time / kBreathLength + 0.25f);
    Stance stance;
    stance.hips.t = {0.012f * sway, 0.908f + 0.003f * breath, 0};
    stance.muscles[kChestFrontBack] = 0.04f * breath;
    stance.muscles[kHeadNodDownUp] = -0.04f * breath;
    stance.muscles[kHeadTurnLeftRight] = 0.2f * sway;
    for (const Side side : {Side{stance, 0}, Side{stance, 1}}) {
        stance.soles[side.index] = xform{kAxisX * (1.2f * kFootTrack * side.Outwards())};
        side.Arm(kLeftShoulderDownUp) = 0.05f * breath;
        side.Arm(kLeftArmDownUp) = kArmsHang;
        side.Arm(kLeftForearmStretch) = kElbowsLoose;
    }
    return stance;
}

/// Only travel across the ground is root motion; a clip that stays in place has none.
PackedObject Record(const char* name, float length, bool travels, const std::function<Stance(float)>& perform) {
    const BuiltAvatar actor = BuildHumanoidAvatar(MakeHumanoidRig(kActor));
    MuscleClipBuilder clip;
    ClipMuscleConstant& options = clip.Loop().options;
    options.m_LoopBlendOrientation = options.m_LoopBlendPositionY = true;
    options.m_LoopBlendPositionXZ = !travels;
    options.m_KeepOriginalOrientation = options.m_KeepOriginalPositionXZ = true;
    RecordHumanMotion(clip, *actor.constant->m_Human, length, perform);
    return MakeAnimatorClip(name, clip);
}

PackedObject RecordGait(const char* name, const Gait& gait) {
    return Record(name, gait.period, true, [&](float time) { return Stride(gait, time); });
}

PackedObject MakeWave() {
    constexpr float kSwingTime = 0.25f;
    constexpr int kSwings = 8;
    TimedValues<float> elbow, wrist;
    for (int i = 0; i <= kSwings; ++i) {
        elbow.push_back({kSwingTime * float(i), i % 2 ? 0.45f : -0.05f});
        wrist.push_back({kSwingTime * float(i), i % 2 ? 0.4f : -0.4f});
    }
    MuscleClipBuilder wave;
    wave.Muscle(kRightShoulderDownUp, ConstantCurve(0.4f));
    wave.Muscle(kRightArmDownUp, ConstantCurve(0.45f)).Muscle(kRightArmFrontBack, ConstantCurve(-0.2f));
    wave.Muscle(kRightArmTwistInOut, ConstantCurve(0.9f));
    wave.Muscle(kRightForearmStretch, SmoothCurve(elbow)).Muscle(kRightHandInOut, SmoothCurve(wrist));
    return MakeAnimatorClip("Wave", wave);
}

/// Scripts set only triggers. This layer turns them into the parameter "Speed", which its cross-fades ease along.
LayerPlan MakePaceLayer(Pace startingPace) {
    LayerPlan layer{.name = "Pace", .bodyMask = {}};
    for (const char* name : {"Stand", "Walk", "Run"}) {
        const float speed = float(layer.states.size());
        MuscleClipBuilder hold;
        hold.Loop().Parameter("Speed", LinearCurve<float>({{0, speed}, {1, speed}}));
        layer.states.push_back({.name = name, .motion = Play(MakeAnimatorClip(name, hold)), .loops = true});
        layer.anyStateTransitions.push_back(
            {.to = name, .conditions = {If(name)}, .duration = 0.7f, .canLeadToItself = true});
    }
    std::swap(layer.states[0], layer.states[int(startingPace)]);
    return layer;
}

} // namespace

PackedObject MakeFigureController(Pace startingPace) {
    const MotionPlan move = Blend1D("Speed", {{0, Play(Record("Idle", kBreathLength, false, Breathe))},
                                              {1, Play(RecordGait("Walk", kWalk))},
                                              {2, Play(RecordGait("Run", kRun))}});
    const LayerPlan arm{
        .name = "Right Arm",
        .states = {{.name = "Free", .transitions = {{.to = "Wave", .conditions = {If("Wave")}, .duration = 0.35f}}},
                   {.name = "Wave",
                    .motion = Play(MakeWave()),
                    .transitions = {{.to = "Free", .conditions = {ExitAt(0.8f)}, .duration = 0.2f}}}},
        .bodyMask = MaskOfBones({kRightShoulder, kRightUpperArm, kRightLowerArm, kRightHand})};

    return MakeController("Figure",
                          {.parameters = {FloatParameter("Speed", float(startingPace)), TriggerParameter("Stand"),
                                          TriggerParameter("Walk"), TriggerParameter("Run"), TriggerParameter("Wave")},
                           .layers = {{.states = {{.name = "Move", .motion = move, .footIK = true, .loops = true}}},
                                      MakePaceLayer(startingPace),
                                      arm}});
}
