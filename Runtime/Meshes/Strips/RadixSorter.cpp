#include "Runtime/Meshes/Strips/RadixSorter.h"
#include <algorithm>
#include <array>
#include <cassert>
#include <numeric>

RadixSorter::RadixSorter(size_t count) : m_Ranks(count), m_NextRanks(count) {
    std::iota(m_Ranks.begin(), m_Ranks.end(), 0);
}

std::span<const uint32_t> RadixSorter::Sort(std::span<const uint32_t> keys) {
    assert(keys.size() == m_Ranks.size());
    if (std::is_sorted(m_Ranks.begin(), m_Ranks.end(), [&](uint32_t a, uint32_t b) { return keys[a] < keys[b]; }))
        return m_Ranks;

    for (int shift = 0; shift < 32; shift += 8) {
        auto digit = [shift](uint32_t key) { return key >> shift & 0xFF; };
        std::array<uint32_t, 256> places{};
        for (uint32_t key : keys) ++places[digit(key)];
        if (places[digit(keys[0])] == keys.size()) continue; // all share this byte

        std::exclusive_scan(places.begin(), places.end(), places.begin(), 0u);
        for (uint32_t index : m_Ranks) m_NextRanks[places[digit(keys[index])]++] = index;
        m_Ranks.swap(m_NextRanks);
    }
    return m_Ranks;
}
