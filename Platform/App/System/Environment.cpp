/*
 * Lets this process keep XDG_CONFIG_HOME in a folder of its own while the programs it starts get
 * back the value that the user had.
 */
#include "Platform/App/System/Environment.h"
#include <cstdlib>
#include <string_view>
#include <unistd.h>

namespace App {
static constexpr std::string_view kConfigVariable = "XDG_CONFIG_HOME=";
static bool s_ConfigFolderSet;
static std::string s_UserConfig; // the variable as the user had set it; empty if he hadn't

void SetConfigFolder(const std::string& folder) {
    // Only the first call still sees the user's value; a later one would save our own folder.
    if (!s_ConfigFolderSet)
        if (const char* value = getenv("XDG_CONFIG_HOME")) s_UserConfig = std::string(kConfigVariable) + value;
    s_ConfigFolderSet = true;
    setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
}

std::vector<char*> GetUserEnvironment() {
    std::vector<char*> variables;
    for (char** variable = environ; *variable; ++variable)
        if (!s_ConfigFolderSet || !std::string_view(*variable).starts_with(kConfigVariable))
            variables.push_back(*variable);
    // If he had no such variable, the list leaves it out.
    if (!s_UserConfig.empty()) variables.push_back(s_UserConfig.data());
    variables.push_back(nullptr);
    return variables;
}
} // namespace App
