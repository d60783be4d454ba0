#pragma once
#include <algorithm>
#include <cassert>
#include <memory>
#include <vector>

namespace PhysicsKit {

/// Owns objects that know their place in it (`listIndex`), so that removing one takes constant time: the last one
/// moves into the gap.
template <class T> class IndexedList {
public:
    T* Add(std::unique_ptr<T> object) {
        object->listIndex = int(m_Objects.size());
        return m_Objects.emplace_back(std::move(object)).get();
    }
    std::unique_ptr<T> Remove(T& object) {
        int index = object.listIndex;
        assert(index >= 0 && m_Objects[index].get() == &object);
        std::swap(m_Objects[index], m_Objects.back());
        m_Objects[index]->listIndex = index;
        std::unique_ptr<T> removed = std::move(m_Objects.back());
        m_Objects.pop_back();
        return removed;
    }

    /// Brings them into the order of one of their fields, which removals disturb.
    template <class Field> void SortBy(Field T::*field) {
        std::ranges::sort(m_Objects, {}, [field](const std::unique_ptr<T>& object) { return (*object).*field; });
        for (size_t i = 0; i < m_Objects.size(); ++i) m_Objects[i]->listIndex = int(i);
    }

    size_t size() const { return m_Objects.size(); }
    bool empty() const { return m_Objects.empty(); }
    T& operator[](size_t index) const { return *m_Objects[index]; }
    auto begin() const { return m_Objects.begin(); }
    auto end() const { return m_Objects.end(); }

private:
    std::vector<std::unique_ptr<T>> m_Objects;
};

} // namespace PhysicsKit
