#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Geometry/Rect.h"

class Material;
class Texture;

/// In pixels. They keep their size on the screen while the middle stretches: a nine-slice.
struct GUITextureBorders {
    int left = 0, right = 0, top = 0, bottom = 0;
    bool operator==(const GUITextureBorders&) const = default;
};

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

void SetGUITextureOnMaterial(Material& material, Texture& texture);
