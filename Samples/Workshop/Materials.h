#pragma once
#include "Samples/Workshop/Workshop.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include <functional>

Ref<Material> MakePaint(const Color& color, const Ref<Texture>& texture = nullptr); // matte; lit and shadowed
Ref<Material> MakeGlow(const Color& color, const Ref<Texture>& texture = nullptr);  // needs no light
Ref<Material> MakeMaterial(const std::string& shaderName); // with the shader Samples/Shaders/NAME.shader

/// The colour at a place of a picture, from (0, 0) at the lower left to (1, 1).
using Painter = std::function<Color(float x, float y)>;

/// Square and with mip maps. Each texel is the average of four places.
Ref<Texture2D> PaintTexture(int size, const Painter& paint, TextureFormat format = TextureFormat::RGBA32);
