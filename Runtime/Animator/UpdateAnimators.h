#pragma once
#include <span>

class Animator;

// A frame of many animators at once. Each stage is one group of jobs for all of them, and whatever runs scripts
// happens on the main thread between the stages. An animator that a script unbinds or destroys meanwhile takes no
// further part. Times are in seconds.

/// State machines and layers; then animation events; then root motion, which goes to a script's OnAnimatorMove, else
/// to a body of the game object, else to its transform.
void EvaluateAnimators(std::span<Animator* const> animators, float deltaTime, float unscaledDeltaTime);

/// For those that are visible and have been evaluated: retargeting and IK, again after OnAnimatorIK for each layer that
/// has an IK pass; then transforms and properties are written.
void ApplyAnimators(std::span<Animator* const> animators, float deltaTime);

inline void UpdateAnimators(std::span<Animator* const> animators, float deltaTime, float unscaledDeltaTime) {
    EvaluateAnimators(animators, deltaTime, unscaledDeltaTime);
    ApplyAnimators(animators, deltaTime);
}
