#pragma once
class Texture2D;

/// Creates the small textures that stand in for unset ones (white, black, bump...) and the lookup tables of lights.
/// Shaders read them by name. Needs the graphics device; the textures exist until the engine ends.
void InitBuiltinTextures();

Texture2D* GetWhiteTexture();
Texture2D* GetBlackTexture();
Texture2D* GetAttenuationTexture(); // a light's intensity; u is (distance / range) squared
Texture2D* GetHaloTexture();
