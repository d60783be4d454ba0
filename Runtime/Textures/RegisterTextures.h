#pragma once

/// Textures of all kinds. Needs a graphics device from the first texture to the last.
void RegisterTextures();
