#include "Runtime/Core/Hash/MurmurHash.h"
#include <cstring>

template <class Word> static Word Load(const uint8_t* bytes, size_t count = sizeof(Word)) {
    Word word = 0;
    memcpy(&word, bytes, count);
    return word;
}

uint64_t ComputeMurmurHash64A(const void* data, size_t length, uint64_t seed) {
    constexpr uint64_t kMultiplier = 0xc6a4a7935bd1e995;
    constexpr int kShift = 47;
    auto bytes = static_cast<const uint8_t*>(data);
    uint64_t hash = seed ^ length * kMultiplier;
    for (size_t words = length / 8; words > 0; words--, bytes += 8) {
        uint64_t word = Load<uint64_t>(bytes) * kMultiplier;
        word ^= word >> kShift;
        hash = (hash ^ word * kMultiplier) * kMultiplier;
    }
    if (size_t tail = length % 8) hash = (hash ^ Load<uint64_t>(bytes, tail)) * kMultiplier;
    hash = (hash ^ hash >> kShift) * kMultiplier;
    return hash ^ hash >> kShift;
}

static constexpr uint32_t kMultiplier2A = 0x5bd1e995;

static uint32_t Mix(uint32_t hash, uint32_t word) {
    word *= kMultiplier2A;
    word ^= word >> 24;
    return hash * kMultiplier2A ^ word * kMultiplier2A;
}

void MurmurHash2A::Add(const void* data, size_t length) {
    auto bytes = static_cast<const uint8_t*>(data);
    auto addByte = [&] {
        m_Tail |= uint32_t(*bytes++) << 8 * (m_Length++ % 4);
        length--;
        if (m_Length % 4 == 0) {
            m_Hash = Mix(m_Hash, m_Tail);
            m_Tail = 0;
        }
    };
    while (length && m_Length % 4) addByte();
    for (; length >= 4; length -= 4, bytes += 4, m_Length += 4) m_Hash = Mix(m_Hash, Load<uint32_t>(bytes));
    while (length) addByte();
}

uint32_t MurmurHash2A::Finish() const {
    uint32_t hash = Mix(Mix(m_Hash, m_Tail), m_Length);
    hash = (hash ^ hash >> 13) * kMultiplier2A;
    return hash ^ hash >> 15;
}

uint32_t ComputeMurmurHash2A(const void* data, size_t length, uint32_t seed) {
    MurmurHash2A hash(seed);
    hash.Add(data, length);
    return hash.Finish();
}
