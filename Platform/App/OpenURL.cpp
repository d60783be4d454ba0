#include "Platform/App/Machine.h"
#include <cstdlib>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

namespace App {
/// Through the desktop's own command. The address is an argument of its own: no shell reads it.
bool Machine::OpenURL(const std::string& url) {
    size_t scheme = url.find(':');
    if (scheme == 0 || scheme == std::string::npos || url.find_first_of("/?#") < scheme) return false; // also "-option"
    const char* arguments[] = {"xdg-open", url.c_str(), nullptr};
    pid_t process;
    if (posix_spawnp(&process, arguments[0], nullptr, nullptr, const_cast<char**>(arguments), environ) != 0)
        return false;
    std::thread([process] { waitpid(process, nullptr, 0); }).detach();
    return true;
}
} // namespace App
