#pragma once
#include <cstring>

/// Four floats in one register. The compiler's own vector types build for every processor; + - * / work on them, also
/// with a plain float on one side.
namespace Simd {
using Float4 = float __attribute__((vector_size(16)));

inline Float4 Load(const void* from) {
    Float4 v;
    memcpy(&v, from, sizeof v);
    return v;
}
inline void Store(void* to, Float4 v) { memcpy(to, &v, sizeof v); }
} // namespace Simd
