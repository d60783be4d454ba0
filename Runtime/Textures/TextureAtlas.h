#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include <span>

class Texture2D;

/// Puts textures side by side into one, and says where each of them is there: the sides of the atlas are 1, and what is
/// null takes no room. Textures that are too large shrink. DXT textures stay compressed if all are.
/// False, and nothing changed, when they don't fit however small they get.
bool PackTexturesIntoAtlas(Texture2D& atlas, int maximumAtlasSize, std::span<Texture2D* const> textures,
                           std::span<Rectf> rectangles, int padding, bool upload, bool markNoLongerReadable);
