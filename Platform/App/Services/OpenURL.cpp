#include "Platform/App/Machine.h"
#include "Platform/App/System/Environment.h"
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

namespace App {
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
