#pragma once
#include <vector>

#include "ScriptCore/Equality.h"
#include "ScriptCore/Inside/Bool.h"
#include "ScriptCore/Inside/Sort.h"

namespace Script {

[[noreturn]] int ThrowIndexOutOfRange();

/// A std::vector with int counts and checked indices, whose bools have addresses. It is a value: where two places use
/// one list, pass List&. Don't change it inside a range-for over it.
template <class T> class List : public std::vector<BoolOr<T>> {
public:
    using Element = T;
    using Item = BoolOr<T>;
    using std::vector<Item>::vector;

    int Count() const { return int(this->size()); }
    Item& operator[](int index) { return this->data()[Check(index)]; }
    const Item& operator[](int index) const { return this->data()[Check(index)]; }

    void Add(Item item) { this->push_back(std::move(item)); }
    void AddRange(const std::vector<Item>& items) {
        std::vector<Item> copy = items; // items may be this very list
        this->insert(this->end(), copy.begin(), copy.end());
    }
    void Insert(int index, Item item) {
        if (index != Count()) Check(index);
        this->insert(this->begin() + index, std::move(item));
    }
    void RemoveAt(int index) { this->erase(this->begin() + Check(index)); }
    bool Remove(const Item& item) { ///< the first equal item; false when there is none
        int index = IndexOf(item);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
    template <class P> int RemoveAll(P matches) { return int(std::erase_if(*this, matches)); }
    void Clear() { this->clear(); }

    int IndexOf(const Item& item) const { ///< -1 when there is none
        return FindIndex([&](const Item& other) { return AreEqual(item, other); });
    }
    bool Contains(const Item& item) const { return IndexOf(item) >= 0; }
    template <class P> int FindIndex(P matches) const {
        for (int i = 0; i < Count(); ++i)
            if (matches(this->data()[i])) return i;
        return -1;
    }

    /// Stable sort by a comparison that returns a number below, at or above 0. An inconsistent comparison gives some
    /// order, and one that throws leaves the list as it was.
    template <class C> void Sort(C compare) {
        std::vector<int> order =
            SortedOrder(Count(), [&](int a, int b) { return int(compare((*this)[a], (*this)[b])); });
        std::vector<Item> sorted;
        sorted.reserve(order.size());
        for (int index : order) sorted.push_back(std::move(this->data()[index]));
        this->swap(sorted);
    }
    void Sort() {
        Sort([](const Item& a, const Item& b) {
            if constexpr (requires { Item::Compare(a, b); })
                return Item::Compare(a, b);
            else
                return a < b ? -1 : int(b < a);
        });
    }

private:
    int Check(int index) const { return unsigned(index) < this->size() ? index : ThrowIndexOutOfRange(); }
};

/// A list that scripts call an array: a type of its own, since stored data, signatures and saved games tell the two
/// apart.
template <class T> class Array : public List<T> { using List<T>::List; };

} // namespace Script
