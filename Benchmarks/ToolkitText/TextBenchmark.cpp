// Wrapping and printing are linear in the text. Each benchmark compares one long text with the same characters as 64
// short ones, so its "ratio" should be about 1.
#include "Benchmarks/Objects/Ratio.h"
#include "Tests/Support/BlockFont.h"
#include "Tests/Support/ToolkitWorld.h"
#include "Toolkit/Text/UILabel.h"

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;

// Splitting into pieces changes only the length of each call, since both sides handle the same
// total number of characters.
static constexpr int kPieces = 64;
static constexpr const char* kSentences[] = {
    "The quick brown fox jumps over the lazy dog, 0123456789 times. ",
    "The [b]quick[/b] [ff8800]brown[-] fox :) [url=dog][u]jumps[/u][/url] over. ",
    "[ff880080]a [00ff00]b ", // colours that are never closed
    "Averylongwordwithoutanyspace",
};

// Repeats the chosen sentence until a piece has at least 500 bytes, then joins 64 pieces into the
// long text. For the 28 letters of the last sentence that is 18 repeats, or 504 bytes, and 32,256
// bytes for the whole.
static void CompareLongWithShort(benchmark::State& state, auto run) {
    ToolkitWorld world;
    LoadTextEngine(MakeBlockFont(), 400);
    BrixText::gradient = true;
    std::string piece, whole;
    while (piece.size() < 500) piece += kSentences[state.range(0)];
    for (int i = 0; i < kPieces; ++i) whole += piece;
    // Converted before the comparison starts, so neither side pays for building its String.
    const String shortText = piece, longText = whole;
    CompareWith(
        state, [&] { run(longText); },
        [&] {
            for (int i = 0; i < kPieces; ++i) run(shortText);
        });
    state.SetItemsProcessed(state.iterations() * longText.Length());
}

static void WrapText(benchmark::State& state) {
    CompareLongWithShort(state, [](const String& text) {
        String wrapped;
        BrixText::WrapText(text, wrapped, true, false, false);
        benchmark::DoNotOptimize(BrixText::CalculatePrintedSize(wrapped));
    });
}
// DenseRange includes both ends, so the arguments 0 to 3 index kSentences.
BENCHMARK(WrapText)->DenseRange(0, std::size(kSentences) - 1)->ArgName("text")->UseManualTime();

static void PrintText(benchmark::State& state) {
    UIGeometry quads;
    CompareLongWithShort(state, [&](const String& text) {
        // The same geometry serves every call, so it has to be emptied before the next text is
        // printed.
        quads.Clear();
        BrixText::Print(text, quads.verts, &quads.uvs, &quads.cols);
    });
}
BENCHMARK(PrintText)->DenseRange(0, std::size(kSentences) - 1)->ArgName("text")->UseManualTime();
