#include "Runtime/Math/VertexKernels.h"
#include <array>
#include <bit>
#include <cassert>
#include <utility>

using namespace Simd;

namespace {
using Channels = VertexChannels;
using TransformFunction = void (*)(const VertexStream& source, const Matrix4x4f& matrix, char* destination);
using SkinFunction = void (*)(const Matrix4x4f* bones, const void* influences, const float* source, size_t count,
                              char* destination);

struct Columns {
    Float4 x, y, z, position;

    static Columns Of(const Matrix4x4f& m) { return {Load(m.m), Load(m.m + 4), Load(m.m + 8), Load(m.m + 12)}; }
    Columns operator*(float f) const { return {x * f, y * f, z * f, position * f}; }
    Columns operator+(const Columns& b) const { return {x + b.x, y + b.y, z + b.z, position + b.position}; }
    Float4 Turn(const float* v) const { return x * v[0] + y * v[1] + z * v[2]; }
    Float4 Move(const float* v) const { return position + x * v[0] + y * v[1] + z * v[2]; }
    Float4 TurnTangent(const float* v) const { // w holds the binormal's sign and is kept
        Float4 turned = Turn(v);
        turned[3] = v[3];
        return turned;
    }
};

/// Colour and texture coordinates, which are copied. The size tells which of them exist. Plain fields stay in
/// registers.
template <size_t size> struct Extra {
    uint32_t color = 0;
    uint64_t uv0 = 0, uv1 = 0;

    void Load(const void* from) {
        ForEachField([&](size_t at, void* field, size_t n) { memcpy(field, static_cast<const char*>(from) + at, n); });
    }
    void Store(char* to) {
        ForEachField([&](size_t at, void* field, size_t n) { memcpy(to + at, field, n); });
    }

private:
    void ForEachField(auto f) {
        constexpr size_t colorSize = size % 8;
        if constexpr (colorSize != 0) f(0, &color, colorSize);
        if constexpr (size >= 8) f(colorSize, &uv0, 8);
        if constexpr (size >= 16) f(colorSize + 8, &uv1, 8);
    }
};

/// A vertex in registers, on its way from the source to the destination.
template <Channels channels, size_t extraSize> struct Vertex {
    static constexpr bool kHasNormal = channels != Channels::Position;
    static constexpr bool kHasTangent = channels == Channels::PositionNormalTangent;
    static constexpr size_t kSize = 12 + 12 * kHasNormal + extraSize + 16 * kHasTangent;

    Float4 position, normal, tangent;
    Extra<extraSize> extra;

    /// Each field is stored sixteen bytes wide; what follows it overwrites the excess. Only the end of the last vertex
    /// must be exact.
    template <bool isLast> void Store(char* to) {
        Put<isLast && kSize == 12>(to, position);
        if constexpr (kHasNormal) Put<isLast && kSize == 24>(to + 12, normal);
        extra.Store(to + 12 + 12 * kHasNormal);
        if constexpr (kHasTangent) Put<false>(to + kSize - 16, tangent);
    }

private:
    template <bool isExact> static void Put(char* to, Float4 value) { memcpy(to, &value, isExact ? 12 : 16); }
};

/// Computes each vertex before the previous one is stored, since that may overwrite the source's next bytes.
template <class V> void ForEachVertex(size_t count, char* destination, auto make) {
    if (!count) return;
    V vertex = make(0);
    for (size_t i = 1; i < count; ++i, destination += V::kSize) {
        V next = make(i);
        vertex.template Store<false>(destination);
        vertex = next;
    }
    vertex.template Store<true>(destination);
}

template <Channels channels, size_t extraSize>
void TransformStrided(const VertexStream& source, const Matrix4x4f& matrix, char* destination) {
    using V = Vertex<channels, extraSize>;
    const Columns m = Columns::Of(matrix);
    auto at = [stride = source.stride](const void* first, size_t i) {
        return reinterpret_cast<const float*>(static_cast<const char*>(first) + i * stride);
    };
    ForEachVertex<V>(source.count, destination, [&, s = source](size_t i) {
        V v;
        const float* position = at(s.positions, i);
        v.position = m.Move(position);
        if constexpr (V::kHasNormal) v.normal = m.Turn(position + 3);
        if constexpr (V::kHasTangent) v.tangent = m.TurnTangent(at(s.tangents, i));
        if constexpr (extraSize != 0) v.extra.Load(at(s.extra, i));
        return v;
    });
}

template <Channels channels> void TransformSprites(const SpriteVertex* source, size_t count, const Matrix4x4f& matrix,
                                                   ColorRGBA32 color, char* destination) {
    using V = Vertex<channels, sizeof(ColorRGBA32) + sizeof(Vector2f)>;
    const Columns m = Columns::Of(matrix);
    V v;
    v.normal = -m.z;
    v.tangent = m.x;
    v.tangent[3] = -1;
    v.extra.color = std::bit_cast<uint32_t>(color);
    ForEachVertex<V>(count, destination, [&](size_t i) {
        v.position = m.Move(&source[i].position.x);
        v.extra.uv0 = std::bit_cast<uint64_t>(source[i].uv);
        return v;
    });
}

// Always inline: a call would pass the sixteen floats through memory.
Columns Blend(const Matrix4x4f* bones, int32_t index) { return Columns::Of(bones[index]); }
__attribute__((always_inline)) inline Columns Blend(const Matrix4x4f* bones, const BoneInfluence2& b) {
    return Columns::Of(bones[b.boneIndex[0]]) * b.weight[0] + Columns::Of(bones[b.boneIndex[1]]) * b.weight[1];
}
__attribute__((always_inline)) inline Columns Blend(const Matrix4x4f* bones, const BoneInfluence& b) {
    return Columns::Of(bones[b.boneIndex[0]]) * b.weight[0] + Columns::Of(bones[b.boneIndex[1]]) * b.weight[1] +
           Columns::Of(bones[b.boneIndex[2]]) * b.weight[2] + Columns::Of(bones[b.boneIndex[3]]) * b.weight[3];
}

template <class Influence, Channels channels>
void Skin(const Matrix4x4f* bones, const void* influences, const float* source, size_t count, char* destination) {
    using V = Vertex<channels, 0>;
    ForEachVertex<V>(count, destination, [&](size_t i) {
        const Columns m = Blend(bones, static_cast<const Influence*>(influences)[i]);
        const float* from = source + i * (V::kSize / sizeof(float));
        V v;
        v.position = m.Move(from);
        if constexpr (V::kHasNormal) v.normal = m.Turn(from + 3);
        if constexpr (V::kHasTangent) v.tangent = m.TurnTangent(from + 6);
        return v;
    });
}

template <Channels channels, size_t... words>
constexpr std::array<TransformFunction, 6> ListTransforms(std::index_sequence<words...>) {
    return {TransformStrided<channels, 4 * words>...};
}

template <class Influence> constexpr SkinFunction kSkin[] = {Skin<Influence, Channels::Position>,
                                                             Skin<Influence, Channels::PositionNormal>,
                                                             Skin<Influence, Channels::PositionNormalTangent>};
} // namespace

void TransformVerticesStrided(VertexChannels channels, size_t extraSize, const VertexStream& source,
                              const Matrix4x4f& matrix, void* destination) {
    assert(extraSize % 4 == 0 && extraSize <= 20);
    constexpr std::make_index_sequence<6> extraWords;
    static constexpr std::array transforms{ListTransforms<Channels::Position>(extraWords),
                                           ListTransforms<Channels::PositionNormal>(extraWords),
                                           ListTransforms<Channels::PositionNormalTangent>(extraWords)};
    transforms[int(channels)][extraSize / 4](source, matrix, static_cast<char*>(destination));
}

void TransformSpriteVertices(VertexChannels channels, const SpriteVertex* source, size_t count,
                             const Matrix4x4f& matrix, ColorRGBA32 color, void* destination) {
    constexpr decltype(&TransformSprites<Channels::Position>) transforms[] = {
        TransformSprites<Channels::Position>, TransformSprites<Channels::PositionNormal>,
        TransformSprites<Channels::PositionNormalTangent>};
    transforms[int(channels)](source, count, matrix, color, static_cast<char*>(destination));
}

void SkinVertices(VertexChannels channels, int bonesPerVertex, const Matrix4x4f* bones, const void* influences,
                  const void* source, size_t count, void* destination) {
    assert(bonesPerVertex == 1 || bonesPerVertex == 2 || bonesPerVertex == 4);
    const SkinFunction* skin = bonesPerVertex == 1   ? kSkin<int32_t>
                               : bonesPerVertex == 2 ? kSkin<BoneInfluence2>
                                                     : kSkin<BoneInfluence>;
    skin[int(channels)](bones, influences, static_cast<const float*>(source), count, static_cast<char*>(destination));
}
