#pragma once
#include <string>
#include <string_view>

// The clipboard of the engine's own text fields. It isn't the system's clipboard.

std::string GetSystemCopyBuffer();
void SetSystemCopyBuffer(std::string_view text);
