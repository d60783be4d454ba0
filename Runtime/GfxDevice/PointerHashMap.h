#pragma once
#include "Runtime/Core/Memory.h"
#include <cstdint>

/// From one 64-bit number to another, by open addressing. At most half of the buckets are in use, so that a look-up
/// ends after a step or two. The two highest keys are taken.
class PointerHashMap {
public:
    struct Entry {
        uint64_t key, value;
    };
    static constexpr uint64_t kDeletedKey = -2, kEmptyKey = -1;

    explicit PointerHashMap(size_t minBuckets = 0);

    Entry* Find(uint64_t key) { // null when it isn't there
        if (key >= kDeletedKey) return nullptr;
        size_t mask = m_Buckets.size() - 1;
        for (size_t i = key & mask, step = 1;; i = (i + step++) & mask) {
            if (m_Buckets[i].key == key) return &m_Buckets[i];
            if (m_Buckets[i].key == kEmptyKey) return nullptr;
        }
    }
    /// The entry of that key, and whether it is new. An old one keeps its value.
    std::pair<Entry*, bool> Insert(const Entry& entry);
    bool Erase(uint64_t key); // leaves the memory; the next insertion may give it back

    size_t GetCount() const { return m_UsedCount - m_DeletedCount; }
    size_t GetBucketCount() const { return m_Buckets.size(); }

private:
    Entry* FindFree(uint64_t key); // for a key that isn't there
    void ResizeForInsert();
    void ShrinkIfSparse();
    void Rebuild(size_t bucketCount);

    Vector<Entry, MemLabel::STL> m_Buckets; // a power of two
    size_t m_UsedCount = 0;                 // deleted ones too
    size_t m_DeletedCount = 0;
    bool m_ConsiderShrink = false;
};
