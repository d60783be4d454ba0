#pragma once

/// Font, with FreeType and the system's fonts. Needs the textures and the shaders.
void RegisterFonts();
