#pragma once
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Particles/ParticleStorage.h"
#include "Runtime/Particles/Rendering/ParticleRenderSettings.h"
#include "Runtime/Particles/Rendering/ParticleRenderValues.h"

class ParticleSystem;

/// The particles of one draw, in drawing order, with their colours, sizes and frames. A system alone is drawn from its
/// own storage, which is sorted in place; with children that have no renderer, all are gathered in world space.
///
/// Its arrays are static scratch memory, since large systems would overflow the temporary stack. So only one may exist
/// at a time.
class DrawnParticles {
public:
    DrawnParticles(ParticleSystem& system, const ParticleRenderSettings& settings, const Matrix4x4f& view);

    static size_t Count(ParticleSystem& system); // number of particles in a draw of the system
    static void FreeScratchMemory();

    const ParticleStorage& GetParticles() const { return *m_Particles; }
    const ParticleRenderValues& GetValues() const;
    const Matrix4x4f& GetParticleToWorld() const { return m_ParticleToWorld; }

private:
    void Gather(std::span<ParticleSystem* const> systems, size_t count, bool withAxes);
    void Sort(ParticleSystemSortMode mode, const Matrix4x4f& view);

    ParticleStorage m_Gathered;
    ParticleStorage* m_Particles = &m_Gathered;
    Matrix4x4f m_ParticleToWorld;
};
