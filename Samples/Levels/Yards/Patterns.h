#pragma once
#include "Samples/Workshop/Materials.h"

// What the textures of the two levels show. A pattern gives the colour at a point, from -0.5 to 0.5 in x and y.
namespace Patterns {
using Pattern = Color(Vector2 point);

Pattern Crate, Paving, Facade, Ripples, Sailcloth;            // opaque
Pattern Square, Disc, Wheel, Link, Coil, Lattice, Peak, Haze; // white or grey, to be tinted

enum class Edges { Repeat, Clamp }; // values of a texture's stored wrap mode
Ref<Texture2D> Paint(Pattern* pattern, Edges edges);
} // namespace Patterns
