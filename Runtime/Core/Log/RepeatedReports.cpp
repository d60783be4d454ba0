#include "Runtime/Core/Log/RepeatedReports.h"
#include <algorithm>
#include <iterator>
#include <mutex>
#include <string_view>

namespace {
struct Entry {
    uint64_t key, lastReport;
    uint32_t count;
};
constexpr size_t kEntryCount = 1024; // enough for a thousand objects that each report in every frame
constinit Entry s_Entries[kEntryCount] = {};
constinit uint64_t s_Reports = 0;
constinit std::mutex s_Lock;
} // namespace

uint32_t CountReport(const char* message, int mode, const char* file, int line) {
    const std::hash<std::string_view> hash;
    const uint64_t key = ((hash(message) * 31 + hash(file)) * 31 + uint64_t(line)) * 31 + uint64_t(mode);
    std::lock_guard lock(s_Lock);
    Entry* entry = std::ranges::find(s_Entries, key, &Entry::key);
    if (entry == std::end(s_Entries)) {
        entry = std::ranges::min_element(s_Entries, {}, &Entry::lastReport);
        *entry = {key, 0, 0};
    }
    entry->lastReport = ++s_Reports;
    return ++entry->count;
}

void ForgetReportCounts() {
    std::lock_guard lock(s_Lock);
    std::ranges::fill(s_Entries, Entry());
}
