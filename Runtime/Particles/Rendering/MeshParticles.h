#pragma once
#include <span>

class BaseRenderer;
class DrawnParticles;
class ParticleMesh;
class VertexChannelBindings;

/// Draws a moved, turned and scaled copy of one of the meshes for each particle, in as few batches as 16-bit indices
/// allow. The particle's seed chooses its mesh.
void DrawMeshParticles(const DrawnParticles& drawn, std::span<const ParticleMesh* const> meshes,
                       const VertexChannelBindings& channels, const BaseRenderer& renderer);
