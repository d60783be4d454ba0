// Compares unpacking a download with bare liblzma, or with a bare copy: see the lines of one group.
#include "Runtime/WebContainer/CompressedFileStream.h"
#include "Runtime/WebContainer/UncompressedFileStream.h"
#include "Runtime/WebContainer/WebContainerLoader.h"
#include "Tests/Support/WebContainerWriter.h"
#include <benchmark/benchmark.h>
#include <cstring>

static constexpr size_t kSize = 8 << 20;

/// Compresses to about a third, as assets do.
static const WebContainerFile& GetFile() {
    // Built on the first call and then kept, so references and spans into it stay valid.
    static const WebContainerFile file = [] {
        std::string data(kSize, 0);
        uint32_t random = 1;
        for (size_t i = 0; i < kSize; ++i) {
            // The fixed start value gives the same data in every run. The top byte is used because
            // the low bits of such a generator repeat after short periods.
            random = random * 1664525 + 1013904223;
            // After the first 4096 bytes, 48 of every 64 repeat what lay 4096 bytes earlier. Byte
            // 4100 copies byte 4, as 4100 % 64 is 4, while byte 4150 is new, as its remainder is
            // 54.
            bool repeats = i >= 4096 && i % 64 < 48;
            data[i] = repeats ? data[i - 4096] : char(random >> 24);
        }
        return WebContainerFile{"CAB", data};
    }();
    return file;
}

static const std::string& GetContainer(bool compressed) {
    // The order matters, since the bool is the index: false picks the first, true the second.
    static const std::string containers[] = {WriteWebContainer({GetFile()}, {.compressed = false}),
                                             WriteWebContainer({GetFile()}, {.compressed = true})};
    return containers[compressed];
}

// Skips the header, as the streams and bare liblzma take only what follows it. The span points
// into the static container and owns nothing.
static std::span<const uint8_t> GetBody(bool compressed) {
    const std::string& container = GetContainer(compressed);
    auto* start = reinterpret_cast<const uint8_t*>(container.data());
    WebContainerHeader header;
    ParseWebContainerHeader(header, start, start + container.size());
    return std::span(start, container.size()).subspan(header.headerSize);
}

// Counts the unpacked size for compressed data too, which makes the speeds of all benchmarks
// comparable.
static void CountBytes(benchmark::State& state) { state.SetBytesProcessed(int64_t(state.iterations() * kSize)); }

static void WriteInChunks(benchmark::State& state, FileStream& stream, std::span<const uint8_t> body) {
    // The last chunk may be shorter. The error is read after Finish, so it covers the end of the
    // data as well.
    for (size_t i = 0; i < body.size(); i += kChunkSize)
        stream.Write(body.data() + i, std::min(kChunkSize, body.size() - i));
    stream.Finish();
    if (!stream.GetError().empty()) state.SkipWithError(stream.GetError().c_str());
}

static void Load(benchmark::State& state) {
    const std::string& container = GetContainer(state.range(0));
    for (auto _ : state) {
        auto* loader = new WebContainerLoader;
        // The loader is counted, so Release takes the place of delete. The error text has to be
        // read before that.
        loader->Retain();
        loader->Feed(container.data(), container.size(), true);
        loader->WaitAndUpdate();
        if (loader->HasError()) state.SkipWithError(loader->GetError().c_str());
        loader->Release();
    }
    CountBytes(state);
}

static void Compressed_Package(benchmark::State& state) {
    std::span<const uint8_t> body = GetBody(true);
    // Has to hold the whole unpacked package, because lzma_code is called just once. If the output
    // filled up early, the result wouldn't be LZMA_STREAM_END.
    std::vector<uint8_t> output(kSize + 100);
    for (auto _ : state) {
        lzma_stream stream = LZMA_STREAM_INIT;
        // UINT64_MAX means no memory limit.
        if (lzma_alone_decoder(&stream, UINT64_MAX) != LZMA_OK) state.SkipWithError("no decoder");
        stream.next_in = body.data(), stream.avail_in = body.size();
        stream.next_out = output.data(), stream.avail_out = output.size();
        if (lzma_code(&stream, LZMA_FINISH) != LZMA_STREAM_END) state.SkipWithError("damaged");
        // Frees the decoder's memory, which would otherwise leak in each iteration.
        lzma_end(&stream);
    }
    CountBytes(state);
}
BENCHMARK(Compressed_Package)->Unit(benchmark::kMillisecond)->UseRealTime();

static void Compressed_Stream(benchmark::State& state) {
    for (auto _ : state) {
        CompressedFileStream stream;
        WriteInChunks(state, stream, GetBody(true));
    }
    CountBytes(state);
}
BENCHMARK(Compressed_Stream)->Unit(benchmark::kMillisecond)->UseRealTime();
// The argument picks the compressed container; Plain_Loader runs the same function with 0.
BENCHMARK(Load)->Name("Compressed_Loader")->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

static void Plain_Copy(benchmark::State& state) {
    // Allocated and filled once before the loop, so only the copy itself is repeated.
    std::vector<char> copy(kSize);
    for (auto _ : state) {
        memcpy(copy.data(), GetFile().content.data(), kSize);
        benchmark::ClobberMemory();
    }
    CountBytes(state);
}
BENCHMARK(Plain_Copy)->Unit(benchmark::kMillisecond)->UseRealTime();

static void Plain_Stream(benchmark::State& state) {
    std::span<const uint8_t> body = GetBody(false);
    for (auto _ : state) {
        // A new stream for each iteration, since WriteInChunks finishes it. This kind is told the
        // body's size in advance.
        UncompressedFileStream stream(body.size());
        WriteInChunks(state, stream, body);
    }
    CountBytes(state);
}
BENCHMARK(Plain_Stream)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Load)->Name("Plain_Loader")->Arg(0)->Unit(benchmark::kMillisecond)->UseRealTime();
