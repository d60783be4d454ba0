#pragma once
#include <cstddef>
#include <cstdint>
#include <cstring>

namespace Script::Inside {

/// A dynamic_cast with a small cache. dynamic_cast searches an object's bases by name; this remembers the offset of the
/// T in the classes that it met last.
///
/// A class is recognised by the address of its virtual table, as in dynamic_cast. Its type_info would not do: a base
/// under construction has its own type already, but its virtual bases lie where the whole object keeps them. An address
/// never comes to mean another class, as libraries with script classes stay loaded: the types that they describe are
/// known for good.
template <class T, class From> T* CachedCast(From* object) {
    struct Answer {
        const void* virtualTable;
        ptrdiff_t offset; // in bytes, from the From to its T; kNotFound when the class has none
    };
    constexpr ptrdiff_t kNotFound = PTRDIFF_MIN;
    constexpr size_t kAnswers = 4; // a cache line for each T and thread
    static constinit thread_local Answer answers[kAnswers] = {};

    if (!object) return nullptr;
    const void* virtualTable;
    std::memcpy(&virtualTable, static_cast<const void*>(object), sizeof(virtualTable));
    Answer& answer = answers[reinterpret_cast<uintptr_t>(virtualTable) / 32 % kAnswers];
    if (answer.virtualTable != virtualTable) [[unlikely]] {
        T* found = dynamic_cast<T*>(object);
        const ptrdiff_t offset = reinterpret_cast<const char*>(found) - reinterpret_cast<const char*>(object);
        answer = {virtualTable, found ? offset : kNotFound};
    }
    if (answer.offset == kNotFound) return nullptr;
    return reinterpret_cast<T*>(reinterpret_cast<char*>(object) + answer.offset);
}

} // namespace Script::Inside
