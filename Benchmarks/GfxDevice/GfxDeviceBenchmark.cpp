/*
 * Times work that the graphics layer does on the processor: copying indices, transforming vertices
 * for a batch, finding textures and gathering the values of a program. No benchmark here creates a
 * device. Inputs are set up before the timed loop, and each pair of benchmark and baseline uses
 * equal data and counts, so their times compare directly. The gathering of program values stands
 * alone.
 */
#include "Runtime/GfxDevice/Geometry/BatchGeometry.h"
#include "Runtime/GfxDevice/PointerHashMap.h"
#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include <benchmark/benchmark.h>
#include <cstring>
#include <numeric>
#include <unordered_map>

// Each benchmark is followed by a baseline: memcpy of as many bytes, or a map of the standard library.

static constexpr size_t kIndexCount = 30'000;

static void CopyIndices(benchmark::State& state) {
    std::vector<uint16_t> from(kIndexCount, 7), to(kIndexCount);
    for (auto _ : state) {
        // The barrier after the copy makes the compiler assume that memory is read, so it keeps
        // the writes of each pass.
        CopyIndicesWithOffset(to.data(), from.data(), kIndexCount, 100);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(CopyIndices);

static void CopyIndicesMemcpy(benchmark::State& state) {
    std::vector<uint16_t> from(kIndexCount, 7), to(kIndexCount);
    for (auto _ : state) {
        // Two bytes for each index, 60000 in all.
        memcpy(to.data(), from.data(), kIndexCount * 2);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(CopyIndicesMemcpy);

/// 100 boxes with normals and texture coordinates, for dynamic batching.
struct Boxes {
    // The stride of 32 bytes is three floats of position, three of normal and two of texture
    // coordinates: 12 + 12 + 8.
    static constexpr int kCount = 100, kVertices = 24, kStride = 32;
    std::vector<uint8_t> from = std::vector<uint8_t>(kVertices * kStride);
    std::vector<uint8_t> to = std::vector<uint8_t>(kCount * kVertices * kStride);
    VertexBufferData data;

    Boxes() {
        data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
        data.channels[kShaderChannelNormal] = {0, 12, kVertexFormatFloat, 3};
        data.channels[kShaderChannelTexCoord0] = {0, 24, kVertexFormatFloat, 2};
        // 0xB sets bits 0, 1 and 3, one for each of the three channels above. BatchVertices passes
        // the same mask, so both must change together.
        data.streams[0] = {0xB, 0, 0, kStride, 0};
        // Points into this object's own vector. A copy of a Boxes would still point into the
        // original, so pass it by reference.
        data.data = from.data();
    }
};

static void BatchVertices(benchmark::State& state) {
    Boxes boxes;
    Matrix4x4f matrix;
    for (auto _ : state) {
        // Each box reads the same 24 source vertices and writes its own 768 bytes, so a pass fills
        // 76800 bytes.
        for (int i = 0; i < Boxes::kCount; ++i)
            TransformVerticesForBatch(&boxes.to[i * boxes.from.size()], matrix, boxes.data, 0, Boxes::kVertices, 0xB);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(BatchVertices);

static void BatchVerticesMemcpy(benchmark::State& state) {
    Boxes boxes;
    for (auto _ : state) {
        // Copies the same 768 bytes for each box to the same places as BatchVertices, but without
        // a transform.
        for (int i = 0; i < Boxes::kCount; ++i)
            memcpy(&boxes.to[i * boxes.from.size()], boxes.from.data(), boxes.from.size());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(BatchVerticesMemcpy);

static constexpr int kTextures = 1000;

static void FindTextures(benchmark::State& state) {
    PointerHashMap map;
    // The lookups below use exactly these keys, 1 to 1000. They therefore always hit, and the
    // result of Find can be dereferenced without a test.
    for (uint64_t i = 1; i <= kTextures; ++i) map.Insert({i, i});
    for (auto _ : state)
        for (uint64_t i = 1; i <= kTextures; ++i) benchmark::DoNotOptimize(map.Find(i)->value);
}
BENCHMARK(FindTextures);

static void FindTexturesUnorderedMap(benchmark::State& state) {
    std::unordered_map<uint64_t, uint64_t> map;
    // The same keys and values as in the PointerHashMap, so these lookups always hit too.
    for (uint64_t i = 1; i <= kTextures; ++i) map[i] = i;
    for (auto _ : state)
        for (uint64_t i = 1; i <= kTextures; ++i) benchmark::DoNotOptimize(map.find(i)->second);
}
BENCHMARK(FindTexturesUnorderedMap);

/// The values of a typical material for one draw call: a float, three vectors and two textures.
static void PrepareProgramValues(benchmark::State& state) {
    ShadeWork::PropertySheet sheet;
    GpuProgramParameters parameters;
    // A parameter and its value in the sheet are tied by name, so each name is entered on both
    // sides.
    parameters.AddVectorParam(0, kShaderParamFloat, 1, "_Shininess", -1, nullptr);
    sheet.SetFloat(FastPropertyName("_Shininess"), 1);
    for (const char* name : {"_Color", "_SpecColor", "_MainTex_ST"}) {
        parameters.AddVectorParam(0, kShaderParamFloat, 4, name, -1, nullptr);
        sheet.SetVector(FastPropertyName(name), {1, 2, 3, 4});
    }
    for (const char* name : {"_MainTex", "_BumpMap"}) {
        parameters.AddTextureParam(0, -1, name, kTexDim2D, nullptr);
        sheet.SetTextureByID(FastPropertyName(name), TextureID(1));
    }
    // The size depends on the parameters, so ask for it after the last one has been added. The
    // timed loop then reuses this one buffer.
    std::vector<uint8_t> buffer(size_t(parameters.GetValueBufferSize()));
    for (auto _ : state) benchmark::DoNotOptimize(parameters.PrepareValues(&sheet, buffer.data()));
}
BENCHMARK(PrepareProgramValues);
