#pragma once
#include "Platform/Physics/Cloth.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector4.h"

class Mesh;
class Transform;

/// A cloth's vertices in two numberings. The kit simulates particles: the mesh's vertices, welded by position. What is
/// drawn are vertices, each of which shows one particle; there are more of them where the mesh has seams. Corner n of
/// `particleIndices` is corner n of `indices`, which is how a tear finds its way from one numbering to the other.
struct ClothBuffers {
    template <class T> using Array = Vector<T, MemLabel::DynamicArray>;

    /// With `keepMeshLayout` the vertices are the mesh's own, and no attributes are copied. The particles get room to
    /// become `tearMultiplier` times as many. False for a mesh that can't be used.
    bool Fill(const Mesh& mesh, bool keepMeshLayout, unsigned tearMultiplier);
    void TransformToWorld(const Transform& transform);
    void Clear(); // the storage stays

    PhysicsKit::ClothMeshData FillMeshData() { return {positions, normals, particleIndices, &writtenParticleCount}; }
    bool HasNewTears() const { return writtenParticleCount > particleCount; }
    void AddTornVertices();

    // By particle; the kit writes them.
    Array<PhysicsKit::Vec3> positions, normals;
    Array<uint16_t> particleIndices;
    uint32_t writtenParticleCount = 0; // 0 once the renderer has taken what was written
    uint32_t particleCount = 0;        // that the vertices account for

    // By vertex. A channel that the mesh lacks is empty.
    Array<uint16_t> remap; // its particle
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
