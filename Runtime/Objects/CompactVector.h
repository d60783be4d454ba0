#pragma once
#include "Runtime/Core/Memory.h"
#include <algorithm>
#include <cassert>
#include <cstring>
#include <utility>

/// A vector the size of one pointer, which takes no other memory until it gets an element: for lists that stay empty in
/// most objects.
template <class T, MemLabel label = MemLabel::Default> class CompactVector {
    static_assert(std::is_trivially_copyable_v<T> && std::is_trivially_destructible_v<T>);

public:
    using value_type = T;
    CompactVector() = default;
    CompactVector(CompactVector&& other) noexcept : m_Block(std::exchange(other.m_Block, nullptr)) {}
    CompactVector& operator=(CompactVector&& other) noexcept {
        std::swap(m_Block, other.m_Block);
        return *this;
    }
    ~CompactVector() { LabeledFree(m_Block, label); }

    size_t size() const { return m_Block ? m_Block->count : 0; }
    bool empty() const { return size() == 0; }
    T* begin() const { return m_Block ? reinterpret_cast<T*>(m_Block + 1) : nullptr; }
    T* end() const { return begin() + size(); }
    T& operator[](size_t index) const {
        assert(index < size());
        return begin()[index];
    }
    T& front() const { return (*this)[0]; }

    void reserve(size_t count) {
        if (!m_Block ? !count : count <= m_Block->capacity) return;
        auto* block = static_cast<Block*>(LabeledMalloc(sizeof(Block) + count * sizeof(T), alignof(Block), label));
        *block = {uint32_t(size()), uint32_t(count)};
        if (m_Block) memcpy(static_cast<void*>(block + 1), m_Block + 1, size() * sizeof(T));
        LabeledFree(std::exchange(m_Block, block), label);
    }
    T& emplace_back() {
        if (!m_Block || m_Block->count == m_Block->capacity) reserve(std::max<size_t>(4, size() * 2));
        return *::new (begin() + m_Block->count++) T();
    }
    void push_back(T value) { emplace_back() = value; } // by value, since growing moves the elements
    void erase(size_t index) {
        assert(index < size());
        std::copy(begin() + index + 1, end(), begin() + index);
        --m_Block->count;
    }
    template <class F> void erase_if(F condition) {
        if (m_Block) m_Block->count = uint32_t(std::remove_if(begin(), end(), condition) - begin());
    }
    void clear() { LabeledFree(std::exchange(m_Block, nullptr), label); }

private:
    struct alignas(8) Block {
        uint32_t count, capacity;
    };
    Block* m_Block = nullptr;
};
