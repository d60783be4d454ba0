#pragma once
#include <string>
#include <string_view>
#include <vector>

// Options are written "-name", in any case; the values of an option follow it, up to the next "-".

/// Once, when the process starts. The arguments are not copied.
void SetupCommandLine(int count, const char* const* arguments);

bool HasCommandLineSwitch(std::string_view name);
std::vector<std::string> GetCommandLineValues(std::string_view name); // those of its first occurrence
std::string GetCommandLineValue(std::string_view name);               // the first of them, or an empty text

bool IsInteractiveSession(); // unless started with -batchmode or -automated
