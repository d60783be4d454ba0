#pragma once
#include <cstddef>
#include <cstdint>

uint64_t ComputeMurmurHash64A(const void* data, size_t length, uint64_t seed);
uint32_t ComputeMurmurHash2A(const void* data, size_t length, uint32_t seed);

/// ComputeMurmurHash2A for data that comes in pieces. A copy continues from the same state.
class MurmurHash2A {
public:
    explicit MurmurHash2A(uint32_t seed) : m_Hash(seed) {}
    void Add(const void* data, size_t length);
    uint32_t Finish() const; // the hash of everything added so far

private:
    uint32_t m_Hash;
    uint32_t m_Tail = 0; // bytes after the last whole word
    uint32_t m_Length = 0;
};
