#pragma once
#include "Runtime/Interpolation/BodyFlight.h"

/// How a kinematic body is shown between two physics steps: on its way through the last one, in its parent's frame. So
/// a sword stays in its hand, and a sailor on deck, also a dynamic one whose ship an animation moves with the physics.
/// All poses are local ones of the transform.
class BodyGlide {
public:
    void NoteStep(const BodyPose& now);                   // after each step
    void NotePose(const BodyPose& now) { m_Known = now; } // which an animation has set for the next step
    void Follow(const BodyPose& now); // a script may have changed the transform: the body glides on from there
    void Jump();                      // a teleport isn't interpolated

    bool IsGliding() const { return m_After.has_value(); }
    /// What the transform is to show, or null if it can stay as it is.
    std::optional<BodyPose> GetPoseAt(float stepsSinceLast, bool extrapolates);
    /// What it is to return to before the next step, or null if it is there.
    std::optional<BodyPose> End();

private:
    bool HasJumpedTo(const BodyPose& now) const;

    std::optional<BodyPose> m_Before, m_After; // the last step
    std::optional<BodyPose> m_Posed;           // the transform's own pose, while it shows another
    BodyPose m_Known;                          // the transform's, as last read or shown
};
