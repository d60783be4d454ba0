#pragma once
#include "Runtime/Images/TextureFormat.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include <functional>

class RenderTexture;
class Texture;

// Textures that last until the engine ends. Painters are those of Paintings.h.

using Painter = std::function<ColorRGBAf(float x, float y)>;
Texture* CreateTexture(int size, const Painter& painter, TextureFormat format = RGBA32); // with mip maps
Texture* CreatePackedTexture(int size, const Painter& painter, TextureFormat format);    // see PackBlocks
Texture* CreateCubemap(int size, const std::function<ColorRGBAf(const Vector3f& direction)>& painter);
RenderTexture* CreateCanvas(int width, int height);
