/*
 * Starts, stops and clears particle systems, alone or together with those below them in the
 * hierarchy. The public calls differ just in the engine function that they hand to Do, which
 * applies it to this system or to the list that GetParticleSystems gathers by walking the
 * transforms. The list is complete before the first engine call.
 */
#include "ScriptApi/Graphics/ParticleSystem.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine {
namespace {
Native<bool(const ParticleSystem*)> getIsStopped{"UlmarEngine.ParticleSystem::get_isStopped"};
Native<void(ParticleSystem*)> internalPlay{"UlmarEngine.ParticleSystem::Internal_Play"};
Native<void(ParticleSystem*)> internalStop{"UlmarEngine.ParticleSystem::Internal_Stop"};
Native<void(ParticleSystem*)> internalClear{"UlmarEngine.ParticleSystem::Internal_Clear"};
} // namespace

void ParticleSystem::Describe(Description<ParticleSystem>& type) {
    type.Class<Component>("UlmarEngine.ParticleSystem");
    type.Property("isStopped", &ParticleSystem::isStopped);
    // The template argument picks the overload, since each of these names exists with and without
    // the flag.
    type.Method<void()>("Play", &ParticleSystem::Play);
    type.Method<void(bool)>("Play", &ParticleSystem::Play);
    type.Method<void()>("Stop", &ParticleSystem::Stop);
    type.Method<void(bool)>("Stop", &ParticleSystem::Stop);
    type.Method<void()>("Clear", &ParticleSystem::Clear);
    type.Method<void(bool)>("Clear", &ParticleSystem::Clear);
}

bool ParticleSystem::isStopped() const { return getIsStopped(this); }
void ParticleSystem::Play(bool withChildren) { Do(internalPlay, withChildren); }
void ParticleSystem::Stop(bool withChildren) { Do(internalStop, withChildren); }
void ParticleSystem::Clear(bool withChildren) { Do(internalClear, withChildren); }

void ParticleSystem::Do(const Action& action, bool withChildren) {
    if (!withChildren) return action(this);
    const auto systems = GetParticleSystems(this);
    // A non-null root is the list's first entry, so an empty list means that this component's
    // reference tested as null.
    if (systems.empty()) throw NullReferenceException("The particle system has been destroyed.");
    for (auto& system : systems) action(&*system);
}
Array<Ref<ParticleSystem>> ParticleSystem::GetParticleSystems(const Ref<ParticleSystem>& root) {
    if (!root) return {};
    Array<Ref<ParticleSystem>> systems{root};
    GetDirectParticleSystemChildrenRecursive(root->transform(), systems);
    return systems;
}
void ParticleSystem::GetDirectParticleSystemChildrenRecursive(const Ref<Transform>& transform,
                                                              List<Ref<ParticleSystem>>& particleSystems) {
    for (const auto& child : *transform) {
        auto system = child->gameObject()->GetComponent<ParticleSystem>();
        // Skips the whole branch: if a child has no system but a grandchild has one, the
        // grandchild isn't reached.
        if (!system) continue;
        // Adding before descending is what puts parents ahead of their children.
        particleSystems.Add(system);
        GetDirectParticleSystemChildrenRecursive(child, particleSystems);
    }
}

} // namespace UlmarEngine
