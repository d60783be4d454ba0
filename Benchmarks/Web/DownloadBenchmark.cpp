// Compares a large download over the loopback with plain libcurl, which fills one preallocated block.
#include "Benchmarks/Objects/Ratio.h"
#include "Platform/Web/URLConnection.h"
#include "Runtime/Web/WWW.h"
#include "Tests/Support/WebServer.h"
#include <cstring>
#include <curl/curl.h>

constexpr size_t kSize = 100 << 20;

// Receives the body straight into one block of kSize bytes, with no other bookkeeping than a write
// position.
static void DownloadBare(const std::string& url) {
    const std::unique_ptr<char[]> block(new char[kSize]);
    // The callback gets the address of this pointer and moves it past each piece, so the next
    // piece lands right behind.
    char* end = block.get();
    CURL* easy = curl_easy_init();
    curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &end);
    // The plus turns the lambda into a plain function pointer. curl_easy_setopt is variadic and
    // would otherwise be handed the closure object.
    curl_easy_setopt(
        easy, CURLOPT_WRITEFUNCTION, +[](char* data, size_t, size_t length, char** to) {
            *to = static_cast<char*>(std::memcpy(*to, data, length)) + length;
            // Any other value would make libcurl abort the transfer.
            return length;
        });
    curl_easy_perform(easy);
    curl_easy_cleanup(easy);
}

/// "longestPoll" is the longest time that a frame would spend on polling, in milliseconds.
static void Download(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    const WebServer server;
    const std::string url = server.Publish("large", std::string(kSize, 'x'));
    std::chrono::duration<double, std::milli> longestPoll{};
    const auto download = [&] {
        const CountedRef<WWW> request = WWW::Create(url.c_str());
        // Polls without sleeping, so no waiting time is added between two polls.
        while (!request->IsDone()) {
            const Clock::time_point start = Clock::now();
            Web::PollConnections();
            // The clock counts in another duration type, so std::max needs its type spelled out.
            longestPoll = std::max<decltype(longestPoll)>(longestPoll, Clock::now() - start);
        }
        if (request->GetSize() != kSize) state.SkipWithError("the download failed");
    };
    CompareWith(state, download, [&] { DownloadBare(url); });
    state.counters["longestPoll"] = longestPoll.count();
}
BENCHMARK(Download)->UseManualTime()->Iterations(8)->Unit(benchmark::kMillisecond);
