#pragma once
#include "ScriptApi/Graphics/Texture2D.h"
#include <string>

// A game's pictures, while it is packed:
//
//     Ref<Texture2D> hero = PackPictureFile("Art/Hero.png");
//     Sprite::Create(hero, Rect(0, 0, float(hero->width()), float(hero->height())), {0.5f, 0.5f}, 100);

/// A PNG or JPEG file, clamped at its edges. Its clear pixels take on the colour of the nearest others: most art
/// programs leave them black, and filtering would mix a dark rim around the picture from them. A photo that was taken
/// upright may lie on its side, since the turn that its EXIF data asks for isn't made: save it anew. Throws an
/// IOException when the file can't be read.
Script::Ref<UlmarEngine::Texture2D> PackPictureFile(const std::string& path, bool hasMipmaps = true);
