// Whatever the bytes are, an animator controller that passes its check plays, on a human and on a generic rig.
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/StoredConstants.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const ExampleAnimation s_Example;
    TryStoredController({data, size}, s_Example);
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    ExampleAnimation example;
    BuiltController plain = BuildController({.layers = {{.states = {{.name = "Only", .motion = Play(1)}}}}});
    return {ToSeed(WriteConstant(example.controller.constant)), ToSeed(WriteConstant(plain.constant))};
}
