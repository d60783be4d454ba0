#pragma once
#include "Runtime/Core/Memory.h"
#include <cstdint>

/// A hash map from one 64-bit number to another, with open addressing. At most half of the buckets are in use, so a
/// look-up takes a step or two. The two highest keys are reserved, and must not be inserted.
class PointerHashMap {
public:
    struct Entry {
        uint64_t key, value;
    };
    static constexpr uint64_t kDeletedKey = -2, kEmptyKey = -1;

    explicit PointerHashMap(size_t minBuckets = 0);

    Entry* Find(uint64_t key) { // null if absent
        if (key >= kDeletedKey) return nullptr;
        size_t mask = m_Buckets.size() - 1;
        for (size_t i = key & mask, step = 1;; i = (i + step++) & mask) {
            if (m_Buckets[i].key == key) return &m_Buckets[i];
            if (m_Buckets[i].key == kEmptyKey) return nullptr;
        }
    }
    /// Returns the entry with that key, and whether it is new. An existing one keeps its value.
    std::pair<Entry*, bool> Insert(const Entry& entry);
    bool Erase(uint64_t key); // false if absent. Memory is freed by later insertions only.

    size_t GetCount() const { return m_UsedCount - m_DeletedCount; }
    size_t GetBucketCount() const { return m_Buckets.size(); }

private:
    Entry* FindFree(uint64_t key); // the bucket for a key that is absent
    void ResizeForInsert();
    void ShrinkIfSparse();
    void Rebuild(size_t bucketCount);

    Vector<Entry, MemLabel::STL> m_Buckets; // their number is a power of two
    size_t m_UsedCount = 0;                 // including deleted entries
    size_t m_DeletedCount = 0;
    bool m_ConsiderShrink = false;
};
