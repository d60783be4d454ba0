#include "Runtime/Particles/Rendering/MeshParticles.h"
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Meshes/VertexLayout.h"
#include "Runtime/Particles/ParticleMesh.h"
#include "Runtime/Particles/Rendering/DrawnParticles.h"
#include "Runtime/Particles/Values/PackedColor.h"

namespace {
constexpr size_t kMaxBatchVertices = 65535, kMaxBatchIndices = 32000; // a mesh with more indices is a batch by itself

struct MeshBatch {
    size_t first = 0, end = 0; // half-open range of particles
    size_t vertexCount = 0, indexCount = 0;
};

class MeshParticleWriter {
public:
    MeshParticleWriter(const DrawnParticles& drawn, std::span<const ParticleMesh* const> meshes, uint32_t channelMask)
        : m_Particles(drawn.GetParticles()),
          m_Values(drawn.GetValues()),
          m_Meshes(meshes),
          m_ChannelMask(channelMask) {}

    MeshBatch PlanBatch(size_t first) const {
        MeshBatch batch = {first, first};
        for (; batch.end < m_Particles.GetCount(); ++batch.end) {
            const ParticleMesh& mesh = ChooseMesh(batch.end);
            const size_t vertices = batch.vertexCount + mesh.vertices.size();
            const size_t indices = batch.indexCount + mesh.indices.size();
            if (batch.end > first && (vertices > kMaxBatchVertices || indices > kMaxBatchIndices)) break;
            batch.vertexCount = vertices;
            batch.indexCount = indices;
        }
        return batch;
    }

    void Write(const MeshBatch& batch, std::byte* vertices, uint16_t* indices) const {
        size_t firstVertex = 0;
        for (size_t i = batch.first; i < batch.end; ++i) {
            const ParticleMesh& mesh = ChooseMesh(i);
            vertices = WriteVertices(mesh, i, vertices);
            for (uint16_t index : mesh.indices) *indices++ = uint16_t(firstVertex + index);
            firstVertex += mesh.vertices.size();
        }
    }

private:
    const ParticleMesh& ChooseMesh(size_t i) const {
        const float place = m_Particles.GetRandomFraction(i, RandomOffset::MeshChoice) * float(m_Meshes.size());
        return *m_Meshes[std::min(size_t(place), m_Meshes.size() - 1)];
    }

    std::byte* WriteVertices(const ParticleMesh& mesh, size_t i, std::byte* out) const {
        const float halfAngle = m_Particles.rotation[i] / 2, size = m_Values.sizes[i];
        const Vector3f axis = GetDirectionOr(m_Particles.axisOfRotation[i], {0, 1, 0}) * std::sin(halfAngle);
        Matrix4x4f pose;
        pose.SetTR(m_Particles.position[i], {axis.x, axis.y, axis.z, std::cos(halfAngle)});
        const ColorRGBA32 color = m_Values.colors[i];
        const bool hasNormal = m_ChannelMask & kNormalChannel, hasTangent = m_ChannelMask & kTangentChannel;

        const auto write = [&out](const auto& value) {
            memcpy(out, &value, sizeof value);
            out += sizeof value;
        };
        for (const ParticleVertex& vertex : mesh.vertices) {
            write(pose.TransformPoint(vertex.position * size));
            // Shaders can't normalize 0. Devices give meshes without normals the same.
            if (hasNormal) write(pose.TransformVector(vertex.normal == Vector3f() ? Vector3f(1, 1, 1) : vertex.normal));
            write(TintPackedColor(color, vertex.color));
            write(vertex.uv);
            if (!hasTangent) continue;
            write(pose.TransformVector({vertex.tangent.x, vertex.tangent.y, vertex.tangent.z}));
            write(vertex.tangent.w);
        }
        return out;
    }

    const ParticleStorage& m_Particles;
    const ParticleRenderValues& m_Values;
    std::span<const ParticleMesh* const> m_Meshes;
    uint32_t m_ChannelMask;
};
} // namespace

void DrawMeshParticles(const DrawnParticles& drawn, std::span<const ParticleMesh* const> meshes,
                       const VertexChannelBindings& channels, const BaseRenderer& renderer) {
    if (meshes.empty()) return;
    uint32_t channelMask = kPositionChannel | kColorChannel | kUv0Channel | (channels.GetSourceMask() & kNormalChannel);
    if (channels.GetSourceMask() & kTangentChannel) channelMask |= kNormalChannel | kTangentChannel;

    GfxDevice& device = GetGfxDevice();
    DynamicVBO& buffer = device.GetDynamicVBO();
    device.SetWorldMatrixAndType(drawn.GetParticleToWorld(), kNoScaleTransform);
    const MeshParticleWriter writer(drawn, meshes, channelMask);
    for (MeshBatch batch = writer.PlanBatch(0); batch.first < batch.end; batch = writer.PlanBatch(batch.end)) {
        if (batch.indexCount == 0) continue;
        const auto vertexCount = uint32_t(batch.vertexCount), indexCount = uint32_t(batch.indexCount);
        void* vertices;
        uint16_t* indices;
        if (!buffer.GetChunk(channelMask, vertexCount, indexCount, DynamicVBO::kChunkIndexedTriangles, vertices,
                             indices))
            return;
        writer.Write(batch, static_cast<std::byte*>(vertices), indices);
        buffer.ReleaseChunk(vertexCount, indexCount);
        renderer.SendCustomPropertiesToDevice();
        buffer.DrawChunk(channels);
    }
}
