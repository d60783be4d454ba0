#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Caches linked programs on disk as driver binaries, which load faster than their text compiles. The driver rejects
// binaries that no longer fit. Failures aren't reported: the program is compiled instead.

/// Returns whether the driver supports it. The context has to be current.
bool InitProgramBinaryCache(const std::string& renderer);

/// The file that holds the program of these texts.
std::string GetProgramBinaryPath(std::string_view vertexText, std::string_view fragmentText);

/// Returns false if the program has to be compiled. Bind its attribute locations first.
bool LoadProgramBinary(uint32_t program, const std::string& path);
void SaveProgramBinary(uint32_t program, const std::string& path);
