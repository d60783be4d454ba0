#pragma once
#include "Runtime/Sprites/Sprite.h"
#include <functional>

/// A readable white texture, opaque where the function says so. Needs a graphics device and RegisterTextures.
Texture2D& MakeMaskTexture(int width, int height, const std::function<bool(int x, int y)>& isOpaque);

/// 128 x 128: a ring from radius 44 to 58 around a disc of radius 10.
Texture2D& MakeRingTexture();

/// Of the whole texture, awake, with its pivot at the bottom left and one pixel to the unit.
Sprite& MakeSprite(Texture2D& texture, SpriteMeshType meshType = SpriteMeshType::Tight, uint32_t extrude = 0);
