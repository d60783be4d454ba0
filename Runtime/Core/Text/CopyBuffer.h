#pragma once
#include <string>
#include <string_view>

// The clipboard of the engine's own text fields; the system's is another.

std::string GetSystemCopyBuffer();
void SetSystemCopyBuffer(std::string_view text);
