#pragma once

/// Sprite and SpriteRenderer. Needs the textures, the shaders and the cameras.
void RegisterSprites();
