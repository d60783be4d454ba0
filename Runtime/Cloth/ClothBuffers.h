#pragma once
#include "Platform/Physics/Cloth.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector4.h"

class Mesh;
class Transform;

/// A cloth's geometry in two numberings. The kit simulates particles: the mesh's vertices, welded by position. The
/// renderer draws vertices, each of which belongs to one particle; along the mesh's seams, particles have several.
/// Corner n of a triangle list is the same in `particleIndices` and in `indices`, through which tears are carried over.
struct ClothBuffers {
    template <class T> using Array = Vector<T, MemLabel::DynamicArray>;

    /// With `keepMeshLayout`, vertices are numbered as in the mesh, and no attributes are copied. There is room to tear
    /// until there are `tearMultiplier` times as many particles. Returns false for a mesh that can't be used.
    bool Fill(const Mesh& mesh, bool keepMeshLayout, unsigned tearMultiplier);
    void TransformToWorld(const Transform& transform);
    void Clear(); // keeps the memory

    PhysicsKit::ClothMeshData FillMeshData() { return {positions, normals, particleIndices, &writtenParticleCount}; }
    bool HasNewTears() const { return writtenParticleCount > particleCount; }
    void AddTornVertices(); // copies vertices whose particles have been split

    // One element for each particle. The kit writes these.
    Array<PhysicsKit::Vec3> positions, normals;
    Array<uint16_t> particleIndices;
    uint32_t writtenParticleCount = 0; // 0 once the renderer has taken what was written
    uint32_t particleCount = 0;        // particles to which vertices refer; fewer than written after a tear

    // One element for each vertex, but for the indices. Channels that the mesh doesn't have are empty.
    Array<uint16_t> remap; // the vertex's particle
    Array<Vector2f> uv[2];
    Array<ColorRGBA32> colors;
    Array<Vector4f> tangents;
    Array<uint16_t> indices;

private:
    void ForEachAttribute(auto visit);
    void CopyAttributes(const Mesh& mesh);
    bool HasSeams(std::span<const uint16_t> firstVertices) const;
    void KeepOnly(std::span<const uint16_t> firstVertices);
    size_t CountAffordableSplits() const;
};
