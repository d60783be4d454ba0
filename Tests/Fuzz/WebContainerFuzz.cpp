// Whatever the bytes are, the loader ends, with an error or with files that can be read.
#include "Runtime/WebContainer/WebContainerLoader.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/WebContainerWriter.h"
#include <cstdlib>

// Feeds the whole input at once and waits for the end. The flag and the text of an error must
// agree: an error without a text aborts, and so does a text without an error.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    auto* loader = new WebContainerLoader;
    loader->Retain();
    loader->Feed(data, size, true);
    loader->WaitAndUpdate();
    if (!loader->IsDone() || loader->HasError() == loader->GetError().empty()) abort();
    // Writes to a volatile must be kept, so the reads below do happen. One byte in each 4096 of a
    // file is read, which for 300 bytes means just the first.
    [[maybe_unused]] static volatile uint8_t s_Byte;
    if (!loader->HasError())
        for (const FileStreamEntry& file : loader->GetStream()->GetEntries())
            for (uint64_t i = file.start; i < file.end; i += 4096)
                s_Byte = file.blocks[i / MemoryBody::kBlockSize][i % MemoryBody::kBlockSize];
    // Gives back the reference taken by Retain above.
    loader->Release();
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    const std::vector<WebContainerFile> files = {{"CAB-1", "the first file"}, {"level", std::string(300, 'x')}};
    return {ToSeed(WriteWebContainer(files)), ToSeed(WriteWebContainer(files, {.compressed = false})),
            ToSeed(WriteWebContainer(files, {.formatVersion = 2, .filesOfLevel = {1, 1}}))};
}
