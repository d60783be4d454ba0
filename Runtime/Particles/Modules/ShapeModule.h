#pragma once
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Particles/Modules/ParticleSystemModule.h"
#include "Runtime/Particles/ParticleMesh.h"
#include "Runtime/Particles/Values/ParticleRandom.h"

/// Where new particles start and where they head. Shapes lie about the emitter's origin and open along its z axis.
struct ShapeModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "ShapeModule";
    enum Type : int {
        kSphere,
        kSphereShell,
        kHemisphere,
        kHemisphereShell,
        kCone, // starts on the base disc
        kBox,
        kMesh,
        kConeRim,
        kConeVolume,
        kConeVolumeShell,
    };
    enum PlacementMode : int { kOnVertices, kOnEdges, kOnTriangles };

    Type type = kCone;
    float radius = 1;
    float angle = 25; // between a cone's axis and its side, in degrees
    float length = 5; // of kConeVolume and kConeVolumeShell
    Vector3f boxSize = {1, 1, 1};
    PlacementMode placementMode = kOnVertices;
    PPtr<Mesh> mesh{0};           // takes effect at the next awake
    bool randomDirection = false; // kCone and kConeRim still keep within their angle

    ShapeModule() { enabled = true; }
    void Validate();

    // Called on the main thread, while no job runs
    void BindMesh(Object& system);
    void ResetSeed(const ParticleSystemSettings& settings);
    void BuildMeshCaches();
    void ClearCachedMesh();

    /// Moves the particles from `first` on into the shape and turns their velocities, which keep their lengths.
    void Emit(const ParticleSystemState& state, ParticleStorage& particles, const Matrix4x4f& emitMatrix, size_t first);
    /// The local box that particles reach when they travel between these two distances from the shape.
    MinMaxAABB CalculateProceduralBounds(const Vector3f& emitterScale, float nearTravel, float farTravel) const;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.SetVersion(2);
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(type, "type");
        transfer.Transfer(radius, "radius");
        transfer.Transfer(angle, "angle");
        transfer.Transfer(length, "length");
        transfer.Transfer(boxSize.x, "boxX");
        transfer.Transfer(boxSize.y, "boxY");
        transfer.Transfer(boxSize.z, "boxZ");
        transfer.Transfer(placementMode, "placementMode");
        transfer.Transfer(mesh, "m_Mesh");
        transfer.Transfer(randomDirection, "randomDirection");
        transfer.Align();
    }

private:
    struct Sample;
    struct Triangle {
        float runningArea; // sum of the areas up to and including this triangle
        uint16_t corners[3];
    };

    bool IsFlatCone() const { return type == kCone || type == kConeRim; }
    Vector2f GetConeSineAndCosine() const;
    Sample SampleSphere();
    Sample SampleCone(const Vector2f& sineAndCosine);
    Sample SampleBox();
    Sample SampleMesh();
    Sample SampleMeshSurface();
    void MeasureTriangles();
    MinMaxAABB GetShapeBox() const;
    MinMaxAABB GetDirectionBox() const;

    ParticleMesh m_CachedMesh;
    Vector<Triangle, MemLabel::DynamicArray> m_Triangles; // the largest first
    Rand m_Random{0};
};
