#include "Runtime/GfxDevice/PointerHashMap.h"
#include <algorithm>
#include <cassert>

static constexpr size_t kMinBuckets = 32;

static size_t GetGrowThreshold(size_t buckets) { return buckets / 2; }
static size_t GetShrinkThreshold(size_t buckets) { return buckets / 5; }

static size_t GetBucketsFor(size_t count) {
    size_t buckets = kMinBuckets;
    while (count >= GetGrowThreshold(buckets)) buckets *= 2;
    return buckets;
}

PointerHashMap::PointerHashMap(size_t minBuckets) {
    size_t buckets = kMinBuckets;
    while (buckets < minBuckets) buckets *= 2;
    m_Buckets.assign(buckets, {kEmptyKey, 0});
}

PointerHashMap::Entry* PointerHashMap::FindFree(uint64_t key) {
    size_t mask = m_Buckets.size() - 1, i = key & mask;
    for (size_t step = 1; m_Buckets[i].key < kDeletedKey; ++step) i = (i + step) & mask;
    return &m_Buckets[i];
}

std::pair<PointerHashMap::Entry*, bool> PointerHashMap::Insert(const Entry& entry) {
    assert(entry.key < kDeletedKey);
    ResizeForInsert();
    if (Entry* found = Find(entry.key)) return {found, false};
    Entry* free = FindFree(entry.key);
    if (free->key == kDeletedKey)
        --m_DeletedCount;
    else
        ++m_UsedCount;
    *free = entry;
    return {free, true};
}

bool PointerHashMap::Erase(uint64_t key) {
    Entry* entry = Find(key);
    if (!entry) return false;
    *entry = {kDeletedKey, 0};
    ++m_DeletedCount;
    m_ConsiderShrink = true;
    return true;
}

void PointerHashMap::ResizeForInsert() {
    if (m_ConsiderShrink) ShrinkIfSparse();
    if (m_UsedCount + 1 > GetGrowThreshold(m_Buckets.size())) Rebuild(GetBucketsFor(GetCount() + 1));
}

void PointerHashMap::ShrinkIfSparse() {
    size_t buckets = m_Buckets.size();
    while (buckets > kMinBuckets && GetCount() < GetShrinkThreshold(buckets)) buckets /= 2;
    if (buckets < m_Buckets.size()) Rebuild(buckets);
    m_ConsiderShrink = false;
}

void PointerHashMap::Rebuild(size_t bucketCount) {
    PointerHashMap rebuilt(std::max(bucketCount, GetBucketsFor(GetCount())));
    for (const Entry& entry : m_Buckets)
        if (entry.key < kDeletedKey) {
            *rebuilt.FindFree(entry.key) = entry;
            ++rebuilt.m_UsedCount;
        }
    *this = std::move(rebuilt);
}
