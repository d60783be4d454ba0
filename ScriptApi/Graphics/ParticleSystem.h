#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// With its children, a system takes along those directly below it, and theirs in turn: a game object without one cuts
/// off what is below.
class ParticleSystem : public Component {
public:
    static void Describe(Description<ParticleSystem>& type);

    bool isStopped() const; ///< and without particles
    void Play() { Play(true); }
    void Play(bool withChildren);
    void Stop() { Stop(true); }
    void Stop(bool withChildren); ///< lets the particles live on
    void Clear() { Clear(true); }
    void Clear(bool withChildren);

    /// The system and its children, each before its own. None when it is null.
    static Array<Ref<ParticleSystem>> GetParticleSystems(const Ref<ParticleSystem>& root);

private:
    using Action = Native<void(ParticleSystem*)>;
    void Do(const Action& action, bool withChildren);
    static void GetDirectParticleSystemChildrenRecursive(const Ref<Transform>& transform,
                                                         List<Ref<ParticleSystem>>& particleSystems);
};

} // namespace UlmarEngine
