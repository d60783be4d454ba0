#pragma once
#include "ScriptCore/Dictionary.h"

namespace Script {

template <class K, class V> int Dictionary<K, V>::IndexOf(const K& key) const {
    if constexpr (std::derived_from<K, AnyRef>) { // a destroyed object remains a valid key
        if (!key.Record()) ThrowKeyIsNull();
    } else if constexpr (requires { key == nullptr; }) {
        if (key == nullptr) ThrowKeyIsNull();
    }
    if (!m_Count) return kNone;
    int hash = HashOf(key);
    int index = m_Buckets[BucketOf(hash)];
    while (index != kNone && !(m_Entries[size_t(index)].hash == hash && AreEqual(m_Entries[size_t(index)].key, key)))
        index = m_Entries[size_t(index)].next;
    return index;
}

template <class K, class V> void Dictionary<K, V>::Append(K key, V value) {
    if (m_Entries.size() == m_Buckets.size()) { // full: drop the erased entries, and grow if that isn't enough
        std::erase_if(m_Entries, [](const Entry& entry) { return entry.next == kRemoved; });
        while (size_t(m_Count) * 2 >= (size_t(1) << m_BucketBits)) ++m_BucketBits;
        m_Buckets.assign(size_t(1) << m_BucketBits, kNone);
        for (int i = 0; i < m_Count; ++i) {
            Entry& entry = m_Entries[size_t(i)];
            entry.next = std::exchange(m_Buckets[BucketOf(entry.hash)], i);
        }
    }
    int hash = HashOf(key);
    int index = int(m_Entries.size());
    m_Entries.push_back({std::move(key), std::move(value), hash, m_Buckets[BucketOf(hash)]});
    m_Buckets[BucketOf(hash)] = index;
    ++m_Count;
}

template <class K, class V> bool Dictionary<K, V>::Remove(const K& key) {
    int index = IndexOf(key);
    if (index == kNone) return false;
    Entry& entry = m_Entries[size_t(index)];
    int* link = &m_Buckets[BucketOf(entry.hash)];
    while (*link != index) link = &m_Entries[size_t(*link)].next;
    *link = entry.next;
    entry.next = kRemoved;
    --m_Count;
    Entry removed{};
    std::swap(removed.key, entry.key);
    std::swap(removed.value, entry.value);
    return true; // removed is destroyed last, since destructors may use this dictionary
}

} // namespace Script
