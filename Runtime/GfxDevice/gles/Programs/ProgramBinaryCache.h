#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Linked programs on disk, as the driver hands them out: taking one back is faster than compiling its text. Whether one
// still fits is the driver's to say. Nothing here ever reports: without a file, programs are compiled.

/// Whether this device can do it. The context has to be current.
bool InitProgramBinaryCache(const std::string& renderer);

/// Where the program of these texts is kept.
std::string GetProgramBinaryPath(std::string_view vertexText, std::string_view fragmentText);

/// Makes the program from the file; false when it has to be compiled. Its attributes are bound before.
bool LoadProgramBinary(uint32_t program, const std::string& path);
void SaveProgramBinary(uint32_t program, const std::string& path);
