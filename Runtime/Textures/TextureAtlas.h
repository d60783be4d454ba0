#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include <span>

class Texture2D;

/// Packs textures into an atlas. `rectangles` gets the place of each in texture coordinates, an empty one for null.
/// Textures shrink if they don't fit at full size. DXT textures stay compressed if all textures are of that kind.
/// Returns false and leaves the atlas alone when they don't fit however much they shrink.
bool PackTexturesIntoAtlas(Texture2D& atlas, int maximumAtlasSize, std::span<Texture2D* const> textures,
                           std::span<Rectf> rectangles, int padding, bool upload, bool markNoLongerReadable);
