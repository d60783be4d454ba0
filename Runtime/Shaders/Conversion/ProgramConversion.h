#pragma once
#include "Runtime/Core/CountedRef.h"

class ShaderErrors;
class VertexChannelBindings;
struct PropertyUsage;

namespace ShadeWork {
class Program;
struct ParserChannelBindings;
struct ParserProgram;

/// Compiles the sub-programs that are in the device's dialect. The program is unsupported when some set of keywords
/// has no variant that the device can run. `usage` gains the properties that the variants read.
CountedRef<Program> ConvertProgram(const ParserProgram& parsed, int gpuProgramID, ShaderErrors& errors,
                                   PropertyUsage& usage);

/// Leaves out channels whose names are unknown.
VertexChannelBindings ConvertChannelBindings(const ParserChannelBindings& parsed);
} // namespace ShadeWork
