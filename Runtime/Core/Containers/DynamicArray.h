#pragma once
#include "Runtime/Core/LabelAllocator.h"
#include "Runtime/Core/Memory/Poison.h"
#include <cassert>
#include <cstring>
#include <type_traits>
#include <utility>

/// An array of trivially copyable elements. Its memory label is chosen at run time, and it can work on memory of the
/// caller's until it grows. EmplaceBack leaves the new element uninitialised. Where none of this matters, use a Vector.
template <class T> class DynamicArray {
    static_assert(std::is_trivially_copyable_v<T>, "elements are copied as bytes");

public:
    explicit DynamicArray(MemLabel label = MemLabel::DynamicArray) : m_Label(label) {}
    DynamicArray(const DynamicArray& other) : m_Label(other.m_Label) { Assign(other.begin(), other.end()); }
    DynamicArray(DynamicArray&& other) noexcept : m_Label(other.m_Label) { Swap(other); }
    DynamicArray& operator=(const DynamicArray& other) {
        Assign(other.begin(), other.end());
        return *this;
    }
    DynamicArray& operator=(DynamicArray&& other) noexcept {
        Swap(other);
        return *this;
    }
    ~DynamicArray() { FreeStorage(); }

    /// Grows to exactly this capacity, or throws std::bad_alloc and changes nothing.
    void Reserve(size_t count) {
        if (count <= GetCapacity()) return;
        if (count > PTRDIFF_MAX / sizeof(T)) throw std::bad_array_new_length();
        const size_t bytes = count * sizeof(T);
        UnpoisonMemory(m_Data, OwnsStorage() ? m_Capacity * sizeof(T) : 0); // the allocator copies unused capacity too
        void* memory = OwnsStorage() ? LabeledRealloc(m_Data, bytes, alignof(T), m_Label)
                                     : LabeledMalloc(bytes, alignof(T), m_Label);
        if (!memory) throw std::bad_alloc();
        if (!OwnsStorage() && m_Size) memcpy(memory, m_Data, m_Size * sizeof(T));
        m_Data = static_cast<T*>(memory);
        m_Capacity = count;
        PoisonMemory(m_Data + m_Size, (count - m_Size) * sizeof(T));
    }

    T* EmplaceBack() {
        if (m_Size == GetCapacity()) Reserve(m_Size ? 2 * m_Size : 1);
        SetSize(m_Size + 1);
        return &m_Data[m_Size - 1];
    }
    void PushBack(T value) { *EmplaceBack() = value; }

    void Resize(size_t count, T value = T()) {
        Reserve(count);
        const size_t before = m_Size;
        SetSize(count);
        for (size_t i = before; i < count; ++i) m_Data[i] = value;
    }

    void Assign(const T* first, const T* last) { // the range may lie in this array
        const size_t count = size_t(last - first);
        Reserve(count);
        if (count > m_Size) SetSize(count);
        if (count) memmove(m_Data, first, count * sizeof(T));
        SetSize(count);
    }
    void AssignExternal(T* first, T* last) { // works on the caller's memory, and never frees it
        FreeStorage();
        m_Data = first;
        m_Size = size_t(last - first);
        m_Capacity = m_Size | kNotOwned;
    }

    void Clear() { SetSize(0); } // keeps the storage
    void FreeStorage() {
        if (OwnsStorage()) LabeledFree(m_Data, m_Label);
        m_Data = nullptr;
        m_Size = m_Capacity = 0;
    }

    size_t GetCapacity() const { return m_Capacity & ~kNotOwned; }
    bool OwnsStorage() const { return !(m_Capacity & kNotOwned); }

    // Named as std::span and range-based loops expect.
    T* data() { return m_Data; }
    const T* data() const { return m_Data; }
    size_t size() const { return m_Size; }
    bool empty() const { return m_Size == 0; }
    T* begin() { return m_Data; }
    T* end() { return m_Data + m_Size; }
    const T* begin() const { return m_Data; }
    const T* end() const { return m_Data + m_Size; }
    T& operator[](size_t index) {
        assert(index < m_Size);
        return m_Data[index];
    }
    const T& operator[](size_t index) const {
        assert(index < m_Size);
        return m_Data[index];
    }

private:
    static constexpr size_t kNotOwned = ~(~size_t(0) >> 1); // top bit of m_Capacity: the storage is the caller's
    void SetSize(size_t count) {
        if (OwnsStorage() && count > m_Size) UnpoisonMemory(m_Data + m_Size, (count - m_Size) * sizeof(T));
        if (OwnsStorage() && count < m_Size) PoisonMemory(m_Data + count, (m_Size - count) * sizeof(T));
        m_Size = count;
    }
    void Swap(DynamicArray& other) {
        std::swap(m_Data, other.m_Data);
        std::swap(m_Label, other.m_Label);
        std::swap(m_Size, other.m_Size);
        std::swap(m_Capacity, other.m_Capacity);
    }

    T* m_Data = nullptr;
    MemLabel m_Label;
    size_t m_Size = 0, m_Capacity = 0;
};
