#pragma once
#include <string>
#include <string_view>
#include <vector>

// Options are written "-name", in any case; the values of an option follow it, up to the next "-".

/// Called once, when the process starts. The arguments are not copied and must stay valid.
void SetupCommandLine(int count, const char* const* arguments);

bool HasCommandLineSwitch(std::string_view name);
std::vector<std::string> GetCommandLineValues(std::string_view name); // after the option's first occurrence
std::string GetCommandLineValue(std::string_view name);               // the option's first value, or an empty text

bool IsInteractiveSession(); // false with -batchmode or -automated
