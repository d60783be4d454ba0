#pragma once
#include "Runtime/Math/Vector2.h"
#include <cstdint>

class GfxDevice;
class Material;
class RenderTexture;
class Texture;

// Copies by drawing one quad over the whole target. A null destination is the back buffer.

void Blit(Texture* source, RenderTexture* destination);

constexpr int kAllPasses = -1;
/// The source, if there is one, becomes the material's "_MainTex".
void BlitWithMaterial(Texture* source, RenderTexture* destination, Material& material, int pass, bool setRenderTarget);

void SetRenderTargetForBlit(RenderTexture* target, uint32_t flags); // flags: RenderTexture::ActivationFlags

inline constexpr Vector2f kUnitQuadCorners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}}; // clockwise: it faces the viewer
void DrawFullScreenQuad(GfxDevice& device, bool flipVertically, float uMax, float vMax);
