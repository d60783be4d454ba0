#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"

struct CompiledPassProgram;

namespace ShadeWork {
/// Remembers which variant each set of keywords selected. A hash table with open addressing and triangular probing,
/// less than half full; nothing is ever removed.
class VariantCache {
public:
    CompiledPassProgram* Find(ShaderKeywordSet keywords) const; // null when it has not seen the set
    void Insert(ShaderKeywordSet keywords, CompiledPassProgram* variant);

private:
    struct Bucket {
        ShaderKeywordSet keywords;
        CompiledPassProgram* variant = nullptr; // null in an empty bucket
    };
    size_t Probe(ShaderKeywordSet keywords) const;
    void Grow();

    Vector<Bucket, MemLabel::Shader> m_Buckets; // a power of two of them
    size_t m_Count = 0;
};
} // namespace ShadeWork
