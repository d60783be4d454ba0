#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Vector4.h"
#include <array>
#include <string>

// Fog for programs that know nothing of it: the vertex function works out a factor, and the fragment function mixes the
// fog's colour in. Both are written into the program's text.

/// The fog's values in a buffer. The patched vertex function reads them from the start, the fragment function from the
/// colour on.
struct FogRecordMTL {
    Vector4f parameters;                // GetFogParamsForPrograms
    std::array<uint16_t, 4> color = {}; // halves

    bool operator==(const FogRecordMTL&) const = default;
};

// Return false if the source lacks one of the phrases that they look for. Discard it then: it may be patched in part.
bool PatchVertexShaderForFog(std::string& source, FogMode mode);
bool PatchFragmentShaderForFog(std::string& source);
