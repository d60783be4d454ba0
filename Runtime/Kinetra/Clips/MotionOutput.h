#pragma once
#include "Runtime/Kinetra/Humans/HumanPose.h"

// The root motion of a clip, a layer or a whole avatar in one frame, and how it is mixed. The motion frame is the point
// on the ground that the character moves with; a humanoid's translations are in units of its Human::m_Scale.
namespace kinetra {

struct MotionOutput {
    xform m_DX;      // from the previous motion frame to the current one
    xform m_MotionX; // the current motion frame, and those at the clip's start and stop, in the clip's space
    xform m_MotionStartX;
    xform m_MotionStopX;
    xform m_PrevRootX;     // the body at the previous time
    xform m_PrevLeftFootX; // the feet at the previous time, relative to the previous motion frame
    xform m_PrevRightFootX;
    xform m_TargetX;           // what target matching aims at, relative to the current motion frame
    float m_GravityWeight = 0; // how much gravity acts on the body, from 0 to 1
};

inline void ResetMotionOutput(MotionOutput& motion) { motion = MotionOutput(); }

/// Which parts of a MotionOutput a layer touches.
struct MotionMask {
    bool delta;        // m_DX and m_GravityWeight
    bool motionFrames; // m_MotionX, m_MotionStartX, m_MotionStopX
    bool previousBody; // m_PrevRootX
    bool leftFoot;     // m_PrevLeftFootX. It goes with the pose's goal: the body slides by what lies between the two
    bool rightFoot;    // m_PrevRightFootX
    bool target;       // m_TargetX

    MotionMask(bool hasRootMotionBone, bool hasHuman, HumanPoseMask bodyMask);
};

void CopyMotionOutput(MotionOutput& destination, const MotionOutput& source, MotionMask mask);
/// The weighted sum of the sources, one weight each. If the weights sum to less than 1, the old value of `destination`
/// takes the rest. Scales are not blended.
void BlendMotionOutputs(MotionOutput& destination, std::span<const MotionOutput* const> sources, const float* weights,
                        MotionMask mask);
/// Lays a layer over the destination.
void LerpMotionOutput(MotionOutput& destination, const MotionOutput& layer, MotionMask mask, float weight);

} // namespace kinetra
