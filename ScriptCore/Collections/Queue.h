#pragma once
#include <deque>

#include "ScriptCore/Exception.h"

namespace Script {

/// First in, first out; enumerated from the front.
template <class T> class Queue {
public:
    Queue(std::initializer_list<T> items = {}) : m_Items(items) {}

    int Count() const { return int(m_Items.size()); }
    void Enqueue(T item) { m_Items.push_back(std::move(item)); }
    const T& Peek() const {
        if (m_Items.empty()) throw InvalidOperationException("The queue is empty.");
        return m_Items.front();
    }
    T Dequeue() {
        T item = Peek();
        m_Items.pop_front();
        return item;
    }

    auto begin() const { return m_Items.begin(); }
    auto end() const { return m_Items.end(); }

private:
    std::deque<T> m_Items;
};

} // namespace Script
