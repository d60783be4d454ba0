#include "Platform/App/Device.h"
#include "Platform/App/Machine.h"
#include "Platform/App/System/Folders.h"
#include "Platform/App/System/ReplaceFile.h"
#include <charconv>
#include <cstdlib>
#include <fstream>
#include <ifaddrs.h>
#include <net/if.h>
#include <random>
#include <sys/utsname.h>

namespace App {
/// The user's languages as the C library and gettext find them: "pt_BR.UTF-8:en" is pt-BR, then en.
static std::vector<std::string> GetLanguages() {
    const char* list = nullptr;
    for (const char* name : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = getenv(name); value && *value && !list) list = value;
    std::vector<std::string> languages;
    for (std::string_view rest = list ? list : ""; !rest.empty();) {
        std::string tag(rest.substr(0, rest.find(':')));
        rest.remove_prefix(std::min(rest.size(), tag.size() + 1));
        tag.resize(std::min(tag.size(), tag.find_first_of(".@")));
        for (char& c : tag)
            if (c == '_') c = '-';
        if (tag == "C" || tag == "POSIX") tag = "en";
        if (!tag.empty()) languages.push_back(tag);
    }
    return languages;
}

Device DescribeThisMachine() {
    Device device;
    utsname system;
    if (uname(&system) == 0) {
        device.model = system.machine;
        device.systemName = system.sysname;
        device.systemVersion = system.release;
    }
    device.languages = GetLanguages();
    return device;
}

const Device& GetDevice() { return Machine::Current().device; }

std::string GetVendorIdentifier() {
    static const std::string s_Identifier = [] {
        std::string folder = GetDocumentsFolder(), identifier;
        if (folder.empty()) return identifier;
        std::string path = folder + "/VendorIdentifier";
        if (std::ifstream(path) >> identifier) return identifier;
        std::random_device random;
        char text[37];
        snprintf(text, sizeof text, "%08X-%04X-4%03X-%04X-%04X%08X", random(), random() & 0xFFFF, random() & 0xFFF,
                 0x8000 | (random() & 0x3FFF), random() & 0xFFFF, random());
        return ReplaceFile(path, text) ? std::string(text) : "";
    }();
    return s_Identifier;
}

Network GetNetwork() { return Machine::Current().GetNetwork(); }

/// Looks for running interfaces that have an address, except for loopback.
Network Machine::GetNetwork() const {
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) return Network::None;
    Network network = Network::None;
    for (const ifaddrs* i = list; i; i = i->ifa_next) {
        if (!i->ifa_addr || (i->ifa_addr->sa_family != AF_INET && i->ifa_addr->sa_family != AF_INET6)) continue;
        if (i->ifa_flags & IFF_LOOPBACK || !(i->ifa_flags & IFF_RUNNING)) continue;
        bool cellular = std::string_view(i->ifa_name).starts_with("ww"); // the kernel's prefix for mobile broadband
        if (!cellular)
            network = Network::Local;
        else if (network == Network::None)
            network = Network::Cellular;
    }
    freeifaddrs(list);
    return network;
}

bool IsVersionAtLeast(std::string_view a, std::string_view b) {
    for (;;) {
        int first = 0, second = 0;
        auto takeNumber = [](std::string_view& text, int& number) {
            auto end = std::from_chars(text.data(), text.data() + text.size(), number).ptr;
            text.remove_prefix(size_t(end - text.data()));
            if (text.starts_with('.'))
                text.remove_prefix(1);
            else
                text = {};
        };
        if (a.empty() || b.empty()) return b.empty(); // "8.0" orders before "8.0.1"
        takeNumber(a, first);
        takeNumber(b, second);
        if (first != second) return first > second;
    }
}

static int s_Watchers;
void BeginOrientationNotifications() { ++s_Watchers; }
void EndOrientationNotifications() {
    if (s_Watchers > 0) --s_Watchers;
}
bool IsGeneratingOrientationNotifications() { return s_Watchers > 0; }
} // namespace App
