// Whatever the text and the settings, the widget toolkit's text engine ends, and its lists stay in step.
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/BlockFont.h"
#include "Tests/Support/ToolkitWorld.h"
#include "Toolkit/Text/UILabel.h"
#include <cstring>

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;

namespace {
/// The input begins with this, and the rest is the text.
struct Settings {
    // Each field is one byte, so the struct has no padding and any eight bytes make a valid value.
    // The defaults matter to the seeds alone, since an input overwrites them all.
    uint8_t width = 90, height = 255, maxLines = 0, alignment = 0, flags = 0, start = 2, end = 9;
    int8_t spacing = 0;
    // The shift comes before the mask: with flags 0x0B, which is binary 1011, bits 0, 1 and 3 are
    // on and bit 2 is off.
    bool Has(int flag) const { return flags >> flag & 1; }
};
} // namespace

static void Check(bool holds) {
    if (!holds) abort();
}

// Works under the settings that the caller has already put into BrixText; only start and end are
// taken from the parameter.
static void LayOut(const String& text, const Settings& settings) {
    BetterList<Vector3> verts;
    BetterList<int> indices;
    BrixText::PrintExactCharacterPositions(text, verts, indices);
    // Two positions belong to each index, so 5 indices need 10.
    Check(verts.size == 2 * indices.size);
    UIGeometry quads;
    BrixText::Print(text, quads.verts, &quads.uvs, &quads.cols);
    Check(quads.verts.size % 4 == 0 && quads.uvs.size == quads.verts.size && quads.cols.size == quads.verts.size);
    Check(BrixText::CalculateOffsetToFit(text) <= text.Length());
    Check(BrixText::StripSymbols(text).Length() <= text.Length());
    BrixText::CalculatePrintedSize(text);

    BetterList<Vector3> caret, highlight;
    // Start and end are raw bytes, so they can lie past the end of the text, or start can come
    // after end.
    BrixText::PrintCaretAndSelection(text, settings.start, settings.end, &caret, &highlight);
    Check(caret.size <= 4 && highlight.size % 4 == 0);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static ToolkitWorld s_World;
    static const Ref<UIFont> s_Font = MakeBlockFont();
    static const Ref<UILabel> s_Label = s_World.AddWidget<UILabel>();
    Settings settings;
    // A shorter input couldn't fill the settings. One of exactly this size goes on with an empty
    // text.
    if (size < sizeof settings) return 0;
    memcpy(&settings, data, sizeof settings);
    const String text = std::string_view(reinterpret_cast<const char*>(data), size).substr(sizeof settings);

    // BrixText keeps these settings between inputs, so each one is set again here, and Update
    // follows the last of them.
    LoadTextEngine(s_Font, settings.width);
    BrixText::regionHeight = settings.height;
    BrixText::maxLines = settings.maxLines;
    // The remainder keeps the cast within 0 to 4.
    BrixText::alignment = BrixText::Alignment(settings.alignment % 5);
    BrixText::spacingX = BrixText::spacingY = settings.spacing;
    BrixText::gradient = settings.Has(0);
    BrixText::premultiply = settings.Has(1);
    BrixText::Update();
    String wrapped;
    BrixText::WrapText(text, wrapped, settings.Has(2), settings.Has(3), settings.Has(4));
    LayOut(text, settings);
    // Wrapping makes a new text, which has to pass the same checks as the one it came from.
    LayOut(wrapped, settings);

    s_Label->SetBitmapFont(s_Font);
    s_Label->SetDimensions(settings.width, settings.height);
    // The top two bits give 0 to 3, so flags 0x54 gives 1.
    s_Label->SetOverflowMethod(UILabel::Overflow(settings.flags >> 6));
    s_Label->SetText(text);
    s_Label->GetCharacterIndex(settings.start, KeyCode::DownArrow);
    s_Label->GetWordAtCharacterIndex(settings.start);
    s_Label->GetUrlAtCharacterIndex(settings.end);
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    std::vector<FuzzSeed> seeds;
    for (std::string_view text :
         {"[b][i]AV[/i][/b] [u]one [s]two[/s][/u]\n[sub]x[/sub][sup]y[/sup] :) a\u2009b.",
          "[ff8800]red [c][00ff0080]green[80] thin[-][/c][-] [url=a]link[/url] 一一一一一一一一"})
        for (uint8_t flags : {0x00, 0x0B, 0x54}) {
            // Flags 0x54 is 84: maxLines becomes 84 >> 5 = 2, and the alignment is later reduced
            // to 84 % 5 = 4. Flags 0x0B gives 0 lines and alignment 11 % 5 = 1.
            const Settings settings{.maxLines = uint8_t(flags >> 5), .alignment = flags, .flags = flags};
            FuzzSeed& seed = seeds.emplace_back(sizeof settings);
            memcpy(seed.data(), &settings, sizeof settings);
            seed.insert(seed.end(), text.begin(), text.end());
        }
    return seeds;
}
