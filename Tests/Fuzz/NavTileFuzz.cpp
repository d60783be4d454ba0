// A tile set either is refused, or can be searched, walked on and carved.
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/TestNavMeshes.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
    ExerciseTileSet({bytes, size});
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    return {MakeVariedTileSet(false), MakeVariedTileSet(true),
            WriteTileSet(PlanFromMap(MakeRandomMap(6, 25, 1))).bytes};
}
