#include "Runtime/Kinetra/Humans/HumanPose.h"
#include <algorithm>
#include <numeric>

namespace kinetra {

// These walk several poses side by side. The visitor gets the mask bit of the part, then that part of each pose.

template <class Visit, class... Poses> static void ForEachFrame(Visit visit, Poses&... poses) {
    visit(HumanPoseMask::kRootBit, poses.m_RootX...);
    for (int goal = 0; goal < HumanGoalCount; ++goal)
        visit(HumanPoseMask::kFirstGoalBit + goal, poses.m_GoalArray[goal].m_X...);
}

template <class Visit, class... Poses> static void ForEachMuscle(Visit visit, Poses&... poses) {
    for (int i = 0; i < HumanDoFCount; ++i) visit(HumanPoseMask::kFirstMuscleBit + i, poses.m_DoFArray[i]...);
    for (int i = 0; i < kHandDoFCount; ++i) {
        visit(HumanPoseMask::kLeftFingersBit, poses.m_LeftHandPose.m_DoFArray[i]...);
        visit(HumanPoseMask::kRightFingersBit, poses.m_RightHandPose.m_DoFArray[i]...);
    }
}

bool HumanPoseMaskHasLegs(HumanPoseMask mask) {
    constexpr uint64_t kLegBits = ((1ull << 2 * kLegDoFCount) - 1)
                                  << (HumanPoseMask::kFirstMuscleBit + kLeftUpperLegFrontBack);
    return ((uint64_t(mask.word1) << 32 | mask.word0) & kLegBits) == kLegBits;
}

float4 GetGoalOrientationOffset(int goal) {
    constexpr float kRootHalf = 0.707107f;
    constexpr float4 kOffsets[HumanGoalCount] = {{0.5f, -0.5f, 0.5f, 0.5f},
                                                 {0.5f, -0.5f, 0.5f, 0.5f},
                                                 {kRootHalf, 0, kRootHalf, 0},
                                                 {0, kRootHalf, 0, kRootHalf}};
    return kOffsets[goal];
}

xform MirrorGoal(const xform& frame, int goal) {
    // The joint frames of the two sides are no mirror images of each other: a half turn makes up for that.
    xform mirrored = xformMirror(frame);
    mirrored.q = quatNormalize(quatMul(mirrored.q, IsFootGoal(goal) ? kAxisY : kAxisZ));
    return mirrored;
}

void HumanPoseClear(HumanPose& pose) { HumanPoseCopy(pose, HumanPose()); }

void HumanPoseCopy(HumanPose& destination, const HumanPose& source, bool keepRootAndGoals) {
    if (!keepRootAndGoals) ForEachFrame([](int, xform& to, const xform& from) { to = from; }, destination, source);
    destination.m_DoFArray = source.m_DoFArray;
    HandPoseCopyDoF(source.m_LeftHandPose, destination.m_LeftHandPose);
    HandPoseCopyDoF(source.m_RightHandPose, destination.m_RightHandPose);
}

void HumanPoseMaskCopy(HumanPose& destination, const HumanPose& source, HumanPoseMask mask) {
    if (mask == HumanPoseMask::Full()) return HumanPoseCopy(destination, source);
    const auto copy = [mask]<class T>(int bit, T& to, const T& from) { to = mask.Has(bit) ? from : T(); };
    ForEachFrame(copy, destination, source);
    ForEachMuscle(copy, destination, source);
}

void HumanPoseAdd(HumanPose& result, const HumanPose& a, const HumanPose& b) {
    ForEachFrame([](int, xform& sum, const xform& x, const xform& y) { sum = xformMul(x, y); }, result, a, b);
    ForEachMuscle([](int, float& sum, float x, float y) { sum = x + y; }, result, a, b);
}

void HumanPoseSub(HumanPose& result, const HumanPose& a, const HumanPose& b) {
    const auto subtract = [](int, xform& difference, const xform& x, const xform& y) {
        difference = xformInvMul({y.t, y.q}, {x.t, x.q});
    };
    ForEachFrame(subtract, result, a, b);
    ForEachMuscle([](int, float& difference, float x, float y) { difference = x - y; }, result, a, b);
}

void HumanPoseWeight(HumanPose& result, const HumanPose& a, float weight) {
    ForEachFrame([weight](int, xform& share, const xform& x) { share = xformWeight(x, weight); }, result, a);
    ForEachMuscle([weight](int, float& share, float x) { share = x * weight; }, result, a);
}

void HumanPoseMirror(HumanPose& pose) {
    auto& muscles = pose.m_DoFArray;
    for (HumanDoF sideways :
         {kSpineLeftRight, kSpineTwistLeftRight, kChestLeftRight, kChestTwistLeftRight, kNeckTiltLeftRight,
          kNeckTurnLeftRight, kHeadTiltLeftRight, kHeadTurnLeftRight, kLeftEyeInOut, kRightEyeInOut, kJawLeftRight})
        muscles[sideways] = -muscles[sideways];

    const auto exchange = [&](HumanDoF left, HumanDoF right, int count) {
        std::swap_ranges(&muscles[left], &muscles[left] + count, &muscles[right]);
    };
    exchange(kLeftUpperLegFrontBack, kRightUpperLegFrontBack, kLegDoFCount);
    exchange(kLeftShoulderDownUp, kRightShoulderDownUp, kArmDoFCount);
    std::swap(pose.m_LeftHandPose.m_DoFArray, pose.m_RightHandPose.m_DoFArray);

    auto& goals = pose.m_GoalArray;
    for (int left : {kLeftFootGoal, kLeftHandGoal}) std::swap(goals[left].m_X, goals[OppositeGoal(left)].m_X);
    for (int goal = 0; goal < HumanGoalCount; ++goal) goals[goal].m_X = MirrorGoal(goals[goal].m_X, goal);
    pose.m_RootX = xformMirror(pose.m_RootX);
}

void HumanPoseBlend(HumanPose& result, std::span<const HumanPose* const> poses, const float* weights,
                    const HumanPose* rest) {
    ForEachFrame([](int, xform& sum) { sum = {float4Zero(), float4Zero(), float4Zero()}; }, result);
    ForEachMuscle([](int, float& sum) { sum = 0; }, result);
    const auto add = [&result](const HumanPose& pose, float w) {
        const auto accumulate = [w](int, xform& sum, const xform& x) {
            sum = {sum.t + x.t * w, quatAccumulate(sum.q, x.q, w), sum.s + x.s * w};
        };
        ForEachFrame(accumulate, result, pose);
        ForEachMuscle([w](int, float& sum, float x) { sum += x * w; }, result, pose);
    };

    const float missing = saturate(1 - std::accumulate(weights, weights + poses.size(), 0.f));
    if (rest) add(*rest, missing);
    for (const HumanPose* pose : poses) add(*pose, *weights++);
    const float4 filling = quatIdentity() * (rest ? 0 : missing);
    ForEachFrame([&filling](int, xform& sum) { sum.q = quatNormalize(sum.q + filling); }, result);
}

void HumanPoseBlendMasked(HumanPose& destination, const HumanPose& source, HumanPoseMask mask, float weight) {
    if (!(weight > 0)) return;
    const auto blendFrame = [=](int bit, xform& to, const xform& from) {
        if (mask.Has(bit)) to = weight >= 1 ? from : xformBlend(to, from, weight);
    };
    const auto blendMuscle = [=](int bit, float& to, float from) {
        if (mask.Has(bit)) to = weight >= 1 ? from : (1 - weight) * to + weight * from;
    };
    ForEachFrame(blendFrame, destination, source);
    ForEachMuscle(blendMuscle, destination, source);
}

void HumanPoseAddMasked(HumanPose& destination, const HumanPose& source, HumanPoseMask mask, float weight) {
    if (!(weight > 0)) return;
    const auto addFrame = [=](int bit, xform& to, const xform& from) {
        if (mask.Has(bit)) to = xformMul(to, xformWeight(from, weight));
    };
    const auto addMuscle = [=](int bit, float& to, float from) {
        if (mask.Has(bit)) to += from * weight;
    };
    ForEachFrame(addFrame, destination, source);
    ForEachMuscle(addMuscle, destination, source);
}

} // namespace kinetra
