#pragma once
#include "Runtime/Sprites/Outline/OutlinePath.h"

/// Counter-clockwise triangles that cover what the outlines enclose by the non-zero winding rule, with shared vertices
/// on whole pixels. A failed tessellation gives none.
void TessellateOutlines(std::span<const OutlinePath> paths, Vector<Vector2f>& vertices, Vector<uint32_t>& indices);
