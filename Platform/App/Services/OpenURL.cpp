#include "Platform/App/Machine.h"
#include "Platform/App/System/Environment.h"
#include <cstdlib>
#include <spawn.h>
#include <string_view>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace App {
static constexpr std::string_view kConfigVariable = "XDG_CONFIG_HOME=";
static bool s_ConfigFolderSet;
static std::string s_UserConfig; // the variable as the user had set it; empty if he hadn't

void SetConfigFolder(const std::string& folder) {
    if (!s_ConfigFolderSet)
        if (const char* value = getenv("XDG_CONFIG_HOME")) s_UserConfig = std::string(kConfigVariable) + value;
    s_ConfigFolderSet = true;
    setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
}

static std::vector<char*> GetUserEnvironment() {
    std::vector<char*> variables;
    for (char** variable = environ; *variable; ++variable)
        if (!s_ConfigFolderSet || !std::string_view(*variable).starts_with(kConfigVariable))
            variables.push_back(*variable);
    if (!s_UserConfig.empty()) variables.push_back(s_UserConfig.data());
    variables.push_back(nullptr);
    return variables;
}

/// Runs the desktop's own command. The address is an argument, which no shell interprets.
bool Machine::OpenURL(const std::string& url) {
    size_t scheme = url.find(':');
    if (scheme == 0 || scheme == url.npos || url[0] == '-' || url.find_first_of("/?#") < scheme) return false;
    std::string program = "xdg-open", address = url;
    char* arguments[] = {program.data(), address.data(), nullptr};
    pid_t process;
    if (posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments, GetUserEnvironment().data()) != 0)
        return false;
    std::thread([process] { waitpid(process, nullptr, 0); }).detach();
    return true;
}
} // namespace App
