#pragma once
#include "ScriptCore/Dictionary.h"

namespace Script {

/// Holds each item once; enumerated in the order of addition.
template <class T> class HashSet {
public:
    HashSet(std::initializer_list<T> items = {}) {
        for (const T& item : items) Add(item);
    }

    int Count() const { return m_Items.Count(); }
    bool Contains(const T& item) const { return m_Items.ContainsKey(item); }
    bool Add(const T& item) { ///< false when the set had it already
        if (Contains(item)) return false;
        m_Items.Add(item, {});
        return true;
    }
    bool Remove(const T& item) { return m_Items.Remove(item); }
    void Clear() { m_Items.Clear(); }

    struct Iterator : Dictionary<T, char>::Iterator {
        const T& operator*() const { return Dictionary<T, char>::Iterator::operator*().first; }
    };
    Iterator begin() const { return {m_Items.begin()}; }
    std::nullptr_t end() const { return nullptr; }

private:
    Dictionary<T, char> m_Items;
};

} // namespace Script
