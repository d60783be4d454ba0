#pragma once
#include "Packer/StoredFields.h"

class Font;

/// One of the Liberation family, which the packer needs too: "Sans-Regular", "Serif-Bold", ...
std::string GetTestFontPath(const std::string& face);

/// Awake, dynamic, of size 16, with a texture and without a material. Needs a graphics device, and the areas
/// RegisterTextures and RegisterFonts. The fields are set last.
Font& MakeDynamicFont(const StoredFields& fields = {}, const std::string& face = "Sans-Regular");
