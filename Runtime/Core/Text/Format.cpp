#include "Runtime/Core/Text/Format.h"
#include <cstdio>

int FormatIntoBuffer(char* buffer, size_t size, const char* format, va_list arguments) {
    int length = vsnprintf(buffer, size, format, arguments);
    if (length < 0 && size) *buffer = 0; // an argument could not be converted
    return length;
}

std::string FormatStringV(const char* format, va_list arguments) {
    char buffer[kFormatLimit];
    FormatIntoBuffer(buffer, sizeof buffer, format, arguments);
    return buffer;
}

std::string FormatString(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = FormatStringV(format, arguments);
    va_end(arguments);
    return text;
}
