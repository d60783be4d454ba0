#pragma once
#include "Packer/Shaders/ShaderSource.h"

struct ProgramVariant {
    std::vector<std::string> keywords;
    std::string glsl; // text of both stages; its only directives are macros and extensions
};

/// Runs the preprocessor over a program once for each combination that its #variants lines offer, with the dialect's
/// name defined. Throws ShaderSourceError.
std::vector<ProgramVariant> PreprocessVariants(const ShaderSource& program, std::string_view dialectName,
                                               const ShaderIncludeReader& readInclude);
