#pragma once

class GpuProgramParameters;
struct CompiledPassProgram;
struct PropertyUsage;

// The parameters that a sub-program declares beside its text, for devices that don't find them in the program itself.

namespace ShadeWork {
struct ParserSubProgram;

/// Whether locations, offsets, sizes and texture units are valid. Devices don't check them, and any shader text may
/// come in a file.
bool AreDeclaredParametersInRange(const ParserSubProgram& parsed, CompiledPassProgram& variant);
/// Appends the declared parameters to those that the device found, and declares the constant buffers to the device.
/// Only for parameters that are in range.
void AddDeclaredParameters(const ParserSubProgram& parsed, GpuProgramParameters& parameters, PropertyUsage& usage);
} // namespace ShadeWork
