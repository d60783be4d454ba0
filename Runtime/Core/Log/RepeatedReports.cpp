#include "Runtime/Core/Log/RepeatedReports.h"
#include <atomic>
#include <string_view>

namespace {
struct Entry {
    std::atomic<uint64_t> hash;
    std::atomic<uint32_t> count;
};
constexpr size_t kEntryCount = 256; // a newer report takes the entry of an older one
constinit Entry s_Entries[kEntryCount];
} // namespace

uint32_t CountReport(const char* message, int mode, const char* file, int line) {
    const std::hash<std::string_view> hash;
    const uint64_t key = ((hash(message) * 31 + hash(file)) * 31 + uint64_t(line)) * 31 + uint64_t(mode);
    Entry& entry = s_Entries[key % kEntryCount];
    if (entry.hash.exchange(key) != key) entry.count = 0;
    return ++entry.count;
}

void ForgetReportCounts() {
    for (Entry& entry : s_Entries) entry.count = 0;
}
