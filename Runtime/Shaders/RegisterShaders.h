#pragma once

/// Shaders and materials. They stand on RegisterTextAssets and RegisterTextures, and need a graphics device to wake.
void RegisterShaders();
