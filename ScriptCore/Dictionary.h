#pragma once
#include <vector>

#include "ScriptCore/Equality.h"
#include "ScriptCore/String.h"

namespace Script {

[[noreturn]] void ThrowKeyNotFound();
[[noreturn]] void ThrowKeyIsThere();
[[noreturn]] void ThrowKeyIsNull();

/// Values by key, enumerated in the order in which the keys came:
///     for (auto [name, age] : ages) ...
/// Such a loop may remove any entry that it has reached. Adding inside it may repeat or leave out entries.
template <class K, class V> class Dictionary {
public:
    int Count() const { return m_Count; }
    bool ContainsKey(const K& key) const { return IndexOf(key) >= 0; }
    V* Find(const K& key) { ///< null when there is none; the pointer holds until the next addition
        int index = IndexOf(key);
        return index < 0 ? nullptr : &m_Entries[size_t(index)].value;
    }
    const V* Find(const K& key) const { return const_cast<Dictionary*>(this)->Find(key); }
    V& operator[](const K& key) { ///< throws KeyNotFoundException for a missing key: Set adds one
        V* found = Find(key);
        if (!found) ThrowKeyNotFound();
        return *found;
    }
    const V& operator[](const K& key) const { return const_cast<Dictionary&>(*this)[key]; }

    void Set(const K& key, V value) { ///< adds or replaces
        if (V* found = Find(key))
            *found = std::move(value);
        else
            Append(key, std::move(value));
    }
    void Add(const K& key, V value) { ///< throws ArgumentException when the key exists
        if (ContainsKey(key)) ThrowKeyIsThere();
        Append(key, std::move(value));
    }
    bool Remove(const K& key);
    void Clear() { const Dictionary removed = std::exchange(*this, {}); } // destructors may use this dictionary

    struct Iterator {
        std::pair<const K&, V&> operator*() const {
            Entry& entry = dictionary->m_Entries[index];
            return {entry.key, entry.value};
        }
        Iterator& operator++() {
            ++index;
            return SkipRemoved();
        }
        bool operator!=(std::nullptr_t) const { return index < dictionary->m_Entries.size(); }
        Iterator& SkipRemoved() {
            while (*this != nullptr && dictionary->m_Entries[index].next == kRemoved) ++index;
            return *this;
        }
        Dictionary* dictionary;
        size_t index;
    };
    Iterator begin() const { return Iterator{const_cast<Dictionary*>(this), 0}.SkipRemoved(); }
    std::nullptr_t end() const { return nullptr; }

private:
    static constexpr int kNone = -1, kRemoved = -2;
    struct Entry {
        K key;
        V value;
        int hash;
        int next; ///< index of the next entry in the same bucket, kNone, or kRemoved for an erased entry
    };
    size_t BucketOf(int hash) const { // Fibonacci hashing
        return size_t(uint32_t(hash) * 0x9E3779B9u) >> (32 - m_BucketBits);
    }
    int IndexOf(const K& key) const;
    void Append(K key, V value);

    std::vector<Entry> m_Entries; ///< in the order they were added, erased ones included
    std::vector<int> m_Buckets;   ///< index of the first entry of each bucket, or kNone
    int m_BucketBits = 0, m_Count = 0;
};

} // namespace Script
#include "ScriptCore/Inside/Dictionary.h"
