#pragma once
#include <cstdarg>

enum class ConsoleLine : int { Error, Assert, Warning, Log, Plain = 5 };

/// Sees every line before the standard output does; 0 keeps the line from it. Null for none.
using ConsoleLogHook = int (*)(ConsoleLine type, const char* format, va_list arguments);
void SetConsoleLogHook(ConsoleLogHook hook);

void WriteConsoleV(ConsoleLine type, const char* format, va_list arguments);
void PrintConsoleLine(ConsoleLine type, const char* format, ...) __attribute__((format(printf, 2, 3)));

/// Prints a text line by line, without the blank ones; -1 cuts lines at 1023 bytes.
void PrintLongText(const char* text, int maximumLineLength = -1);
