#pragma once
#include "Packer/StoredFields.h"

// A game's own fonts, while it is packed:
//
//     AddResource("Title", PackFontFile("Fonts/Title.ttf", 32));
//
// The font is dynamic: it carries the file, and comes with an empty texture and a material that draws from it. The size
// is the one that a request for size 0 gets, in pixels. More of its stored fields may be given.

/// Null, with a report, when the file can't be read or is no scalable font.
PackedObject PackFontFile(const std::string& path, int size, const StoredFields& fields = {});

/// The same with all of its parts, and a shader in place of the built-in one.
struct PackedFont {
    PackedObject font, material, texture;
};
PackedFont PackFontWithShader(const std::string& path, int size, PackedObject shader);
