#pragma once
#include "Runtime/Animator/Animator.h"

/// Drives all animators from the player loop. Those of the frame are evaluated after the scripts' Update and applied
/// before LateUpdate; those that animate physics are evaluated before each step of the simulation and applied after it.
class AnimatorManager : public Labeled<MemLabel::Animation> {
public:
    static void Create(); // also fills the player loop's slots
    static void Destroy();

    void AddAnimator(MemberList<Animator>::Node& node, AnimatorUpdateMode mode); // node.Leave() removes it

    void FixedEvaluatePass();
    void FixedApplyPass();
    void EvaluatePass();
    void ApplyPass();

private:
    MemberList<Animator> m_FrameAnimators, m_PhysicsAnimators;
};

AnimatorManager* GetAnimatorManager(); // null before Create and after Destroy
