#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/VertexKernels.h"
#include "Runtime/Objects/PPtr.h"

class Texture2D;

/// The triangles of a sprite, in units around its pivot, and where they lie in its texture. Files hold positions only:
/// texture coordinates depend on the size that the texture has on the device.
struct SpriteRenderData {
    static constexpr const char* kTypeName = "SpriteRenderData";
    static constexpr size_t kMaxVertices = 65535;

    // Bits of settingsRaw. The other bits are preserved.
    static constexpr uint32_t kPacked = 1 << 0;          // the sprite is part of an atlas
    static constexpr uint32_t kRectanglePacked = 1 << 1; // no other sprite of the atlas overlaps its rectangle
    static constexpr uint32_t kTightMesh = 1 << 6;
    static constexpr uint32_t kUsesUVTransform = 1 << 7;

    PPtr<Texture2D> texture{0};
    Vector<SpriteVertex, MemLabel::Sprites> vertices;
    Vector<uint16_t, MemLabel::Sprites> indices; // a triangle list
    Rectf textureRect;                           // what the mesh covers, in pixels
    Vector2f textureRectOffset;                  // from the sprite's rectangle to textureRect
    uint32_t settingsRaw = 0;
    Vector4f uvTransform = {1, 0, 1, 0}; // from positions to pixels: scale and offset of x, then of y
    bool uvPending = true;

    bool HasTextureRect() const { return (settingsRaw & (kPacked | kRectanglePacked)) != kPacked; }
    bool IsValidTriangleList() const;

    void GenerateFullRectMesh(const Rectf& rect, Vector2f offset, float pixelsToUnits);
    void ApplyUVTransform(); // only if uvPending, which remains set while the texture is missing

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(texture, "texture");
        transfer.Transfer(vertices, "vertices");
        transfer.Transfer(indices, "indices");
        transfer.Align();
        transfer.Transfer(textureRect, "textureRect");
        transfer.Transfer(textureRectOffset, "textureRectOffset");
        transfer.Transfer(settingsRaw, "settingsRaw");
        transfer.Transfer(uvTransform, "uvTransform");
    }
};
