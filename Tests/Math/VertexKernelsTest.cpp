/*
 * Checks the routines that transform, expand and skin vertex streams against results computed one
 * vertex at a time with ordinary matrix calls. Each output buffer ends in a guard float that must
 * survive, so a write past the last vertex shows even without a sanitizer. The transform and
 * skinning tests then repeat the call with the source as its own output; that run comes last
 * because it destroys the input. Counts of 0, 1, 2 and 5 cover empty streams, single vertices and
 * leftovers of loops that work in groups.
 */
#include "Runtime/Math/VertexKernels.h"
#include <gtest/gtest.h>
#include <vector>

using enum VertexChannels;

namespace {
/// Makes the floats 1, 2, 3 and so on, in memory of exactly that size, so that the sanitizer finds any overrun.
std::vector<float> CountUp(size_t floats) {
    std::vector<float> values(floats);
    for (size_t i = 0; i < floats; ++i) values[i] = float(i + 1);
    return values;
}
// Takes a copy, so adding the guard for one comparison leaves the caller's list as it was for the
// in-place check. The overload below extends the given list itself.
std::vector<float> Append(std::vector<float> a, std::initializer_list<float> b) {
    a.insert(a.end(), b);
    return a;
}
void Append(std::vector<float>& out, const Vector3f& v) { out.insert(out.end(), {v.x, v.y, v.z}); }

// The entries are whole numbers, as are the inputs, so results are exact and can be compared
// without a tolerance. With a scale of 2, the point (1, 2, 3) is stretched to (1, 4, 3), turned to
// (-1, -4, 3) and moved to (0, -2, 6).
Matrix4x4f MakeMatrix(float scale = 2) {
    Matrix4x4f matrix;
    matrix.SetTRS({1, 2, 3}, {0, 0, 1, 0}, {1, scale, 1}); // half a turn about z
    return matrix;
}
constexpr float kGuard = -77;
} // namespace

TEST(VertexKernels, TransformEveryKindOfStream) {
    const Matrix4x4f matrix = MakeMatrix();
    for (VertexChannels channels : {Position, PositionNormal, PositionNormalTangent})
        for (size_t extra = 0; extra <= 5; ++extra)
            for (size_t count : {0, 1, 2, 5}) {
                bool hasNormal = channels != Position, hasTangent = channels == PositionNormalTangent;
                // Counts are in floats. A vertex is position, normal, extra data, then tangent, so
                // with all channels and an extra of 2 the stride is 3 + 3 + 2 + 4 = 12.
                size_t normals = hasNormal ? 3 : 0, tangents = hasTangent ? 4 : 0,
                       stride = 3 + normals + extra + tangents;
                std::vector<float> source = CountUp(stride * count), expected, out(stride * count + 1, kGuard);
                const float* v = source.data();
                // The stream wants its stride in bytes, hence the 4, and null for a part that the
                // vertices lack.
                VertexStream stream{stride * 4, count, v, extra ? v + 3 + normals : nullptr,
                                    hasTangent ? v + 3 + normals + extra : nullptr};
                for (size_t i = 0; i < count; ++i, v += stride) {
                    Append(expected, matrix.TransformPoint({v[0], v[1], v[2]}));
                    // Normals get the same linear part as positions, with no translation, no
                    // inverse transpose and no normalizing: (4, 5, 6) becomes (-4, -10, 6).
                    if (hasNormal) Append(expected, matrix.TransformVector({v[3], v[4], v[5]}));
                    expected.insert(expected.end(), v + 3 + normals, v + 3 + normals + extra);
                    const float* tangent = v + 3 + normals + extra;
                    if (hasTangent) {
                        Append(expected, matrix.TransformVector({tangent[0], tangent[1], tangent[2]}));
                        // The fourth float of a tangent is copied, not transformed.
                        expected.push_back(tangent[3]);
                    }
                }
                TransformVerticesStrided(channels, extra * 4, stream, matrix, out.data());
                EXPECT_EQ(out, Append(expected, {kGuard})) << int(channels) << " " << extra << " " << count;
                TransformVerticesStrided(channels, extra * 4, stream, matrix, source.data());
                EXPECT_EQ(source, expected) << "in place";
            }
}

TEST(VertexKernels, SpritesFaceTheViewer) {
    const SpriteVertex source[] = {{{1, 2, 3}, {4, 5}}, {{6, 7, 8}, {9, 10}}};
    const ColorRGBA32 color{0, 0, 0x80, 0x3f}; // the bytes of the float 1
    // The rows follow the values of the enum, which index them. A vertex is its position, the
    // normal (0, 0, -1) if wanted, the colour, its own two remaining floats, and the tangent (1,
    // 0, 0, -1) if wanted: 6, 9 or 13 floats.
    const std::vector<float> expected[] = {
        {1, 2, 3, 1, 4, 5, 6, 7, 8, 1, 9, 10, kGuard},
        {1, 2, 3, 0, 0, -1, 1, 4, 5, 6, 7, 8, 0, 0, -1, 1, 9, 10, kGuard},
        {1, 2, 3, 0, 0, -1, 1, 4, 5, 1, 0, 0, -1, 6, 7, 8, 0, 0, -1, 1, 9, 10, 1, 0, 0, -1, kGuard}};
    for (VertexChannels channels : {Position, PositionNormal, PositionNormalTangent}) {
        std::vector<float> out(expected[int(channels)].size(), kGuard);
        // The matrix is the default identity, so positions pass through unchanged.
        TransformSpriteVertices(channels, source, 2, {}, color, out.data());
        EXPECT_EQ(out, expected[int(channels)]);
    }
}

TEST(VertexKernels, SkinWithOneTwoAndFourBones) {
    // The last bone is the identity, which makes a mix-up with a neighbouring bone visible.
    const Matrix4x4f bones[] = {MakeMatrix(1), MakeMatrix(2), MakeMatrix(4), {}};
    for (int bonesPerVertex : {1, 2, 4})
        for (VertexChannels channels : {Position, PositionNormal, PositionNormalTangent})
            for (size_t count : {0, 1, 2, 5}) {
                size_t stride = channels == Position ? 3 : channels == PositionNormal ? 6 : 10;
                std::vector<int32_t> one(count);
                std::vector<BoneInfluence2> two(count);
                std::vector<BoneInfluence> four(count);
                std::vector<float> source = CountUp(stride * count), expected, out(stride * count + 1, kGuard);
                for (size_t i = 0; i < count; ++i) {
                    // Bones are taken in turn and wrap around, so vertex 3 blends bone 3 with bone
                    // 0, and vertex 4 starts again at bone 0.
                    int bone = int(i % 4), next = (bone + 1) % 4;
                    one[i] = bone;
                    two[i] = {{0.5f, 0.25f}, {bone, next}}; // used as they are, also when they don't add up to 1
                    four[i] = {{0.5f, 0.25f, 1, 0.5f}, {bone, next, 3, 0}};
                    // Blends transformed vectors with the weights set above. The third weight is 1
                    // and needs no factor. A single bone carries no weight at all, just an index.
                    // The weights are powers of two, so the sums stay exact.
                    auto blend = [&](auto transform) {
                        Vector3f a = transform(bones[bone]), b = transform(bones[next]);
                        if (bonesPerVertex == 1) return a;
                        if (bonesPerVertex == 2) return a * 0.5f + b * 0.25f;
                        return a * 0.5f + b * 0.25f + transform(bones[3]) + transform(bones[0]) * 0.5f;
                    };
                    const float* v = &source[i * stride];
                    Append(expected, blend([&](auto& m) { return m.TransformPoint({v[0], v[1], v[2]}); }));
                    if (stride >= 6)
                        Append(expected, blend([&](auto& m) { return m.TransformVector({v[3], v[4], v[5]}); }));
                    if (stride == 10) {
                        Append(expected, blend([&](auto& m) { return m.TransformVector({v[6], v[7], v[8]}); }));
                        // Copied from the source without any weight, even where the weights add up
                        // to 2.25.
                        expected.push_back(v[9]);
                    }
                }
                // The influences are passed as an untyped pointer, and bonesPerVertex alone tells
                // SkinVertices how to read them: plain indices for 1, BoneInfluence2 for 2,
                // BoneInfluence for 4. Count and type must therefore change together.
                const void* influences = bonesPerVertex == 1   ? static_cast<const void*>(one.data())
                                         : bonesPerVertex == 2 ? static_cast<const void*>(two.data())
                                                               : four.data();
                SkinVertices(channels, bonesPerVertex, bones, influences, source.data(), count, out.data());
                EXPECT_EQ(out, Append(expected, {kGuard})) << bonesPerVertex << " " << int(channels) << " " << count;
                SkinVertices(channels, bonesPerVertex, bones, influences, source.data(), count, source.data());
                EXPECT_EQ(source, expected) << "in place";
            }
}
