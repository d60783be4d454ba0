#pragma once

class GpuProgramParameters;
struct CompiledPassProgram;
struct PropertyUsage;

// The parameters that a sub-program declares beside its text, for devices that don't find them in the program itself.

namespace ShadeWork {
struct ParserSubProgram;

/// Devices trust locations, offsets, sizes and texture units, and shader text comes from outside.
bool AreDeclaredParametersInRange(const ParserSubProgram& parsed, CompiledPassProgram& variant);
/// Appends them to those that the device found, and declares the constant buffers to it.
void AddDeclaredParameters(const ParserSubProgram& parsed, GpuProgramParameters& parameters, PropertyUsage& usage);
} // namespace ShadeWork
