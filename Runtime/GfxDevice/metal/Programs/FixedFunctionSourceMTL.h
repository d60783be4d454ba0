#pragma once
#include <string>

// Generates Metal source for fixed-function materials.

struct FixedFunctionState;
class GpuProgramParameters;

constexpr const char* kFixedFunctionVertexEntryMTL = "ffpMtlVProgMain";
constexpr const char* kFixedFunctionFragmentEntryMTL = "ffpMtlFShaderMain";

std::string GenerateFixedFunctionProgramMTL(const FixedFunctionState& state); // both functions
std::string GenerateFixedFunctionVertexSourceMTL(const FixedFunctionState& state);
std::string GenerateFixedFunctionFragmentSourceMTL(const FixedFunctionState& state);

/// The layout of the built-in values in the uniforms, which all generated programs share.
void BuildFixedFunctionParamsMTL(GpuProgramParameters& vertex, GpuProgramParameters& fragment);

// Parts of the source.
void WriteFixedFunctionVertexProgramMTL(std::string& out, const FixedFunctionState& state);
void WriteFixedFunctionFragmentShaderMTL(std::string& out, const FixedFunctionState& state);
bool StageUsesTextureMTL(const FixedFunctionState& state, int stage);
void WriteVaryingsMTL(std::string& out, const FixedFunctionState& state); // texture coordinates and fog
void WriteVertexUniformsMTL(std::string& out);
void WriteFragmentUniformsMTL(std::string& out);
/// Appends the text with the number, a single digit, in place of each #.
void WriteNumberedMTL(std::string& out, std::string_view text, int number);
