#pragma once
#include <optional>
#include <string>
#include <vector>

/// The top-level declarations of a preprocessed program that a function needs, itself included, in source order.
/// Nothing when the program has no such function.
///
/// The rest has to go: the device asks a mesh for every attribute that the vertex text mentions, and a fragment shader
/// must not declare attributes at all.
std::optional<std::string> ExtractStageText(std::string_view glsl, std::string_view function);

/// Variable lists, functions, structures and directives.
std::vector<std::string_view> SplitGlslDeclarations(std::string_view glsl);
