#pragma once

/// Gives scripts sprites, their renderers and DataUtility.
void BindSprites();
