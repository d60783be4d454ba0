#include "Runtime/Cloth/ClothBuffers.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/Cooking/CollisionMesh.h"
#include "Runtime/Physics/KitConversion.h"
#include <numeric>

static constexpr float kMinTangentLength = 1e-5f;

void ClothBuffers::ForEachAttribute(auto visit) {
    visit(uv[0], kShaderChannelTexCoord0);
    visit(uv[1], kShaderChannelTexCoord1);
    visit(colors, kShaderChannelColor);
    visit(tangents, kShaderChannelTangent);
}

void ClothBuffers::Clear() {
    particleCount = writtenParticleCount = 0;
    remap.clear();
    indices.clear();
    ForEachAttribute([](auto& values, ShaderChannel) { values.clear(); });
}

bool ClothBuffers::Fill(const Mesh& mesh, bool keepMeshLayout, unsigned tearMultiplier) {
    Clear();
    CollisionMeshData welded;
    if (!ExtractCollisionMeshData(mesh, welded, &indices)) return false;
    particleCount = uint32_t(welded.positions.size());
    particleIndices = std::move(welded.indices);
    remap = std::move(welded.remap);

    positions.resize(particleCount);
    for (size_t i = 0; i < particleCount; ++i) positions[i] = ToKit(welded.positions[i]);
    normals.assign(particleCount, {});
    if (mesh.HasChannel(kShaderChannelNormal)) {
        TempVector<Vector3f> meshNormals(remap.size());
        mesh.GetVertexData().ReadChannel(kShaderChannelNormal, meshNormals.data());
        for (size_t vertex = 0; vertex < remap.size(); ++vertex) normals[remap[vertex]] = ToKit(meshNormals[vertex]);
    } else {
        ReportWarning("Cloth simulation requires normals!");
    }
    if (keepMeshLayout) return true;

    CopyAttributes(mesh);
    TempVector<uint16_t> firstVertices(particleCount);
    for (size_t vertex = remap.size(); vertex-- > 0;) firstVertices[remap[vertex]] = uint16_t(vertex);
    if (!HasSeams(firstVertices)) KeepOnly(firstVertices);

    const size_t splits = std::min(size_t(tearMultiplier - 1) * particleCount, CountAffordableSplits());
    positions.resize(particleCount + splits);
    normals.resize(particleCount + splits);
    return true;
}

void ClothBuffers::CopyAttributes(const Mesh& mesh) {
    ForEachAttribute([&](auto& values, ShaderChannel channel) {
        if (!mesh.HasChannel(channel)) return;
        values.resize(remap.size());
        mesh.GetVertexData().ReadChannel(channel, values.data());
    });
}

bool ClothBuffers::HasSeams(std::span<const uint16_t> firstVertices) const {
    auto differs = [&](const auto& values) {
        for (size_t vertex = 0; vertex < values.size(); ++vertex)
            if (values[vertex] != values[firstVertices[remap[vertex]]]) return true;
        return false;
    };
    return differs(uv[0]) || differs(uv[1]) || differs(colors);
}

// Particles are numbered in the order of their first vertices, so values can move down in place.
void ClothBuffers::KeepOnly(std::span<const uint16_t> firstVertices) {
    ForEachAttribute([&](auto& values, ShaderChannel) {
        if (values.empty()) return;
        for (size_t i = 0; i < firstVertices.size(); ++i) values[i] = values[firstVertices[i]];
        values.resize(firstVertices.size());
    });
    remap.resize(particleCount);
    std::iota(remap.begin(), remap.end(), uint16_t(0));
    indices = particleIndices;
}

// Returns how many particles can be split before there are too many vertices for 16-bit indices. A split may copy every
// vertex of its particle.
size_t ClothBuffers::CountAffordableSplits() const {
    TempVector<size_t> vertexCounts(particleCount, 0);
    for (uint16_t particle : remap) ++vertexCounts[particle];
    const size_t room = VertexData::kMaxVertexCount - std::min<size_t>(remap.size(), VertexData::kMaxVertexCount);
    return room / std::ranges::max(vertexCounts);
}

void ClothBuffers::TransformToWorld(const Transform& transform) {
    const Quaternionf rotation = transform.GetRotation();
    for (size_t i = 0; i < particleCount; ++i) {
        positions[i] = ToKit(transform.TransformPoint(FromKit(positions[i])));
        normals[i] = ToKit(RotateVector(rotation, FromKit(normals[i])));
    }
    for (Vector4f& tangent : tangents) {
        Vector3f turned = RotateVector(rotation, {tangent.x, tangent.y, tangent.z});
        turned = Magnitude(turned) > kMinTangentLength ? Normalize(turned) : Vector3f{};
        tangent = {turned.x, turned.y, turned.z, tangent.w};
    }
    writtenParticleCount = particleCount;

    if (!IsMirrored(&transform)) return;
    for (Array<uint16_t>* corners : {&indices, &particleIndices}) // mirroring has turned the triangles inside out
        for (size_t i = 0; i + 2 < corners->size(); i += 3) std::swap((*corners)[i + 1], (*corners)[i + 2]);
}

void ClothBuffers::AddTornVertices() {
    if (!HasNewTears()) return;
    particleCount = writtenParticleCount;
    for (size_t corner = 0; corner < indices.size(); ++corner) {
        const uint16_t source = indices[corner];
        const uint16_t particle = particleIndices[corner];
        if (remap[source] == particle) continue;

        const auto copy = uint16_t(remap.size());
        remap.push_back(particle);
        ForEachAttribute([&](auto& values, ShaderChannel) {
            if (!values.empty()) values.push_back(values[source]);
        });
        for (size_t later = corner; later < indices.size(); ++later)
            if (indices[later] == source && particleIndices[later] == particle) indices[later] = copy;
    }
}
