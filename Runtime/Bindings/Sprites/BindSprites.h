#pragma once

/// Sprites, their renderers and DataUtility, for scripts.
void BindSprites();
