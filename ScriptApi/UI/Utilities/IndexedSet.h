#pragma once
#include "ScriptApi/Script.h"
#include "ScriptCore/Dictionary.h"
#include "ScriptCore/SortInPlace.h"

namespace UlmarEngine::UI::Collections {

/// A list without duplicates, in which adding, finding and removing take constant time. Removing moves the last element
/// into the gap. Clearing keeps the storage.
template <class T> class IndexedSet {
public:
    int Count() const { return m_List.Count(); }
    bool IsReadOnly() const { return false; }
    const T& operator[](int index) const { return m_List[index]; }
    const List<T>& AsList() const { return m_List; }
    bool Contains(const T& item) const { return m_Dictionary.ContainsKey(item); }
    int IndexOf(const T& item) const { ///< returns -1 if it isn't in the set
        const int* index = m_Dictionary.Find(item);
        return index ? *index : -1;
    }
    void CopyTo(Array<T>& array, int arrayIndex) const {
        for (int i = 0; i < Count(); ++i) array[arrayIndex + i] = m_List[i];
    }

    void Add(const T& item) {
        if (Contains(item)) return;
        m_Dictionary.Add(item, Count());
        m_List.Add(item);
    }
    void Set(int index, const T& item) { ///< throws an ArgumentException if another index has it
        if (IndexOf(item) == index && index >= 0) return;
        const T replaced = m_List[index];
        m_Dictionary.Add(item, index);
        m_Dictionary.Remove(replaced);
        m_List[index] = item;
    }
    void Insert(int, const T&) { throw NotSupportedException("An IndexedSet chooses the places itself: use Add."); }

    bool Remove(const T& item) {
        const int index = IndexOf(item);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
    void RemoveAt(int index) {
        m_Dictionary.Remove(m_List[index]);
        if (index != Count() - 1) {
            m_List[index] = std::move(m_List.back());
            m_Dictionary.Set(m_List[index], index);
        }
        m_List.pop_back();
    }
    template <class P> void RemoveAll(P match) {
        for (int i = 0; i < Count();)
            if (match(m_List[i]))
                RemoveAt(i);
            else
                ++i;
    }
    void Clear() {
        for (const T& item : m_List) m_Dictionary.Remove(item); // Dictionary::Clear would free the buckets
        m_List.Clear();
    }

    template <class C> void Sort(C comparison) {
        SortInPlace(m_List, comparison);
        for (int i = 0; i < Count(); ++i) m_Dictionary.Set(m_List[i], i);
    }

private:
    List<T> m_List;
    Dictionary<T, int> m_Dictionary; // index of each element in the list
};

} // namespace UlmarEngine::UI::Collections
