#pragma once
#include <span>

class Animator;

// A frame of many animators at once. Each stage is one group of jobs for all of them, and whatever runs scripts
// happens on the main thread between the stages. An animator that a script unbinds or destroys meanwhile takes no
// further part. Times are in seconds.

/// Runs state machines and layers, fires animation events, then applies root motion: through a script's OnAnimatorMove,
/// else to a rigid body or character controller, else to the transform.
void EvaluateAnimators(std::span<Animator* const> animators, float deltaTime, float unscaledDeltaTime);

/// Poses the animators that are visible and have been evaluated: retargets humans and solves IK, again after
/// OnAnimatorIK for each layer with an IK pass, then writes transforms and properties.
void ApplyAnimators(std::span<Animator* const> animators, float deltaTime);

inline void UpdateAnimators(std::span<Animator* const> animators, float deltaTime, float unscaledDeltaTime) {
    EvaluateAnimators(animators, deltaTime, unscaledDeltaTime);
    ApplyAnimators(animators, deltaTime);
}
