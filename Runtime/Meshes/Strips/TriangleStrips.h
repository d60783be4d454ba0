#pragma once
#include "Runtime/Core/Memory.h"

// Conversions between triangle strips and triangle lists. A strip's triangle at an odd position has its first two
// vertices swapped, so that all keep one winding; degenerate triangles (two equal indices) are left out, but count as
// positions.

size_t CountTrianglesInStrip(std::span<const uint16_t> strip);

/// `out` needs room for three indices for each triangle that CountTrianglesInStrip counts.
void ConvertStripToTriangles(std::span<const uint16_t> strip, uint16_t* out);
void ConvertStripToTriangles32(std::span<const uint16_t> strip, uint32_t* out);
void AppendStripAsTriangles(std::span<const uint16_t> strip, Vector<uint32_t, MemLabel::Geometry>& out);

/// One strip with every triangle of the list, in its winding. False, with an empty strip, for an empty list and for one
/// in which three triangles share an edge.
bool Stripify(std::span<const uint32_t> triangles, Vector<uint32_t, MemLabel::Geometry>& strip);
