#pragma once
#include <string>

// Metal source for materials without programs.

struct FixedFunctionState;
class GpuProgramParameters;

constexpr const char* kFixedFunctionVertexEntryMTL = "ffpMtlVProgMain";
constexpr const char* kFixedFunctionFragmentEntryMTL = "ffpMtlFShaderMain";

std::string GenerateFixedFunctionProgramMTL(const FixedFunctionState& state); // both functions
std::string GenerateFixedFunctionVertexSourceMTL(const FixedFunctionState& state);
std::string GenerateFixedFunctionFragmentSourceMTL(const FixedFunctionState& state);

/// Where all generated programs read the device's built-in values.
void BuildFixedFunctionParamsMTL(GpuProgramParameters& vertex, GpuProgramParameters& fragment);

// The pieces.
void WriteFixedFunctionVertexProgramMTL(std::string& out, const FixedFunctionState& state);
void WriteFixedFunctionFragmentShaderMTL(std::string& out, const FixedFunctionState& state);
bool StageUsesTextureMTL(const FixedFunctionState& state, int stage);
void WriteVaryingsMTL(std::string& out, const FixedFunctionState& state); // texture coordinates and fog
void WriteVertexUniformsMTL(std::string& out);
void WriteFragmentUniformsMTL(std::string& out);
/// The text, with the number in place of each #.
void WriteNumberedMTL(std::string& out, std::string_view text, int number);
