#pragma once
#include <cstdarg>
#include <cstddef>
#include <string>

// printf-style.

constexpr size_t kFormatLimit = 10240; // in bytes, terminator included; longer texts are cut

std::string FormatString(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string FormatStringV(const char* format, va_list arguments);
int FormatIntoBuffer(char* buffer, size_t size, const char* format, va_list arguments); // returns the uncut length
