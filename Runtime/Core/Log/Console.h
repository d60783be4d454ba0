#pragma once
#include <cstdarg>

enum class ConsoleLine : int { Error, Assert, Warning, Log, Plain = 5 };

/// Called with every line before it is printed. Returns 0 to suppress the line. Null removes the hook.
using ConsoleLogHook = int (*)(ConsoleLine type, const char* format, va_list arguments);
void SetConsoleLogHook(ConsoleLogHook hook);

void WriteConsoleV(ConsoleLine type, const char* format, va_list arguments);
void PrintConsoleLine(ConsoleLine type, const char* format, ...) __attribute__((format(printf, 2, 3)));

/// Prints a text line by line, skipping blank lines. Longer lines are split; -1 stands for 1023 bytes.
void PrintLongText(const char* text, int maximumLineLength = -1);
