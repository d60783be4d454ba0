#include "Runtime/Kinetra/Humans/HumanIK.h"
#include "Runtime/Kinetra/Humans/Twist.h"
#include "Runtime/Kinetra/Skeletons/TwoBoneIK.h"
#include <cassert>

namespace kinetra {

static const Axes& JointFrameOf(const Human& human, int32_t node) {
    const Axes* axes = human.m_Skeleton->AxesOf(node);
    assert(axes);
    return *axes;
}

float4 AxesFrameFromNode(const Human& human, int32_t node, const float4& rotation) {
    return quatNormalize(quatMul(rotation, JointFrameOf(human, node).m_PostQ));
}

float4 NodeFromAxesFrame(const Human& human, int32_t node, const float4& rotation) {
    return quatNormalize(quatMul(rotation, quatConj(JointFrameOf(human, node).m_PostQ)));
}

float4 LookAtRotation(const float4& pivot, const float4& position, const float4& rotation, const float4& axis,
                      const float4& target, float weight) {
    const float4 lookedAt = position - quatMulVec(rotation, axis * length(target - position));
    return quatWeight(quatArc(lookedAt - pivot, target - pivot), weight);
}

void SetGoalEndRotation(const Human& human, const float4& rotation, int goal, SkeletonPose& local,
                        const SkeletonPose& global, SkeletonPose& work) {
    const GoalChain& chain = HumanGoalChains[goal];
    const int32_t end = human.NodeOf(chain.end);
    local.m_X[end].q = quatNormalize(quatMul(quatConj(global.m_X[human.m_Skeleton->ParentOf(end)].q), rotation));
    TransferTwistToParent(human, local, work, chain.mid, chain.end);
}

namespace {

// In their joint frames, the face looks along -Y and an eye along +X.
constexpr float4 kBackOfHead = kAxisY;
constexpr float4 kBackOfEye{-1, 0, 0, 0};

/// Accesses a human's poses by bone. The global pose is only up to date where Update was called.
struct Body {
    const Human& human;
    SkeletonPose& local;
    SkeletonPose& global;

    const xform& At(HumanBone bone) const { return global.m_X[human.NodeOf(bone)]; }
    float4 JointFrame(HumanBone bone) const { return AxesFrameFromNode(human, human.NodeOf(bone), At(bone).q); }

    void Update(HumanBone bone, HumanBone top) {
        SkeletonPoseComputeGlobalChain(*human.m_Skeleton, local, global, human.NodeOf(bone), human.NodeOf(top));
    }
    void Turn(HumanBone bone, const float4& rotation) {
        SkeletonPoseTurnNode(*human.m_Skeleton, local, global, human.NodeOf(bone), rotation);
    }

    float4 EyePoint() const {
        if (!human.Has(kLeftEye) || !human.Has(kRightEye)) return At(kHead).t;
        const auto atRest = [&](HumanBone eye) { return human.m_SkeletonPose->m_X[human.NodeOf(eye)].t; };
        return xformMulVec(At(kHead), (atRest(kLeftEye) + atRest(kRightEye)) * 0.5f);
    }

    /// Turns a bone of the spine so that the face, seen from `position`, comes round to the target.
    void TurnFace(HumanBone bone, const float4& position, const float4& target, float weight) {
        Turn(bone, LookAtRotation(At(bone).t, position, JointFrame(kHead), kBackOfHead, target, weight));
    }
};

/// Keeps the target if the head turns to it by at most (1 - clamp) of a half turn. Beyond that the turn shrinks again,
/// to none for a target straight behind.
float4 ClampLookTarget(const Body& body, const float4& target, float clamp) {
    const float4 eye = body.EyePoint();
    const float4 look = quatMulVec(body.JointFrame(kHead), kBackOfHead * -length(target - eye));
    const float4 turn = quatArc(look, target - eye);
    const float limit = std::cos((1 - clamp) * kPi / 2); // the scalar part of the widest turn
    if (!(limit > turn.w)) return target;

    // The limited turn is not renormalised, so a clamp of 1 does not freeze the look.
    const float excess = (limit - turn.w) / limit;
    const float4 axis = turn * float4{1, 1, 1, 0} * (1 - excess);
    const float w = limit + (1 - limit) * excess;
    return eye + look * (2 * w * w - 1) + cross(axis, look) * (2 * w) + axis * (2 * dot(axis, look));
}

void LookWithBody(Body& body, const float4& target, float weight) {
    const bool hasChest = body.human.Has(kChest);
    body.TurnFace(kSpine, body.At(kHead).t, target, hasChest ? weight / 2 : weight);
    if (!hasChest) return;
    body.Update(kHead, kSpine);
    body.TurnFace(kChest, body.At(kHead).t, target, weight);
}

void LookWithHead(Body& body, const float4& target, float weight) {
    constexpr int kIterations = 3; // turning the head moves the eyes, and with them the ray
    body.Update(kHead, kSpine);
    if (body.human.Has(kNeck)) body.TurnFace(kNeck, body.EyePoint(), target, weight / 2);
    for (int i = 0; i < kIterations; ++i) {
        body.TurnFace(kHead, body.EyePoint(), target, weight * weight);
        body.Update(kHead, kHead);
    }
}

void LookWithEyes(Body& body, const float4& target, float weight) {
    for (HumanBone eye : {kLeftEye, kRightEye}) {
        if (!body.human.Has(eye)) continue;
        body.Update(eye, kSpine);
        body.Turn(eye,
                  LookAtRotation(body.At(eye).t, body.At(eye).t, body.JointFrame(eye), kBackOfEye, target, weight));
    }
}

void ReachPosition(Body& body, int goal, const float4& position, float weight) {
    const Human& human = body.human;
    const GoalChain& chain = HumanGoalChains[goal];
    const Limb limb{human.NodeOf(chain.top), human.NodeOf(chain.mid), human.NodeOf(chain.end)};
    const float stretch = IsFootGoal(goal) ? human.m_LegStretch : human.m_ArmStretch;

    body.Update(chain.end, kHips);
    TwoBoneStretch(limb, float4Lerp(body.At(chain.end).t, position, weight), stretch * weight, body.local, body.global);
    TwoBoneIK(*human.m_Skeleton, limb, position, body.local, body.global, weight);
}

void ReachRotation(Body& body, int goal, const float4& rotation, float weight, SkeletonPose& work) {
    const HumanBone end = HumanGoalChains[goal].end;
    body.Update(end, kHips);
    const float4 frame = quatLerp(body.JointFrame(end), rotation, weight);
    SetGoalEndRotation(body.human, NodeFromAxesFrame(body.human, body.human.NodeOf(end), frame), goal, body.local,
                       body.global, work);
}

} // namespace

bool HumanPoseWantsIK(const HumanPose& pose) {
    for (const HumanGoal& goal : pose.m_GoalArray)
        if (goal.m_WeightT > 0 || goal.m_WeightR > 0) return true;
    const float4& look = pose.m_LookAtWeight;
    return look.x > 0 || look.y > 0 || look.z > 0 || look.w > 0;
}

void HumanSolveIK(const Human& human, const HumanPose& pose, SkeletonPose& local, SkeletonPose& global,
                  SkeletonPose& work) {
    Body body{human, local, global};
    const auto [clampWeight, bodyWeight, headWeight, eyesWeight] = pose.m_LookAtWeight;
    float4 target = pose.m_LookAtPosition * float4{1, 1, 1, 0};
    if (clampWeight > 0) target = ClampLookTarget(body, target, saturate(clampWeight));
    if (bodyWeight > 0) LookWithBody(body, target, saturate(bodyWeight));
    if (headWeight > 0) LookWithHead(body, target, saturate(headWeight));
    if (eyesWeight > 0) LookWithEyes(body, target, saturate(eyesWeight));

    const auto& goals = pose.m_GoalArray;
    for (int i = 0; i < HumanGoalCount; ++i)
        if (goals[i].m_WeightT > 0) ReachPosition(body, i, goals[i].m_X.t, saturate(goals[i].m_WeightT));
    for (int i = 0; i < HumanGoalCount; ++i)
        if (goals[i].m_WeightR > 0) ReachRotation(body, i, goals[i].m_X.q, saturate(goals[i].m_WeightR), work);
}

} // namespace kinetra
