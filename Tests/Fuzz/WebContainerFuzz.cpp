// Whatever the bytes are, the loader ends, with an error or with files that can be read. The tests try damaged
// containers; libFuzzer looks for more:
//     sources=$(find Runtime/{WebContainer,Threads,Core} Platform/App Tests/Fuzz/WebContainerFuzz.cpp -name '*.cpp')
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -I. $sources -llzma -lz -lcrypto -o build/fuzz
//     build/fuzz
#include "Runtime/WebContainer/WebContainerLoader.h"
#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    auto* loader = new WebContainerLoader;
    loader->Retain();
    loader->Feed(data, size, true);
    loader->WaitAndUpdate();
    if (!loader->IsDone() || loader->HasError() == loader->GetError().empty()) abort();
    [[maybe_unused]] static volatile uint8_t s_Byte;
    if (!loader->HasError())
        for (const FileStreamEntry& file : loader->GetStream()->GetEntries())
            for (uint64_t i = file.start; i < file.end; i += 4096)
                s_Byte = file.blocks[i / MemoryBody::kBlockSize][i % MemoryBody::kBlockSize];
    loader->Release();
    return 0;
}
