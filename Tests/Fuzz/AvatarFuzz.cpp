// Whatever the bytes are, an avatar that passes its check goes through root motion, retargeting and IK.
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/StoredConstants.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const ExampleAnimation s_Example;
    TryStoredAvatar({data, size}, s_Example);
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    ExampleAnimation example;
    return {ToSeed(WriteConstant(example.human.constant)), ToSeed(WriteConstant(example.crane.constant))};
}
