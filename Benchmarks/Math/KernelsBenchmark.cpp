/*
 * Times the array kernels for multiplying matrices, skinning and transforming vertices beside
 * loops that are easy to read. The versions of one task build their inputs with the same helpers,
 * write to a separate output and count items alike, so their rates compare directly. Each pass
 * ends in a memory barrier that keeps the compiler from dropping the writes. The matrix task also
 * has a version with vector types, and the vertex task a pure copy that shows the cost of memory
 * traffic.
 */
#include "Runtime/Math/MatrixArrays.h"
#include "Runtime/Math/VertexKernels.h"
#include <benchmark/benchmark.h>
#include <cstring>
#include <vector>

// Compares each kernel with a plain loop that does the same.

namespace {
constexpr size_t kBones = 64, kVertices = 4096; // all of it fits into the second-level cache

// The kernel is told the channels by PositionNormalTangent and gets bare arrays, so the fields
// must keep this order.
struct SkinVertex {
    Vector3f position, normal;
    Vector4f tangent;
};

// Gives each bone its own translation and rotation. The quaternion must be normalized, since {1,
// i, 0, 2} is longer than 1 for each i.
std::vector<Matrix4x4f> MakeMatrices() {
    std::vector<Matrix4x4f> matrices(kBones);
    for (size_t i = 0; i < kBones; ++i)
        matrices[i].SetTRS({float(i), 2, 3}, Normalize(Quaternionf{1, float(i), 0, 2}), {1, 2, 1});
    return matrices;
}
// The weights of a vertex add up to 1. The remainders keep the indices below 64 and scatter them:
// vertex 10 uses bones 10, 6, 50 and 30.
std::vector<BoneInfluence> MakeInfluences() {
    std::vector<BoneInfluence> influences(kVertices);
    for (size_t i = 0; i < kVertices; ++i)
        influences[i] = {{0.4f, 0.3f, 0.2f, 0.1f},
                         {int(i % kBones), int(i * 7 % kBones), int(i * 5 % kBones), int(i * 3 % kBones)}};
    return influences;
}

void MatrixArrayPlain(benchmark::State& state) {
    // Copying a into out merely gives it the right size; its contents are overwritten.
    auto a = MakeMatrices(), b = a, out = a;
    for (auto _ : state) {
        for (size_t i = 0; i < kBones; ++i)
            for (int row = 0; row < 4; ++row)
                for (int column = 0; column < 4; ++column) {
                    // Row of a times column of b, the textbook product, with 64 multiplications
                    // for each matrix.
                    float sum = 0;
                    for (int k = 0; k < 4; ++k) sum += a[i].Get(row, k) * b[i].Get(k, column);
                    out[i].Get(row, column) = sum;
                }
        benchmark::ClobberMemory();
    }
    // One item is one matrix, in all four matrix benchmarks.
    state.SetItemsProcessed(int64_t(state.iterations() * kBones));
}
using Floats = float __attribute__((vector_size(16)));
// Copying with memcpy allows an address that isn't aligned to 16 bytes, which a cast to Floats*
// would not.
Floats Load(const float* from) {
    Floats lanes;
    memcpy(&lanes, from, sizeof lanes);
    return lanes;
}
// Computes a whole result column at once, as the sum of the left matrix's columns scaled by the
// four numbers of a right column. This relies on the 16 floats lying column after column.
void MatrixArrayByHand(benchmark::State& state) {
    auto a = MakeMatrices(), b = a, out = a;
    for (auto _ : state) {
        for (size_t i = 0; i < kBones; ++i) {
            const float *left = &a[i].Get(0, 0), *right = &b[i].Get(0, 0);
            const Floats columns[] = {Load(left), Load(left + 4), Load(left + 8), Load(left + 12)};
            for (int c = 0; c < 4; ++c) {
                // Column c of the right matrix starts at float 4 * c, so column 2 takes floats 8
                // to 11.
                const float* r = right + 4 * c;
                const Floats sum = columns[0] * r[0] + columns[1] * r[1] + columns[2] * r[2] + columns[3] * r[3];
                memcpy(&out[i].Get(0, c), &sum, sizeof sum);
            }
        }
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(int64_t(state.iterations() * kBones));
}
void MatrixArray(benchmark::State& state) {
    auto a = MakeMatrices(), b = a, out = a;
    for (auto _ : state) {
        MultiplyMatrixArray(a.data(), b.data(), out.data(), kBones);
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(int64_t(state.iterations() * kBones));
}
void MatrixArrayWithBase(benchmark::State& state) {
    auto a = MakeMatrices(), b = a, out = a;
    for (auto _ : state) {
        // Takes one more matrix than MultiplyMatrixArray, here a[1], so its time shows what the
        // extra factor costs.
        MultiplyMatrixArrayWithBase(a[1], a.data(), b.data(), out.data(), kBones);
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(int64_t(state.iterations() * kBones));
}

void SkinPlain(benchmark::State& state) {
    auto bones = MakeMatrices();
    auto influences = MakeInfluences();
    std::vector<SkinVertex> source(kVertices), out(kVertices);
    for (auto _ : state) {
        for (size_t v = 0; v < kVertices; ++v) {
            // Blends the four bone matrices by weight first and then transforms with the sum, so
            // each vertex needs one transform for each channel instead of four.
            Matrix4x4f blend;
            for (int i = 0; i < 16; ++i) {
                blend.m[i] = 0;
                for (int k = 0; k < 4; ++k)
                    blend.m[i] += bones[influences[v].boneIndex[k]].m[i] * influences[v].weight[k];
            }
            // Only the direction of the tangent is transformed. Its w is no part of the direction
            // and is copied unchanged.
            Vector3f tangent = blend.TransformVector(source[v].tangent.GetXYZ());
            out[v] = {blend.TransformPoint(source[v].position),
                      blend.TransformVector(source[v].normal),
                      {tangent.x, tangent.y, tangent.z, source[v].tangent.w}};
        }
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(int64_t(state.iterations() * kVertices));
}
void Skin(benchmark::State& state) {
    auto bones = MakeMatrices();
    auto influences = MakeInfluences();
    std::vector<SkinVertex> source(kVertices), out(kVertices);
    for (auto _ : state) {
        SkinVertices(VertexChannels::PositionNormalTangent, 4, bones.data(), influences.data(), source.data(),
                     kVertices, out.data());
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(int64_t(state.iterations() * kVertices));
}

// Position and normal are transformed, while colour and uv are copied. The two copied fields must
// stay together at the end, because the kernel gets them as one block.
struct BatchVertex {
    Vector3f position, normal;
    ColorRGBA32 color;
    Vector2f uv;
};
void TransformVerticesPlain(benchmark::State& state) {
    // Any matrix of the set would do; this one has a rotation, a translation and an uneven scale.
    Matrix4x4f matrix = MakeMatrices()[3];
    std::vector<BatchVertex> source(kVertices), out(kVertices);
    for (auto _ : state) {
        for (size_t i = 0; i < kVertices; ++i) {
            const BatchVertex& v = source[i];
            out[i] = {matrix.TransformPoint(v.position), matrix.TransformVector(v.normal), v.color, v.uv};
        }
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(int64_t(state.iterations() * kVertices));
}
void TransformVertices(benchmark::State& state) {
    Matrix4x4f matrix = MakeMatrices()[3];
    std::vector<BatchVertex> source(kVertices), out(kVertices);
    for (auto _ : state) {
        // 12 is the size of the block to copy, 4 bytes of colour and 8 of uv, and the pointer to
        // the first colour says where it begins.
        TransformVerticesStrided(VertexChannels::PositionNormal, 12,
                                 {sizeof(BatchVertex), kVertices, source.data(), &source[0].color, nullptr}, matrix,
                                 out.data());
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(int64_t(state.iterations() * kVertices));
}
// Moves the same vertices without any arithmetic, a mark for how close the kernel comes to the
// speed of memory.
void TransformVerticesCopyOnly(benchmark::State& state) {
    std::vector<BatchVertex> source(kVertices), out(kVertices);
    for (auto _ : state) {
        memcpy(out.data(), source.data(), kVertices * sizeof(BatchVertex));
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(int64_t(state.iterations() * kVertices));
}
} // namespace

BENCHMARK(MatrixArrayPlain);
BENCHMARK(MatrixArrayByHand);
BENCHMARK(MatrixArray);
BENCHMARK(MatrixArrayWithBase);
BENCHMARK(SkinPlain);
BENCHMARK(Skin);
BENCHMARK(TransformVerticesPlain);
BENCHMARK(TransformVertices);
BENCHMARK(TransformVerticesCopyOnly);
