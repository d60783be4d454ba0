#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Fonts/RegisterFonts.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Tests/Support/TestFonts.h"
#include "Tests/Support/TestGfxDevice.h"
#include <unordered_set>

// Requests a page of text whose glyphs are all in the texture, compared with a hash set lookup of each character. The
// font's own size uses the direct table, other sizes the sorted one.
static void RequestKnownGlyphs(benchmark::State& state) {
    TestGfxDevice device;
    gGraphicsCaps.maxTextureSize = 1024;
    EngineForBenchmark engine({RegisterObjects, RegisterTextures, RegisterFonts});
    Font& font = MakeDynamicFont();
    std::u16string text;
    for (int line = 0; line < 40; ++line) text += u"The quick brown fox jumps over the lazy dog, 0123456789 times.";
    const int size = int(state.range(0));
    font.RequestCharactersInTexture(text, size);

    const std::unordered_set<char16_t> known(text.begin(), text.end());
    CompareWith(
        state, [&] { font.RequestCharactersInTexture(text, size); },
        [&] {
            for (char16_t code : text) benchmark::DoNotOptimize(known.contains(code));
        });
    state.SetItemsProcessed(state.iterations() * std::ssize(text));
}
BENCHMARK(RequestKnownGlyphs)->Arg(0)->Arg(24)->ArgName("size")->UseManualTime();
