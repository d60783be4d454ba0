#include "Runtime/GfxDevice/PointerHashMap.h"
#include <algorithm>

static constexpr size_t kMinBuckets = 32;

static size_t GetGrowThreshold(size_t buckets) { return buckets / 2; }
static size_t GetShrinkThreshold(size_t buckets) { return buckets / 5; }

static size_t GetBucketsFor(size_t count) {
    size_t buckets = kMinBuckets;
    while (count >= GetGrowThreshold(buckets)) buckets *= 2;
    return buckets;
}

static uint32_t Hash(uint32_t a) { // Robert Jenkins' for 32 bits
    a = a * 4097 + 0x7ED55D16;
    a = a ^ 0xC761C23C ^ a >> 19;
    a = a * 33 + 0x165667B1;
    a = (a + 0xD3A2646C) ^ a << 9;
    a = a * 9 + 0xFD7046C5;
    return a ^ 0xB55A4F09 ^ a >> 16;
}

PointerHashMap::PointerHashMap(size_t minBuckets) {
    size_t buckets = kMinBuckets;
    while (buckets < minBuckets) buckets *= 2;
    m_Buckets.assign(buckets, {kEmptyKey, 0});
}

PointerHashMap::Position PointerHashMap::FindPosition(uint64_t key) {
    size_t mask = m_Buckets.size() - 1;
    Entry* deleted = nullptr;
    for (size_t i = Hash(uint32_t(key)) & mask, step = 1;; i = (i + step++) & mask) {
        Entry& bucket = m_Buckets[i];
        if (bucket.key == kEmptyKey) return {nullptr, deleted ? deleted : &bucket};
        if (bucket.key == kDeletedKey) {
            if (!deleted) deleted = &bucket;
        } else if (bucket.key == key) {
            return {&bucket, nullptr};
        }
    }
}

PointerHashMap::Entry* PointerHashMap::Find(uint64_t key) { return FindPosition(key).found; }

std::pair<PointerHashMap::Entry*, bool> PointerHashMap::Insert(const Entry& entry) {
    ResizeForInsert();
    Position position = FindPosition(entry.key);
    if (position.found) return {position.found, false};
    if (position.free->key == kDeletedKey)
        --m_DeletedCount;
    else
        ++m_UsedCount;
    *position.free = entry;
    return {position.free, true};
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
        if (entry.key != kEmptyKey && entry.key != kDeletedKey) {
            *rebuilt.FindPosition(entry.key).free = entry;
            ++rebuilt.m_UsedCount;
        }
    *this = std::move(rebuilt);
}
