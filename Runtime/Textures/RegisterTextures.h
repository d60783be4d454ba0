#pragma once

/// Registers all kinds of textures. There must be a graphics device as long as there are textures.
void RegisterTextures();
