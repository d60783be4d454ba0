#include "Runtime/Core/StartupShutdown.h"
#include "Runtime/Core/Report.h"
#include <algorithm>
#include <iterator>

namespace {
struct Entry {
    int order;
    ModuleCallback startup, shutdown;
    bool operator==(const Entry&) const = default;
};
// Not a container: static initialisers register too, possibly before one would be constructed.
constinit Entry s_Entries[40] = {};
constinit int s_Count;
} // namespace

void RegisterStartupShutdownCallbacks(ModuleCallback startup, ModuleCallback shutdown, int order) {
    const Entry entry{order, startup, shutdown};
    Entry* end = s_Entries + s_Count;
    if (std::find(s_Entries, end, entry) != end) return;
    if (s_Count == std::ssize(s_Entries))
        return ReportError("Too many start-up and shutdown callbacks: there is room for %d", s_Count);
    *end = entry;
    ++s_Count;
}

void RunStartupCallbacks() {
    std::stable_sort(s_Entries, s_Entries + s_Count, [](const Entry& a, const Entry& b) { return a.order < b.order; });
    for (int i = 0; i < s_Count; ++i) // a callback may register more
        if (s_Entries[i].startup) s_Entries[i].startup();
}

void RunShutdownCallbacks() {
    for (int i = s_Count; i-- > 0;)
        if (s_Entries[i].shutdown) s_Entries[i].shutdown();
}
