#pragma once
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Particles/Legacy/LegacyParticle.h"

/// Base of the renderers that draw a legacy emitter's particles.
class LegacyParticleRenderer : public Renderer {
    LEGACY_PARTICLE_CLASS(LegacyParticleRenderer, Renderer, 26)

    void ParticlesChanged() { SetPendingSceneUpdate(true); }

protected:
    using Renderer::Renderer;
};
