#pragma once

/// Textures that are calculated. After the other textures.
void RegisterProceduralTextures();
