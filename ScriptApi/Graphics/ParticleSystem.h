#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// Calls with children also apply to the systems on direct child game objects, and recursively to theirs. A game object
/// without a system ends the recursion.
class ParticleSystem : public Component {
public:
    static void Describe(Description<ParticleSystem>& type);

    bool isStopped() const; ///< true once the last particle is gone, too
    void Play() { Play(true); }
    void Play(bool withChildren);
    void Stop() { Stop(true); }
    void Stop(bool withChildren); ///< stops emitting; existing particles live on
    void Clear() { Clear(true); }
    void Clear(bool withChildren);

    /// The root and all systems that a call with children applies to, parents before children. Empty if the root is
    /// null.
    static Array<Ref<ParticleSystem>> GetParticleSystems(const Ref<ParticleSystem>& root);

private:
    using Action = Native<void(ParticleSystem*)>;
    void Do(const Action& action, bool withChildren);
    static void GetDirectParticleSystemChildrenRecursive(const Ref<Transform>& transform,
                                                         List<Ref<ParticleSystem>>& particleSystems);
};

} // namespace UlmarEngine
