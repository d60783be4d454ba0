#pragma once
#include <cstring>
#include <type_traits>

/// Does the same as vector.assign(first, first + count), for trivially copyable elements outside the vector. The
/// standard library copies element by element when the vector has a custom allocator, as Vector has; for bytes that is
/// many times slower.
template <class Container>
void AssignBytes(Container& vector, const typename Container::value_type* first, size_t count) {
    static_assert(std::is_trivially_copyable_v<typename Container::value_type>);
    vector.resize(count);
    if (count) memcpy(vector.data(), first, count * sizeof *first);
}
