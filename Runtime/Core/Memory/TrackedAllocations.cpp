#include "Runtime/Core/Memory/TrackedAllocations.h"
#include "Runtime/Core/LabelAllocator.h"
#include "Runtime/Core/Memory/NeverDestroyed.h"
#include "Runtime/Core/Report.h"
#include <map>
#include <mutex>
#include <utility>

namespace {
struct TrackedAllocation {
    int64_t size;
    const char* file;
    int line;
};
struct Registry {
    std::mutex mutex;
    std::map<size_t, TrackedAllocation, std::less<>,
             LabelAllocator<std::pair<const size_t, TrackedAllocation>, MemLabel::MemoryProfiler>>
        allocations;
    int64_t size = 0;
};
Registry& GetRegistry() {
    static NeverDestroyed<Registry> s_Registry;
    return s_Registry.value;
}
} // namespace

void RegisterTrackedAllocation(size_t key, int64_t size, const void*, const char* file, int line) {
    Registry& registry = GetRegistry();
    std::unique_lock lock(registry.mutex);
    auto [place, isNew] = registry.allocations.try_emplace(key, TrackedAllocation{size, file, line});
    if (isNew) {
        registry.size += size;
        return;
    }
    const TrackedAllocation first = place->second;
    lock.unlock();
    ReportError("allocation 0x%p already registered @ %s:l%d size %d; now calling from %s:l%d size %d?",
                reinterpret_cast<void*>(key), first.file, first.line, int(first.size), file, line, int(size));
}

void ResizeTrackedAllocation(size_t key, int64_t size) {
    Registry& registry = GetRegistry();
    std::lock_guard lock(registry.mutex);
    if (auto place = registry.allocations.find(key); place != registry.allocations.end())
        registry.size += size - std::exchange(place->second.size, size);
}

void UnregisterTrackedAllocation(size_t key, const char*, int) {
    if (!key) return;
    Registry& registry = GetRegistry();
    std::lock_guard lock(registry.mutex);
    auto place = registry.allocations.find(key);
    if (place == registry.allocations.end()) return;
    registry.size -= place->second.size;
    registry.allocations.erase(place);
}

int64_t GetTrackedAllocationSize() {
    Registry& registry = GetRegistry();
    std::lock_guard lock(registry.mutex);
    return registry.size;
}
