#pragma once
#include "ScriptCore/Inside/Bool.h"

namespace Script {

/// A std::vector with int counts and a checked index, whose bools have addresses. It is a value: where two places use
/// one list, pass List&.
template <class T> class List : public std::vector<BoolOr<T>> {
public:
    using Element = T;
    using Item = BoolOr<T>;
    using std::vector<Item>::vector;

    int Count() const { return int(this->size()); }
    Item& operator[](int index) { return this->data()[Check(index)]; }
    const Item& operator[](int index) const { return this->data()[Check(index)]; }
    void Add(Item item) { this->push_back(std::move(item)); }
    void RemoveAt(int index) { this->erase(this->begin() + Check(index)); }
    int IndexOf(const Item& item) const {
        auto at = std::find(this->begin(), this->end(), item);
        return at == this->end() ? -1 : int(at - this->begin());
    }

private:
    int Check(int index) const { return unsigned(index) < this->size() ? index : ThrowIndexOutOfRange(); }
};

/// The same for what scripts call an array: stored data, signatures and saved games tell the two apart.
template <class T> class Array : public List<T> { using List<T>::List; };

} // namespace Script
