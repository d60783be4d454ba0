#pragma once
#include <cassert>
#include <cstddef>

namespace Solver2D {

/// The base of a type whose objects can each be in one LinkedList<T> at a time.
template <class T> struct Linked { T *previous = nullptr, *next = nullptr; };

/// An intrusive list, newest first, that owns nothing. A walk may remove the item that it is at, but no other.
template <class T> class LinkedList {
public:
    void PushFront(T& item) {
        assert(!item.next && !item.previous && m_First != &item);
        item.next = m_First;
        if (m_First) m_First->previous = &item;
        m_First = &item;
        ++m_Size;
    }
    void Remove(T& item) {
        assert(item.previous || m_First == &item);
        (item.previous ? item.previous->next : m_First) = item.next;
        if (item.next) item.next->previous = item.previous;
        item.previous = item.next = nullptr;
        --m_Size;
    }

    class Iterator {
    public:
        explicit Iterator(T* item) : m_Item(item), m_Next(item ? item->next : nullptr) {}
        T& operator*() const { return *m_Item; }
        void operator++() { *this = Iterator(m_Next); }
        bool operator==(std::nullptr_t) const { return !m_Item; }

    private:
        T *m_Item, *m_Next;
    };
    Iterator begin() const { return Iterator(m_First); }
    std::nullptr_t end() const { return nullptr; }
    T& front() const { return *m_First; }
    size_t size() const { return m_Size; }
    bool empty() const { return !m_First; }

private:
    T* m_First = nullptr;
    size_t m_Size = 0;
};

} // namespace Solver2D
