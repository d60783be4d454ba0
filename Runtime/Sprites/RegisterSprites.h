#pragma once

/// Registers Sprite and SpriteRenderer. It needs textures, shaders and cameras.
void RegisterSprites();
