#pragma once
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Particles/ParticleMesh.h"
#include "Runtime/Particles/Rendering/ParticleRenderSettings.h"

struct ParticleRenderValues;
struct ParticleStorage;

/// The camera's properties that billboards depend on.
struct BillboardView {
    Matrix4x4f worldToCamera;
    Vector3f velocity; // in world space
    // The view's width at camera-space depth z, which is negative in front, is width + z * widthPerDepth.
    float width = 0, widthPerDepth = 0;
};

/// Turns particles into quads, four vertices each, for all render modes but the mesh. Positions and normals are in
/// camera space.
class BillboardBuilder {
public:
    BillboardBuilder(const ParticleRenderSettings& settings, const BillboardView& view,
                     const Matrix4x4f& particleToWorld, int tilesX, int tilesY);

    /// It only writes to `vertices`, in order: they may be mapped GPU memory.
    void Write(const ParticleStorage& particles, const ParticleRenderValues& values, size_t first, size_t end,
               ParticleVertex* vertices) const;

private:
    struct Quad;
    struct SheetCorners;

    template <ParticleSystemRenderMode mode>
    Quad MakeQuad(const ParticleStorage& particles, size_t i, float size) const;
    template <ParticleSystemRenderMode mode> void WriteInMode(const ParticleStorage& particles,
                                                              const ParticleRenderValues& values, size_t first,
                                                              size_t end, ParticleVertex* vertices) const;
    SheetCorners GetSheetCorners(float frameValue) const;

    ParticleRenderSettings m_Settings;
    Matrix4x4f m_ParticleToCamera;
    Vector3f m_StreakBias; // the camera's movement, subtracted from a streak's velocity
    bool m_IsOrthographic;
    float m_SizeLimit, m_SizeLimitPerDepth;
    Simd::Float4 m_AxisA, m_AxisB;               // span the quads' plane, in camera space
    Simd::Float4 m_FlatNormal, m_BendA, m_BendB; // in camera space; corner normals bend by A and B along the two axes
    Vector2f m_Tiles, m_TileSize;
};
