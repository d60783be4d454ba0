#pragma once
#include "Runtime/Kinetra/Humans/HumanTraits.h"
#include "Runtime/Kinetra/Skeletons/Skeleton.h"

namespace kinetra {

struct Hand {
    static constexpr const char* kTypeName = "Hand";
    std::array<int32_t, kHandBoneCount> m_HandBoneIndex = NoIndices<kHandBoneCount>(); // nodes of the human skeleton

    template <class Kind> void Transfer(Kind& t) { t.Transfer(m_HandBoneIndex, "m_HandBoneIndex"); }
};

/// The runtime reads only the finger muscles; the rest is only stored.
struct HandPose {
    static constexpr const char* kTypeName = "HandPose";
    xform m_GrabX;
    std::array<float, kHandDoFCount> m_DoFArray{};
    float m_Override = 0;
    float m_CloseOpen = 0;
    float m_InOut = 0;
    float m_Grab = 0;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_GrabX, "m_GrabX");
        t.Transfer(m_DoFArray, "m_DoFArray");
        t.Transfer(m_Override, "m_Override");
        t.Transfer(m_CloseOpen, "m_CloseOpen");
        t.Transfer(m_InOut, "m_InOut");
        t.Transfer(m_Grab, "m_Grab");
    }
};

inline void HandPoseCopyDoF(const HandPose& source, HandPose& destination) {
    destination.m_DoFArray = source.m_DoFArray;
}

/// Sets the local rotation of every finger bone that the hand has.
void HandPoseToSkeleton(const Hand& hand, const Skeleton& skeleton, const HandPose& pose, SkeletonPose& local);
void HandPoseFromSkeleton(const Hand& hand, const Skeleton& skeleton, const SkeletonPose& local, HandPose& pose);

} // namespace kinetra
