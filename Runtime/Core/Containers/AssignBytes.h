#pragma once
#include <cstring>
#include <type_traits>

/// As vector.assign(first, first + count), for plain data that lies elsewhere. The standard library copies one element
/// at a time into a vector with an allocator of its own, as Vector is; for bytes that is many times slower.
template <class Container>
void AssignBytes(Container& vector, const typename Container::value_type* first, size_t count) {
    static_assert(std::is_trivially_copyable_v<typename Container::value_type>);
    vector.resize(count);
    if (count) memcpy(vector.data(), first, count * sizeof *first);
}
