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

} // namespace kinetra
