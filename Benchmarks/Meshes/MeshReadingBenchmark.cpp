#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Meshes/RegisterMeshes.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Support/TestMeshes.h"

// A mesh of 60,000 vertices is read and checked, against a memcpy of its bytes. Both write to newly allocated memory.
// The aim is a ratio of 2 or less.
static void ReadMesh(benchmark::State& state) {
    EngineForBenchmark engine({RegisterObjects, RegisterMeshes});
    Mesh& source = MakeGridMesh(300, 200);
    AddTangentsColorsAndUv1(source);
    if (state.range(0)) AddSkin(source, 30);
    SerializedBytes bytes;
    WriteObjectToVector(source, bytes);

    Mesh* mesh = nullptr;
    void* copy = nullptr;
    CompareWith(
        state,
        [&] {
            mesh = CreateObjectAsleep<Mesh>();
            ReadObjectFromVector(*mesh, bytes);
        },
        [&] {
            copy = LabeledNew(bytes.size(), MemLabel::VertexData);
            benchmark::DoNotOptimize(memcpy(copy, bytes.data(), bytes.size()));
        },
        [&] {
            DeleteSingleObject(mesh);
            FreeDestroyedObjects();
            LabeledDelete(copy, MemLabel::VertexData);
        });
    state.SetBytesProcessed(state.iterations() * int64_t(bytes.size()));
}
BENCHMARK(ReadMesh)->Arg(0)->Arg(1)->ArgName("skinned")->UseManualTime();
