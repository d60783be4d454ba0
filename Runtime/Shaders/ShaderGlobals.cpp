#include "Runtime/Shaders/ShaderGlobals.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/GfxDevice/Properties/ShaderTags.h"
#include <climits>

static constinit FogMode s_FogMode = kFogDisabled;
static constinit int s_MaximumLOD = INT_MAX;

FogMode GetGlobalFogMode() { return s_FogMode; }
void SetGlobalFogMode(FogMode mode) { s_FogMode = mode; }

namespace ShadeWork {
int GetGlobalMaximumLOD() { return s_MaximumLOD; }
void SetGlobalMaximumLOD(int lod) { s_MaximumLOD = lod; }

void InitializeGlobals() {
    s_MaximumLOD = INT_MAX;
    s_FogMode = kFogDisabled;
    ShaderStencilEnabled = true;
}

void CleanupGlobals() {
    InitializeGlobals();
    GetGlobalPropertySheet().Clear();
    CleanupNamesAndTags();
    CurrentShaderName.clear();
}

void CleanupNamesAndTags() {
    FastPropertyName::CleanupNames();
    TagMap::Cleanup();
    ShaderKeyword::Cleanup();
}
} // namespace ShadeWork
