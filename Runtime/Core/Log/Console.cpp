#include "Runtime/Core/Log/Console.h"
#include "Runtime/Core/Log/HookScope.h"
#include "Runtime/Core/Report.h"
#include <algorithm>
#include <atomic>
#include <cstdio>
#include <string_view>

static std::atomic<ConsoleLogHook> s_Hook;
static thread_local bool s_InHook;

void SetConsoleLogHook(ConsoleLogHook hook) { s_Hook = hook; }

void WriteConsoleV(ConsoleLine type, const char* format, va_list arguments) {
    if (ConsoleLogHook hook = s_Hook)
        if (HookScope scope(s_InHook); scope) {
            va_list copy;
            va_copy(copy, arguments);
            int passOn = hook(type, format, copy);
            va_end(copy);
            if (!passOn) return;
        }
    vprintf(format, arguments);
    fflush(stdout);
}

void PrintConsoleLine(ConsoleLine type, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    WriteConsoleV(type, format, arguments);
    va_end(arguments);
}

void PrintToConsole(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    WriteConsoleV(ConsoleLine::Plain, format, arguments);
    va_end(arguments);
}

void PrintLongText(const char* text, int maximumLineLength) {
    size_t maximum = maximumLineLength < 0 ? 1023 : std::max(maximumLineLength, 1);
    std::string_view rest = text;
    while (true) {
        rest.remove_prefix(std::min(rest.find_first_not_of("\r\n"), rest.size()));
        if (rest.empty()) return;
        size_t length = std::min({rest.find_first_of("\r\n"), rest.size(), maximum});
        PrintToConsole("%.*s\n", int(length), rest.data());
        rest.remove_prefix(length);
    }
}
