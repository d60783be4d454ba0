#include "Runtime/Sprites/Sprite.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr float kSmallestTightSize = 32; // pixels; below it, more vertices cost more than the fill they save
static constexpr float kBoundsDepthExtent = 0.1f;

template <> struct StoredForm<SpriteVertex> {
    static constexpr const char* kTypeName = "SpriteVertex";
    template <class Kind> static void Transfer(SpriteVertex& vertex, Kind& transfer) {
        transfer.SetVersion(2);
        transfer.Transfer(vertex.position, "pos");
    }
};

template <class Kind> void Sprite::Transfer(Kind& transfer) {
    if (transfer.IsReading()) WaitOnFence();
    Super::Transfer(transfer);
    transfer.Transfer(m_Rect, "m_Rect");
    transfer.Transfer(m_Offset, "m_Offset");
    transfer.Transfer(m_Border, "m_Border");
    transfer.Transfer(m_PixelsToUnits, "m_PixelsToUnits");
    transfer.Transfer(m_Extrude, "m_Extrude");
    transfer.Transfer(m_RD, "m_RD");
    transfer.Align();
    if (!transfer.IsReading()) return;

    m_RD.uvPending = true;
    if (m_RD.IsValidTriangleList()) return;
    ReportErrorAbout(GetInstanceID(), "Sprite '%s' is damaged: its %zu indices are no triangles of its %zu vertices",
                     GetName(), m_RD.indices.size(), m_RD.vertices.size());
    m_RD.vertices.clear();
    m_RD.indices.clear();
}
IMPLEMENT_TRANSFER(Sprite)

void Sprite::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    UpdateUVs();
}

void Sprite::ReleaseMainThreadResources() {
    WaitOnFence();
    NotifyIntermediateRenderersOfAssetChange(m_IntermediateUsers, AssetChange::Deleted);
    m_RD = {};
    Super::ReleaseMainThreadResources();
}

size_t Sprite::GetExtraMemoryUsed() const {
    return std::span(m_RD.vertices).size_bytes() + std::span(m_RD.indices).size_bytes();
}

void Sprite::WaitOnFence() {
    if (std::exchange(m_FencePending, false)) GetGfxDevice().WaitOnCPUFence(m_Fence);
}

// ---- The mesh

void Sprite::Initialize(Texture2D& texture, const Rectf& rect, Vector2f pivot, float pixelsToUnits, uint32_t extrude,
                        SpriteMeshType meshType, const Vector4f& border) {
    WaitOnFence();
    m_Rect = rect;
    m_Offset = {(rect.x + rect.width * pivot.x) - (rect.x + rect.width / 2),
                (rect.y + rect.height * pivot.y) - (rect.y + rect.height / 2)};
    m_PixelsToUnits = pixelsToUnits;
    m_Extrude = extrude;
    m_Border = border;
    m_RD.texture = &texture;

    const bool isLarge = rect.width >= kSmallestTightSize && rect.height >= kSmallestTightSize;
    if (meshType == SpriteMeshType::Tight && isLarge && texture.HasPixels()) {
        GenerateTightMesh();
        m_RD.settingsRaw |= SpriteRenderData::kTightMesh;
    } else {
        m_RD.GenerateFullRectMesh(rect, m_Offset, pixelsToUnits);
        m_RD.textureRect = rect;
        m_RD.settingsRaw &= ~SpriteRenderData::kTightMesh;
    }
    m_RD.settingsRaw |= SpriteRenderData::kUsesUVTransform;
    m_RD.textureRectOffset = {m_RD.textureRect.x - rect.x, m_RD.textureRect.y - rect.y};
    m_RD.uvPending = true;
}

void Sprite::GenerateTightMesh() {
    m_RD.textureRect = {};
    GenerateSpriteOutline({m_RD.texture, m_Rect, m_Offset, m_PixelsToUnits}, {.extrude = m_Extrude}, nullptr, &m_RD);
    m_RD.textureRect.x += m_Rect.x;
    m_RD.textureRect.y += m_Rect.y;
}

void Sprite::GenerateOutline(uint32_t alphaTolerance, uint32_t holeFlags, SpriteOutlinePaths& paths, int extrude,
                             float detail) const {
    const OutlineSettings settings = {alphaTolerance, holeFlags, extrude < 0 ? m_Extrude : uint32_t(extrude), detail};
    GenerateSpriteOutline({m_RD.texture, m_Rect, m_Offset, m_PixelsToUnits}, settings, &paths, nullptr);
}

void Sprite::UpdateUVs() {
    if (m_RD.texture) WaitOnFence(); // without a texture, no vertex is written
    m_RD.ApplyUVTransform();
}

void InvalidateSpriteUVs() {
    for (Sprite* sprite : FindObjectsOfClass<Sprite>()) sprite->m_RD.uvPending = true;
}

// ---- Measures

AABB Sprite::GetBounds() const {
    const Vector2f half = Vector2f{m_Rect.width, m_Rect.height} / m_PixelsToUnits / 2;
    const Vector2f center = -m_Offset / m_PixelsToUnits;
    return {{center.x, center.y, 0}, {half.x, half.y, kBoundsDepthExtent}};
}

Vector4f Sprite::PixelsToUV(const Vector4f& corners) const {
    const Texture2D* texture = m_RD.texture;
    if (!texture) return {0, 0, 1, 1};
    const float width = float(texture->GetGLWidth()), height = float(texture->GetGLHeight());
    return {corners.x / width, corners.y / height, corners.z / width, corners.w / height};
}

Vector4f Sprite::GetOuterUV() const {
    const Rectf& rect = m_RD.textureRect;
    return PixelsToUV({rect.x, rect.y, rect.GetXMax(), rect.GetYMax()});
}

Vector4f Sprite::GetInnerUV() const {
    const Rectf& rect = m_RD.textureRect;
    const Vector4f inset = m_Border - GetPadding(); // the border is measured from the sprite's own rectangle
    return PixelsToUV({rect.x + inset.x, rect.y + inset.y, rect.GetXMax() - inset.z, rect.GetYMax() - inset.w});
}

Vector4f Sprite::GetPadding() const {
    const Vector2f offset = m_RD.textureRectOffset;
    return {offset.x, offset.y, m_Rect.width - (offset.x + m_RD.textureRect.width),
            m_Rect.height - (offset.y + m_RD.textureRect.height)};
}
