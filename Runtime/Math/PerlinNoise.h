#pragma once

/// Improved Perlin noise (2002) in the plane z = 0: smooth, roughly from -1 to 1, and 0 at whole coordinates. It is
/// mirrored at both axes and repeats every 256 units.
float PerlinNoise2D(float x, float y);
