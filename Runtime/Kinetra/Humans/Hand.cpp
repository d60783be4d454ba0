#include "Runtime/Kinetra/Humans/Hand.h"
#include "Runtime/Kinetra/Skeletons/MuscleSpace.h"

namespace kinetra {

void HandPoseToSkeleton(const Hand& hand, const Skeleton& skeleton, const HandPose& pose, SkeletonPose& local) {
    for (int finger = 0; finger < kFingerCount; ++finger) {
        const float* muscles = &pose.m_DoFArray[finger * kFingerDoFCount];
        const float4 joints[kPhalanxCount] = {{0, muscles[kFingerSpread], muscles[kProximalStretched], 0},
                                              {0, 0, muscles[kIntermediateStretched], 0},
                                              {0, 0, muscles[kDistalStretched], 0}};
        for (int phalanx = 0; phalanx < kPhalanxCount; ++phalanx) {
            const int32_t node = hand.m_HandBoneIndex[finger * kPhalanxCount + phalanx];
            if (node >= 0) SkeletonSetDoF(skeleton, local, joints[phalanx], node);
        }
    }
}

void HandPoseFromSkeleton(const Hand& hand, const Skeleton& skeleton, const SkeletonPose& local, HandPose& pose) {
    constexpr FingerDoF kStretched[kPhalanxCount] = {kProximalStretched, kIntermediateStretched, kDistalStretched};
    for (int finger = 0; finger < kFingerCount; ++finger) {
        float* muscles = &pose.m_DoFArray[finger * kFingerDoFCount];
        for (int phalanx = 0; phalanx < kPhalanxCount; ++phalanx) {
            const int32_t node = hand.m_HandBoneIndex[finger * kPhalanxCount + phalanx];
            if (node < 0) continue;
            const float4 values = SkeletonGetDoF(skeleton, local, node);
            muscles[kStretched[phalanx]] = values.z;
            if (phalanx == 0) muscles[kFingerSpread] = values.y;
        }
    }
}

} // namespace kinetra
