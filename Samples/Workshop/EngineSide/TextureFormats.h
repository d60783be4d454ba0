#pragma once
#include "Packer/FieldValue.h"
#include "ScriptApi/Graphics/TextureFormat.h"
#include <functional>

// Textures that scripts can't make.

/// Stores a square texture without mip maps and in another format: a plain one, DXT1 or ETC_RGB4.
void Compress(PackedObject texture, UlmarEngine::TextureFormat format);

PackedObject PaintCubemap(int size,
                          const std::function<UlmarEngine::Color(const UlmarEngine::Vector3& direction)>& paint);
