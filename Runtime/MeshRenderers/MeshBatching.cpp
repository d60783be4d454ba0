#include "Runtime/MeshRenderers/MeshBatching.h"
#include "Runtime/Camera/Scene/DrawMesh.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Settings/BuildSettings.h"
#include <bit>

// Limits for one mesh in a dynamic batch. An attribute is one channel of one vertex.
static constexpr uint32_t kMaxDynamicMeshVertices = 300;
static constexpr uint32_t kMaxDynamicMeshAttributes = 900;
// Limits for a whole batch.
static constexpr uint32_t kMaxDynamicVertices = 0xFFFF;
static constexpr uint32_t kMaxDynamicIndices = 32000;
static constexpr uint32_t kMaxStaticIndices = GetDefaultBatchVertexLimit();
// The degenerate indices that a triangle strip may need, as the first of a batch and as a later one.
static constexpr uint32_t kFirstStripIndices = 1, kStripJoinIndices = 3;

bool CanUseDynamicBatching(const Mesh& mesh, uint32_t channelMask, uint32_t vertexCount) {
    if (mesh.GetStreamCompression() != StreamCompression::Off || !mesh.HasIndexData() || !mesh.HasVertexData())
        return false;
    return vertexCount <= kMaxDynamicMeshVertices &&
           vertexCount * uint32_t(std::popcount(channelMask)) <= kMaxDynamicMeshAttributes;
}

namespace {
/// An instance that has something to draw, with the data that batching needs.
struct MeshDraw {
    const BatchInstance* instance;
    Mesh* mesh;
    VBO* buffer;
    const SubMesh* subMesh;
    uint32_t channels; // channels that the pass reads and the mesh has
    bool isStatic;

    bool CanFollow(const MeshDraw& first) const {
        return instance->transformType == first.instance->transformType && isStatic == first.isStatic &&
               subMesh->topology == first.subMesh->topology && channels == first.channels;
    }
    uint32_t CountIndices(uint32_t extraForStrip) const {
        return subMesh->indexCount + (subMesh->topology == kPrimitiveTriangleStrip ? extraForStrip : 0);
    }
};
using MeshDraws = std::span<const MeshDraw>;

class MeshBatcher {
public:
    MeshBatcher(const VertexChannelBindings& channels, Renderer& firstRenderer)
        : m_Channels(channels),
          m_FirstRenderer(firstRenderer) {}

    /// Draws as many from the front as go together, and returns their count.
    size_t DrawRun(MeshDraws draws) {
        if (draws[0].isStatic) return DrawStaticRun(draws);
        if (CanBeginDynamicRun(draws[0])) return DrawDynamicRun(draws);
        return DrawOneByOne(draws.first(1));
    }

private:
    size_t DrawOneByOne(MeshDraws run) {
        for (const MeshDraw& draw : run) {
            PrepareDrawCall(m_InverseScale);
            m_Device.SetWorldMatrixAndType(draw.instance->worldMatrix, draw.instance->transformType);
            DrawMeshSubsetWithBuffer(*draw.buffer, *draw.mesh, m_Channels, draw.instance->subsetIndex);
        }
        return run.size();
    }

    size_t DrawStaticRun(MeshDraws draws) {
        const MeshDraw& first = draws[0];
        size_t count = 1;
        for (uint32_t indexCount = first.CountIndices(kFirstStripIndices); count < draws.size(); ++count) {
            const MeshDraw& next = draws[count];
            indexCount += next.CountIndices(kStripJoinIndices);
            if (!next.CanFollow(first) || next.buffer != first.buffer || indexCount > kMaxStaticIndices) break;
        }
        const MeshDraws run = draws.first(count);
        if (count < 2 || !first.mesh->HasIndexData()) return DrawOneByOne(run);

        const IndexBufferData indices = first.mesh->GetIndexBufferData();
        PrepareDrawCall(m_InverseScale);
        m_Device.BeginStaticBatching(m_Channels, first.subMesh->topology);
        for (const MeshDraw& draw : run) {
            const SubMesh& part = *draw.subMesh;
            m_Device.StaticBatchMesh(part.firstVertex, part.vertexCount, indices, part.firstByte, part.indexCount);
        }
        m_Device.EndStaticBatching(*first.buffer, first.instance->worldMatrix, first.instance->transformType,
                                   int(first.mesh->GetChannelsInVBO()));
        first.mesh->SetCurrentCPUFence(m_Device.InsertCPUFence());
        return count;
    }

    bool IsSmall(const MeshDraw& draw) const {
        return CanUseDynamicBatching(*draw.mesh, m_Channels.GetSourceMask(), draw.subMesh->vertexCount);
    }
    bool CanBeginDynamicRun(const MeshDraw& first) const {
        return m_BatchesDynamically && IsSmall(first) && first.CountIndices(kFirstStripIndices) < kMaxDynamicIndices &&
               first.subMesh->topology != kPrimitiveLineStrip;
    }

    size_t DrawDynamicRun(MeshDraws draws) {
        const MeshDraw& first = draws[0];
        uint32_t vertexCount = first.subMesh->vertexCount, indexCount = first.CountIndices(kFirstStripIndices);
        size_t count = 1;
        for (; count < draws.size(); ++count) {
            const MeshDraw& next = draws[count];
            if (!next.CanFollow(first) || !IsSmall(next)) break;
            const uint32_t vertices = vertexCount + next.subMesh->vertexCount;
            const uint32_t indices = indexCount + next.CountIndices(kStripJoinIndices);
            if (vertices > kMaxDynamicVertices || indices > kMaxDynamicIndices) break;
            vertexCount = vertices;
            indexCount = indices;
        }
        if (!vertexCount || !indexCount) return count;

        const MeshDraws run = draws.first(count);
        const bool needsTangents = m_Channels.GetSourceMask() & kTangentChannel;
        if (count < 2 || (needsTangents && !gGraphicsCaps.canBatchTangents) ||
            !DrawDynamicBatch(run, vertexCount, indexCount))
            DrawOneByOne(run);
        return count;
    }

    bool DrawDynamicBatch(MeshDraws run, uint32_t vertexCount, uint32_t indexCount) {
        const MeshDraw& first = run[0];
        const uint32_t fence = m_Device.GetNextCPUFence();
        if (!m_Device.BeginDynamicBatching(m_Channels, first.channels, vertexCount, indexCount,
                                           first.subMesh->topology))
            return false;

        const Mesh* described = nullptr; // instances of one mesh follow each other, as they are sorted
        VertexBufferData vertices;
        IndexBufferData indices;
        for (const MeshDraw& draw : run) {
            if (std::exchange(described, draw.mesh) != draw.mesh) {
                vertices = draw.mesh->GetVertexBufferData(first.channels);
                indices = draw.mesh->GetIndexBufferData();
                draw.mesh->SetCurrentCPUFence(fence);
            }
            const SubMesh& part = *draw.subMesh;
            m_Device.DynamicBatchMesh(draw.instance->worldMatrix, vertices, part.firstVertex, part.vertexCount, indices,
                                      part.firstByte, part.indexCount);
        }

        // Each instance's own scale is now in the lengths of its normals.
        int transformType = first.instance->transformType;
        if (transformType & kUniformScaleTransform)
            transformType = (transformType & ~kNormalizationMask) | kNonUniformScaleTransform;
        PrepareDrawCall(1);
        m_Device.EndDynamicBatching(transformType);
        m_Device.InsertCPUFence();
        return true;
    }

    void PrepareDrawCall(float inverseScale) {
        m_FirstRenderer.SendCustomPropertiesToDevice(); // the device forgets them after each draw call
        m_Device.SetInverseScale(inverseScale);
    }

    GfxDevice& m_Device = GetGfxDevice();
    const VertexChannelBindings& m_Channels;
    Renderer& m_FirstRenderer;
    const float m_InverseScale = m_Device.GetBuiltinParamValues().scale.w;
    const bool m_BatchesDynamically = GetBuildSettings().enableDynamicBatching;
};

uint32_t GetDrawableChannels(const Mesh& mesh) {
    return mesh.GetAvailableChannels() | (mesh.HasChannel(kShaderChannelTexCoord0) ? kUv1Channel : 0);
}
} // namespace

void DrawMeshInstances(std::span<const BatchInstance> instances, const VertexChannelBindings& channels) {
    const uint32_t channelMask = channels.GetSourceMask() | kPositionChannel;
    TempVector<MeshDraw> draws;
    draws.reserve(instances.size());
    for (const BatchInstance& instance : instances) {
        auto& renderer = static_cast<MeshRenderer&>(*instance.renderer);
        Mesh* mesh = renderer.GetMeshForRendering();
        VBO* buffer = mesh ? mesh->PrepareVertexBuffer(channelMask) : nullptr;
        const SubMesh* subMesh = buffer ? mesh->GetSubMeshClamped(instance.subsetIndex) : nullptr;
        if (!subMesh) continue;
        draws.push_back({&instance, mesh, buffer, subMesh, GetDrawableChannels(*mesh) & channelMask,
                         renderer.IsStaticallyBatched()});
    }
    if (draws.empty()) return;

    MeshBatcher batcher(channels, *instances[0].renderer);
    MeshDraws rest = draws;
    while (!rest.empty()) {
        const size_t drawnCount = batcher.DrawRun(rest);
        rest = rest.subspan(drawnCount);
    }
}
