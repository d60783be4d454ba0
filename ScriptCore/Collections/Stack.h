#pragma once
#include "ScriptCore/Exception.h"
#include "ScriptCore/List.h"

namespace Script {

/// Last in, first out; enumerated from the bottom.
template <class T> class Stack {
public:
    Stack(std::initializer_list<T> items = {}) : m_Items(items.begin(), items.end()) {}

    int Count() const { return m_Items.Count(); }
    void Push(T item) { m_Items.Add(std::move(item)); }
    T Peek() const {
        if (m_Items.empty()) throw InvalidOperationException("The stack is empty.");
        return m_Items.back();
    }
    T Pop() {
        T item = Peek();
        m_Items.pop_back();
        return item;
    }

    auto begin() const { return m_Items.begin(); }
    auto end() const { return m_Items.end(); }

private:
    List<T> m_Items;
};

} // namespace Script
