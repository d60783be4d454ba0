#include "Runtime/Shaders/Passes/VariantCache.h"
#include <algorithm>
#include <cassert>
#include <utility>

namespace ShadeWork {
static constexpr size_t kFirstBucketCount = 32;

static uint64_t HashKeywords(ShaderKeywordSet keywords) { // the first rounds of Jenkins's integer hash
    uint64_t hash = keywords.mask * 4097 + 0x7ED55D16;
    hash ^= hash >> 19 ^ 0xC761C23C;
    return hash * 33 + 0x165667B1;
}

/// The bucket that holds the set, or the empty one where it belongs.
size_t VariantCache::Probe(ShaderKeywordSet keywords) const {
    const size_t mask = m_Buckets.size() - 1;
    size_t index = HashKeywords(keywords) & mask;
    for (size_t step = 1; m_Buckets[index].variant && m_Buckets[index].keywords != keywords; ++step)
        index = (index + step) & mask;
    return index;
}

CompiledPassProgram* VariantCache::Find(ShaderKeywordSet keywords) const {
    return m_Buckets.empty() ? nullptr : m_Buckets[Probe(keywords)].variant;
}

void VariantCache::Insert(ShaderKeywordSet keywords, CompiledPassProgram* variant) {
    assert(variant && !Find(keywords));
    if (++m_Count >= m_Buckets.size() / 2) Grow();
    m_Buckets[Probe(keywords)] = {keywords, variant};
}

void VariantCache::Grow() {
    const auto old = std::exchange(m_Buckets, decltype(m_Buckets)(std::max(kFirstBucketCount, 2 * m_Buckets.size())));
    for (const Bucket& bucket : old)
        if (bucket.variant) m_Buckets[Probe(bucket.keywords)] = bucket;
}
} // namespace ShadeWork
