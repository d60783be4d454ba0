#include "Runtime/Core/CommandLine.h"
#include "Runtime/Core/Text/Compare.h"
#include <algorithm>
#include <span>

static std::span<const char* const> s_Arguments;
static bool s_BatchMode, s_Automated;

static auto FindOption(std::string_view name) {
    return std::find_if(s_Arguments.begin(), s_Arguments.end(), [name](std::string_view argument) {
        return argument.starts_with('-') && StrICmp(argument.substr(1), name) == 0;
    });
}

void SetupCommandLine(int count, const char* const* arguments) {
    s_Arguments = {arguments, size_t(std::max(count, 0))};
    s_BatchMode = HasCommandLineSwitch("batchmode");
    s_Automated = HasCommandLineSwitch("automated");
}

bool HasCommandLineSwitch(std::string_view name) { return FindOption(name) != s_Arguments.end(); }

std::vector<std::string> GetCommandLineValues(std::string_view name) {
    std::vector<std::string> values;
    auto argument = FindOption(name);
    if (argument == s_Arguments.end()) return values;
    while (++argument != s_Arguments.end() && **argument != '-') values.emplace_back(*argument);
    return values;
}

std::string GetCommandLineValue(std::string_view name) {
    std::vector<std::string> values = GetCommandLineValues(name);
    return values.empty() ? "" : values.front();
}

bool IsInteractiveSession() { return !s_BatchMode && !s_Automated; }
