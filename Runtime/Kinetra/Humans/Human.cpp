#include "Runtime/Kinetra/Humans/Human.h"

namespace kinetra {

std::array<float, HumanBoneCount> DefaultHumanBoneMasses() {
    constexpr float kBodyMass = 82.5f; // kilograms: the sum of the table
    std::array<float, HumanBoneCount> masses = {
        12,                           // hips
        10,   10,   4, 4, 0.8f, 0.8f, // upper legs, lower legs, feet
        2.5f, 24,   1, 4,             // spine, chest, neck, head
        0.5f, 0.5f, 2, 2, 1.5f, 1.5f, // shoulders, upper arms, lower arms
        0.5f, 0.5f,                   // hands
        0.2f, 0.2f,                   // toes; eyes and jaw weigh nothing
    };
    for (float& mass : masses) mass /= kBodyMass;
    return masses;
}

static bool IsSoundHand(const Hand* hand, uint32_t nodeCount) {
    return hand && AllNameOneOf(hand->m_HandBoneIndex, nodeCount);
}

const char* FindFault(const Human& human) {
    const uint32_t nodeCount = NodeCount(human.m_Skeleton.Get());
    if (nodeCount == 0) return nullptr;

    const Skeleton& skeleton = *human.m_Skeleton;
    if (const char* fault = FindFault(skeleton)) return fault;
    if (NodeCount(human.m_SkeletonPose.Get()) != nodeCount) return "its human's pose does not fit the skeleton";
    if (!AllNameOneOf(human.m_HumanBoneIndex, nodeCount)) return "a human bone names a node it lacks";

    for (int bone = 0; bone < HumanBoneCount; ++bone) {
        if (!human.Has(bone)) {
            if (IsRequiredBone(bone)) return "its human lacks a required bone";
            continue;
        }
        if (skeleton.ParentOf(human.NodeOf(bone)) < 0) return "a human bone is a root";
        if (bone != kHips && !skeleton.AxesOf(human.NodeOf(bone))) return "a human bone has no joint frame";
    }

    if ((human.m_HasLeftHand && !IsSoundHand(human.m_LeftHand.Get(), nodeCount)) ||
        (human.m_HasRightHand && !IsSoundHand(human.m_RightHand.Get(), nodeCount)))
        return "a finger bone names a node it lacks";
    return nullptr;
}

} // namespace kinetra
