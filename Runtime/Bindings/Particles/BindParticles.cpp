#include "Runtime/Bindings/Particles/BindParticles.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Graphics/Particle.h"
#include "ScriptApi/Graphics/ParticleSystem.h"

namespace {
using Self = UlmarEngine::ParticleSystem;

bool IsStopped(const Self* self) {
    ParticleSystem::SyncJobs();
    return Unwrap<ParticleSystem>(self).IsStopped();
}
void Play(Self* self) { Unwrap<ParticleSystem>(self).Play(); }
void Stop(Self* self) { Unwrap<ParticleSystem>(self).Stop(); }
void Clear(Self* self) { Unwrap<ParticleSystem>(self).Clear(); }

void BindParticleNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.ParticleSystem::get_isStopped", IsStopped);
    binder.Bind("UlmarEngine.ParticleSystem::Internal_Play", Play);
    binder.Bind("UlmarEngine.ParticleSystem::Internal_Stop", Stop);
    binder.Bind("UlmarEngine.ParticleSystem::Internal_Clear", Clear);
}
} // namespace

void BindParticles() {
    Script::RegisterTypes<Self, UlmarEngine::Particle>();
    BindNatives(BindParticleNatives);
}
