/*
 * Samples a performance at even steps and turns it into muscle curves. For each frame an Actor
 * poses its skeleton from the stance's muscles, lets IK replace the muscles of planted legs, poses
 * again, and measures the body and goals on the result. The samples gather by slot and go to the
 * clip builder as linear curves after the last frame.
 */
#include "Packer/Animation/HumanMotion.h"
#include "Packer/Animation/BlobParts.h"
#include "Runtime/Kinetra/Humans/HumanIK.h"
#include "Runtime/Kinetra/Humans/PoseFromSkeleton.h"
#include "Runtime/Kinetra/Humans/Retarget.h"

using namespace kinetra;

namespace {

/// Poses a human's skeleton in a stance, and reads the pose back in muscle space.
class Actor {
public:
    explicit Actor(const Human& human) : m_Human(human) {
        m_Human.m_LegStretch = 0; // muscles can't express a stretched limb
        for (SkeletonPose* pose : {&m_Local, &m_Global, &m_Work}) MakeArray(pose->m_X, Bones().m_Count, m_Arena);
    }

    /// The stance as a clip's curves have it: in units of the actor's scale, with the goals relative to the body.
    HumanPose Take(const Stance& stance) {
        HumanPose pose;
        pose.m_DoFArray = stance.muscles;
        Assume(stance.hips, pose);
        for (const int foot : {kLeftFootGoal, kRightFootGoal})
            if (stance.soles[foot]) PlantFoot(foot, *stance.soles[foot], pose);
        // Poses the legs again from the muscles that PlantFoot read back, so that the body and
        // goals are measured on what the muscles alone give.
        Assume(stance.hips, pose);

        HumanGetBodyAndGoals(m_Human, m_Global, pose);
        return pose;
    }

private:
    const Skeleton& Bones() const { return *m_Human.m_Skeleton; }
    float AnkleHeight(int foot) const { return Bones().AxesOf(m_Human.NodeOf(HumanGoalChains[foot].end))->m_Length; }

    void Assume(const xform& hips, const HumanPose& pose) {
        // Starting from the rest pose keeps anything of the last frame or of IK from adding up.
        SkeletonPoseCopy(*m_Human.m_SkeletonPose, m_Local);
        xform& node = m_Local.m_X[m_Human.NodeOf(kHips)];
        node = {hips.t, quatMul(hips.q, node.q), node.s};
        HumanSetBoneRotations(m_Human, pose, m_Local);
        SkeletonPoseComputeGlobal(Bones(), m_Local, m_Global);
    }

    void PlantFoot(int foot, const xform& sole, HumanPose& pose) {
        HumanPose request;
        // The goal lies above the sole along the sole's own Y axis: with an ankle height of 0.1, a
        // level sole at height 0 asks for an ankle at 0.1.
        const float4 ankle = xformMulVec(sole, kAxisY * AnkleHeight(foot));
        request.m_GoalArray[foot] = {{ankle, quatMul(sole.q, quatConj(GetGoalOrientationOffset(foot)))}, 1, 1};
        HumanSolveIK(m_Human, request, m_Local, m_Global, m_Work);

        const GoalChain& leg = HumanGoalChains[foot];
        for (const HumanBone bone : {leg.top, leg.mid, leg.end}) HumanGetBoneMuscles(m_Human, m_Local, bone, pose);
    }

    Human m_Human;
    memory::ChainedAllocator m_Arena;
    SkeletonPose m_Local, m_Global, m_Work;
};

using KeysBySlot = std::map<int, TimedValues<float>>;

void AddXFormKeys(KeysBySlot& keys, int firstSlot, float time, xform frame) {
    constexpr int kRotation = 3; // the slots of the translation come first
    float agreement = 0;         // dot product with the key before: all rotations must stay in one hemisphere
    for (int lane = 0; lane < 4; ++lane)
        if (const auto& earlier = keys[firstSlot + kRotation + lane]; !earlier.empty())
            agreement += earlier.back().value * frame.q[lane];
    // Each lane becomes a linear curve of its own, and a change of sign between two keys would
    // lead the lanes through zero.
    if (agreement < 0) frame.q = -frame.q;
    for (int i = 0; i < kXFormSlotCount; ++i)
        keys[firstSlot + i].push_back({time, i < kRotation ? frame.t[i] : frame.q[i - kRotation]});
}

} // namespace

void RecordHumanMotion(MuscleClipBuilder& clip, const Human& human, float length,
                       const std::function<Stance(float time)>& perform) {
    constexpr float kDefaultSampleRate = 30;
    // This must come before the first Slot, since the builder decides by the rate whether a track
    // is dense.
    if (clip.sampleRate == 0) clip.sampleRate = kDefaultSampleRate;
    // Half a second at 30 gives 15 steps and 16 keys. A length of 0 still gives one step, so the
    // division below is never by zero.
    const int steps = std::max(1, int(std::lround(length * clip.sampleRate)));

    Actor actor(human);
    KeysBySlot keys;
    for (int frame = 0; frame <= steps; ++frame) {
        const float time = length * (float(frame) / float(steps));
        const HumanPose pose = actor.Take(perform(time));
        AddXFormKeys(keys, kRootSlots, time, pose.m_RootX);
        for (int goal = 0; goal < HumanGoalCount; ++goal)
            AddXFormKeys(keys, GoalSlots(goal), time, pose.m_GoalArray[goal].m_X);
        for (int muscle = 0; muscle < HumanDoFCount; ++muscle)
            keys[kMuscleSlots + muscle].push_back({time, pose.m_DoFArray[muscle]});
    }
    for (const auto& [slot, values] : keys) clip.Slot(slot, LinearCurve(values));
}
