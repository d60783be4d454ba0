#pragma once
#include "Runtime/ShadeWork/Parser/TokenReader.h"
#include "Runtime/ShadeWork/ParserShader.h"

// The parts of the grammar below the structure of a shader. Each starts after its keyword, unless it says otherwise.

namespace ShadeWork {
/// { _Name ("Description", type) = default ... }
std::vector<ParserProperty> ParseProperties(TokenReader& in);

/// One render-state statement, with its keyword.
void ParseStateStatement(TokenReader& in, ParserState& state);
/// { "Key" = "Value" ... }. A key that is in `tags` already keeps its value.
void ParseTags(TokenReader& in, Tags& tags);
/// "Name", in upper case.
std::string ParseName(TokenReader& in);
/// [Property] or (r, g, b) or (r, g, b, a)
ParserVectorValue ParseColor(TokenReader& in);

/// [Texture], with or without { statements }
ParserTextureStage ParseTextureStage(TokenReader& in);

/// { SubProgram "platforms" { ... } ... }
std::unique_ptr<ParserProgram> ParseSubPrograms(TokenReader& in, GfxRenderer renderer);
} // namespace ShadeWork
