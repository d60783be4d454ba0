#include "Runtime/Particles/Rendering/ParticleRenderValues.h"
#include "Runtime/Particles/ParticleSystem.h"

void ParticleSystem::ComputeRenderValues(const ParticleStorage& particles, ParticleRenderValues& values,
                                         size_t end) const {
    const ParticleModules& m = m_Modules;
    const size_t first = values.colors.size();
    values.colors.insert(values.colors.end(), particles.color.data() + first, particles.color.data() + end);
    values.sizes.insert(values.sizes.end(), particles.size.data() + first, particles.size.data() + end);
    if (m.uv.enabled || !values.frames.empty()) values.frames.resize(end);

    if (m.color.enabled) m.color.Update(particles, values.colors.data(), first, end);
    if (m.colorBySpeed.enabled) m.colorBySpeed.Update(particles, values.colors.data(), first, end);
    if (m.size.enabled) m.size.Update(particles, values.sizes.data(), first, end);
    if (m.sizeBySpeed.enabled) m.sizeBySpeed.Update(particles, values.sizes.data(), first, end);
    if (m.uv.enabled) m.uv.Update(particles, values.frames.data(), first, end);
}

UVModule::Tiles ParticleSystem::GetTextureSheetTiles() const {
    return m_Modules.uv.enabled ? m_Modules.uv.GetNumTiles() : UVModule::Tiles();
}
