#pragma once
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Meshes/IntermediateAssetUser.h"
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Sprites/Outline/SpriteOutline.h"
#include "Runtime/Sprites/SpriteRenderData.h"

enum class SpriteMeshType : int { FullRect, Tight };

/// A rectangle of a texture with a pivot, and a small mesh that shows it: a quad, or a tight mesh that follows the
/// alpha. Rectangles are in pixels from the texture's bottom left. Main thread only.
///     auto* sprite = CreateObjectAsleep<Sprite>();
///     sprite->Initialize(texture, {0, 0, 64, 64}, {0.5f, 0.5f}, 100, 0, SpriteMeshType::Tight, {});
///     sprite->AwakeAfterLoad(kAwakeCreated);
class Sprite : public NamedObject {
    ENGINE_CLASS(Sprite, NamedObject, 213)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Sprites;

    /// The pivot goes from 0 to 1 across the rectangle. Small sprites, and those of unreadable textures, are quads.
    void Initialize(Texture2D& texture, const Rectf& rect, Vector2f pivot, float pixelsToUnits, uint32_t extrude,
                    SpriteMeshType meshType, const Vector4f& border);

    const Rectf& GetRect() const { return m_Rect; }
    const Vector4f& GetBorder() const { return m_Border; } // left, bottom, right, top
    float GetPixelsToUnits() const { return m_PixelsToUnits; }
    AABB GetBounds() const; // of the rectangle, also for a tight mesh

    // Lowest u, lowest v, highest u, highest v.
    Vector4f GetOuterUV() const;
    Vector4f GetInnerUV() const; // inside the border
    Vector4f GetPadding() const; // the transparent margins that the mesh leaves out, in pixels

    /// Closed paths around the alpha, in units around the pivot; see OutlineSettings. A negative extrude stands
    /// for the sprite's own. The paths stay as they were when the texture is missing or unreadable.
    void GenerateOutline(uint32_t alphaTolerance, uint32_t holeFlags, SpriteOutlinePaths& paths, int extrude,
                         float detail) const;

    const SpriteRenderData& GetRenderData() const { return m_RD; }
    const SpriteRenderData& GetRenderDataForDrawing() { // updates the texture coordinates first
        if (m_RD.uvPending) [[unlikely]]
            UpdateUVs();
        return m_RD;
    }
    /// The device's worker may read the render data until it has passed this CPU fence.
    void SetCPUFence(uint32_t fence) {
        m_Fence = fence;
        m_FencePending = true;
    }
    void AddIntermediateUser(MemberList<IntermediateAssetUser>::Node& node) { m_IntermediateUsers.Add(node); }

    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    size_t GetExtraMemoryUsed() const override;

private:
    friend void InvalidateSpriteUVs();
    void GenerateTightMesh();
    void UpdateUVs();
    void WaitOnFence();
    Vector4f PixelsToUV(const Vector4f& corners) const;

    Rectf m_Rect;
    Vector2f m_Offset; // from the rectangle's centre to the pivot, in pixels
    Vector4f m_Border;
    float m_PixelsToUnits = 100;
    uint32_t m_Extrude = 0; // distance between a tight mesh and the visible pixels, in pixels
    SpriteRenderData m_RD;

    uint32_t m_Fence = 0;
    bool m_FencePending = false;
    MemberList<IntermediateAssetUser> m_IntermediateUsers;
};

/// Call it after textures were reloaded, as their sizes may have changed.
void InvalidateSpriteUVs();
