#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include <memory>
#include <string_view>

class ShaderErrors;
namespace ShadeWork {
struct ParserShader;
}

/// Parses a shader's text, keeping only the sub-programs that are meant for the renderer. Null after a syntax error;
/// other errors still give a tree, so ask `errors` before using it. Leaves the shader's name in CurrentShaderName.
/// Main thread only: property names, tags and keywords are interned on the way.
std::unique_ptr<ShadeWork::ParserShader> ParseShaderText(std::string_view text, GfxRenderer renderer,
                                                         ShaderErrors& errors);

/// True when the platform text of a SubProgram does not name the renderer. Renderers without a name keep them all.
bool ShaderPlatformMismatch(int renderer, std::string_view platforms);
