#pragma once

/// Registers the Font class, FreeType and the system's fonts. Call it after textures and shaders are registered.
void RegisterFonts();
