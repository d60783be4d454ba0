#pragma once
#include <string>

/// Where a file below Resources/ lies.
std::string GetResourceSourcePath(std::string_view path);

/// A file below Resources/ in the engine's tree: "Shaders/Diffuse.shader". Empty, with a report, when there is none.
/// The packer runs where it was built, so it reads them in place.
std::string ReadResourceSource(std::string_view path);
