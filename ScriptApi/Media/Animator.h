#pragma once
#include "ScriptApi/Media/AnimatorStateInfo.h"
#include "ScriptApi/Media/RuntimeAnimatorController.h"
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// Moves through the states of a controller, each of which plays animations.
class Animator : public Behaviour {
public:
    static void Describe(Description<Animator>& type);
    static int32_t StringToHash(const String& name); ///< 0 for a null or empty name

    /// A trigger is a switch that a transition resets at its end. A transition that another one interrupts leaves it
    /// set, and starts again at the next chance unless a script resets it. An unknown name has no effect.
    void SetTrigger(const String& name);
    void ResetTrigger(const String& name);

    /// Jumps into a state, at a normalised time from 0 to 1.
    void Play(const String& stateName, int32_t layer, float normalizedTime);
    void Play(int32_t stateNameHash, int32_t layer, float normalizedTime);
    void Update(float deltaTime); ///< advances the animation immediately
    AnimatorStateInfo GetCurrentAnimatorStateInfo(int32_t layerIndex) const;
    Ref<RuntimeAnimatorController> runtimeAnimatorController() const; ///< null if none is set
};

} // namespace UlmarEngine
