#include "Runtime/Sprites/SpriteDrawing.h"
#include "Runtime/GfxDevice/Geometry/BatchGeometry.h"
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Settings/ActiveColorSpace.h"
#include "Runtime/Shaders/PropertyBlock.h"
#include "Runtime/Sprites/Sprite.h"
#include "Runtime/Sprites/SpriteRenderer.h"
#include <cassert>

static constexpr size_t kMaxBatchIndices = 2048; // a larger sprite is a batch of its own

uint32_t GetSpriteVertexChannels(uint32_t requiredChannels) {
    constexpr uint32_t kNormal = ChannelMask(kShaderChannelNormal), kTangent = ChannelMask(kShaderChannelTangent);
    constexpr uint32_t kAlways =
        ChannelMask(kShaderChannelVertex) | ChannelMask(kShaderChannelColor) | ChannelMask(kShaderChannelTexCoord0);
    if (requiredChannels & kTangent) return kAlways | kNormal | kTangent; // no vertex kernel writes tangents alone
    return kAlways | (requiredChannels & kNormal);
}

static ColorRGBA32 GetTint(const SpriteRenderer& renderer) {
    return ColorRGBA32::FromColorRGBAf(GammaToActiveColorSpace(renderer.GetColor()));
}

/// Null when there is nothing to draw.
static Sprite* GetSpriteWithGeometry(const SpriteRenderer& renderer) {
    Sprite* sprite = renderer.GetSprite();
    return sprite && !sprite->GetRenderDataForDrawing().indices.empty() ? sprite : nullptr;
}

void DrawSprite(const SpriteRenderer& renderer, const VertexChannelBindings& channels) {
    const Sprite* sprite = GetSpriteWithGeometry(renderer);
    if (!sprite) return;
    const SpriteRenderData& data = sprite->GetRenderData();
    const auto vertexCount = uint32_t(data.vertices.size()), indexCount = uint32_t(data.indices.size());
    const uint32_t mask = GetSpriteVertexChannels(channels.GetSourceMask());

    DynamicVBO& buffer = GetGfxDevice().GetDynamicVBO();
    void* vertices;
    uint16_t* indices;
    if (!buffer.GetChunk(mask, vertexCount, indexCount, DynamicVBO::kChunkIndexedTriangles, vertices, indices)) return;
    TransformSpriteVerticesForBatch(vertices, {}, data.vertices.data(), vertexCount, GetTint(renderer), mask);
    std::ranges::copy(data.indices, indices);
    buffer.ReleaseChunk(vertexCount, indexCount);
    renderer.SendCustomPropertiesToDevice();
    buffer.DrawChunk(channels);
}

namespace {
class SpriteBatch {
public:
    explicit SpriteBatch(const VertexChannelBindings& channels) : m_Channels(channels) {}

    void Add(const BatchInstance& instance, Sprite& sprite) {
        const SpriteRenderData& data = sprite.GetRenderData();
        if (m_IndexCount + data.indices.size() > kMaxBatchIndices ||
            m_VertexCount + data.vertices.size() > SpriteRenderData::kMaxVertices)
            Flush();
        assert(m_EntryCount < std::size(m_Entries));
        m_Entries[m_EntryCount++] = {&instance, &sprite};
        m_IndexCount += uint32_t(data.indices.size());
        m_VertexCount += uint32_t(data.vertices.size());
    }

    void Flush() {
        if (m_EntryCount) RenderBatch();
        m_EntryCount = m_IndexCount = m_VertexCount = 0;
    }

private:
    struct Entry {
        const BatchInstance* instance;
        Sprite* sprite;
    };

    void RenderBatch() {
        GfxDevice& device = GetGfxDevice();
        const uint32_t mask = GetSpriteVertexChannels(m_Channels.GetSourceMask());
        const uint32_t fence = device.GetNextCPUFence();
        if (!device.BeginDynamicBatching(m_Channels, mask, m_VertexCount, m_IndexCount, kPrimitiveTriangles)) return;
        for (auto [instance, sprite] : std::span(m_Entries, m_EntryCount)) {
            const SpriteRenderData& data = sprite->GetRenderData();
            sprite->SetCPUFence(fence);
            device.DynamicBatchSprite(instance->worldMatrix, data.vertices.data(), uint32_t(data.vertices.size()),
                                      data.indices.data(), uint32_t(data.indices.size()),
                                      GetTint(static_cast<SpriteRenderer&>(*instance->renderer)));
        }
        const BatchInstance& first = *m_Entries[0].instance;
        first.renderer->SendCustomPropertiesToDevice();
        device.SetInverseScale(1);
        device.EndDynamicBatching(first.transformType); // equal for all instances of a batch
        device.InsertCPUFence();
    }

    const VertexChannelBindings& m_Channels;
    Entry m_Entries[kMaxBatchIndices / 3]; // each entry has at least one triangle
    uint32_t m_EntryCount = 0, m_IndexCount = 0, m_VertexCount = 0;
};
} // namespace

void DrawSpriteInstances(std::span<const BatchInstance> instances, const VertexChannelBindings& channels) {
    SpriteBatch batch(channels);
    for (const BatchInstance& instance : instances)
        if (Sprite* sprite = GetSpriteWithGeometry(static_cast<SpriteRenderer&>(*instance.renderer)))
            batch.Add(instance, *sprite);
    batch.Flush();
}
