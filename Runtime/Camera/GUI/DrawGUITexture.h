#pragma once
#include "Runtime/Camera/Effects/ColoredVertex.h"
#include "Runtime/Math/Geometry/Rect.h"
#include <span>

class Material;
class Texture;

/// The borders of a nine-slice, in pixels: they keep their size on the screen while the middle stretches.
struct GUITextureBorders {
    int left = 0, right = 0, top = 0, bottom = 0;
    bool operator==(const GUITextureBorders&) const = default;
};

/// The triangles of a texture or nine-slice.
struct GUITextureMesh {
    static constexpr int kMostLines = 4; // grid lines along each axis
    ColoredVertex vertices[kMostLines * kMostLines];
    uint16_t indices[(kMostLines - 1) * (kMostLines - 1) * 6];
    uint32_t vertexCount = 0, indexCount = 0;
};
GUITextureMesh MakeGUITextureMesh(const Rectf& screenRect, const Texture& texture, const Rectf& sourceRect,
                                  const GUITextureBorders& borders, ColorRGBA32 color);

/// Draws a part of a texture, given in texture coordinates, upright into a rectangle of pixels whose y grows downwards.
/// The caller has set the matrices. Without a material, the built-in one serves.
void DrawGUITexture(const Rectf& screenRect, Texture* texture, const Rectf& sourceRect,
                    const GUITextureBorders& borders, ColorRGBA32 color, Material* material = nullptr);

inline void DrawGUITextureWithBorders(const Rectf& screenRect, Texture* texture, const GUITextureBorders& borders,
                                      ColorRGBA32 color, Material* material = nullptr) {
    DrawGUITexture(screenRect, texture, {0, 0, 1, 1}, borders, color, material);
}
inline void DrawGUITextureWhole(const Rectf& screenRect, Texture* texture, ColorRGBA32 color,
                                Material* material = nullptr) {
    DrawGUITextureWithBorders(screenRect, texture, {}, color, material);
}

/// Makes the texture the material's main one, and draws with each of its passes.
void DrawGUITriangles(std::span<const ColoredVertex> vertices, std::span<const uint16_t> indices, Texture& texture,
                      Material& material);
