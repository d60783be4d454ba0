#pragma once

/// Registers procedural materials and their textures. Call it after RegisterTextures.
void RegisterProceduralTextures();
