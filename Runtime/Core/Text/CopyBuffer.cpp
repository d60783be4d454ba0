#include "Runtime/Core/Text/CopyBuffer.h"

static std::string s_CopyBuffer;

std::string GetSystemCopyBuffer() { return s_CopyBuffer; }
void SetSystemCopyBuffer(std::string_view text) { s_CopyBuffer = text; }
