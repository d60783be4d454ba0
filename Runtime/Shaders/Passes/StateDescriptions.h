#pragma once
#include "Runtime/GfxDevice/RenderStates.h"

namespace ShadeWork {
class PropertySheet;
struct RenderStateValues;

// Resolve a pass's render state with the properties of a sheet. Numbers are truncated, and then clamped to their
// enumerations.
GfxBlendState DescribeBlendState(const RenderStateValues& values, const PropertySheet& sheet);
GfxDepthState DescribeDepthState(const RenderStateValues& values, const PropertySheet& sheet);
GfxRasterState DescribeRasterState(const RenderStateValues& values, const PropertySheet& sheet);
GfxStencilState DescribeStencilState(const RenderStateValues& values, const PropertySheet& sheet);

bool IsBlendStateSupported(const GfxBlendState& blend); // according to gGraphicsCaps
} // namespace ShadeWork
