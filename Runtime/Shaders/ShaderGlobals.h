#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

// What holds for all shaders at once, beside gShaderKeywords and the global property sheet. Main thread only.

/// While false, passes leave the stencil state alone: the deferred loop keeps its own there.
inline constinit bool ShaderStencilEnabled = true;

/// The fog of passes that name no mode of their own. The render settings set it.
FogMode GetGlobalFogMode();
void SetGlobalFogMode(FogMode mode);

namespace ShadeWork {
/// Sub-shaders of a higher LOD are passed over, unless their shader has a limit of its own. A change holds for shaders
/// that are loaded afterwards.
int GetGlobalMaximumLOD();
void SetGlobalMaximumLOD(int lod);

void InitializeGlobals();
void CleanupGlobals();      // also empties the global sheet, and calls CleanupNamesAndTags
void CleanupNamesAndTags(); // property names, tags and keywords
} // namespace ShadeWork
