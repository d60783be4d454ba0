#pragma once

/// Gives scripts textures and render textures.
void BindTextures();
