#pragma once
class Texture2D;

/// The small textures that materials show where nobody gave them one, and those that lights are looked up in. Shaders
/// read them by name. They are painted once the graphics device is there, and stay until the engine ends.
void InitBuiltinTextures();

Texture2D* GetWhiteTexture();
Texture2D* GetBlackTexture();
Texture2D* GetAttenuationTexture(); // how a light fades: its whole range from left to right
Texture2D* GetHaloTexture();
