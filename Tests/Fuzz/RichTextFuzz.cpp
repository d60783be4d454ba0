// Any UTF-16 text can be parsed and laid out under any settings: its changes stay inside it, every code unit that is
// laid out has four finite vertices, and no index points beyond them.
#include "Runtime/Fonts/Font.h"
#include "Runtime/Fonts/RegisterFonts.h"
#include "Runtime/Fonts/SystemFonts/SystemFonts.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/TextLayout/RichText.h"
#include "Runtime/TextLayout/TextGenerator.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/TestFonts.h"
#include "Tests/Support/TestGfxDevice.h"
#include <cstring>

/// The input begins with this, and the text follows.
struct Choices {
    // Six single bytes without padding, so they can be copied straight from the input. Their
    // ranges are narrowed where they are used.
    uint8_t switches, anchor, fontSize, width, height, scale;
};

// Members are built in the order they are declared, the device before the model, and both before
// the constructor's body runs. That is why the body can already use the device.
struct Engine {
    Engine() {
        device.isRecording = false;
        gGraphicsCaps.maxTextureSize = 256;
        SetSystemFontSource({}, "9.0");
    }
    TestGfxDevice device;
    ObjectModel model{{RegisterObjects, RegisterTextures, RegisterFonts}};
};
// The engine has to be the first of the two statics, because making the font needs the object
// model.
static Font& GetFont() {
    static Engine s_Engine;
    static Font& s_Font = MakeDynamicFont();
    return s_Font;
}

static void Require(bool holds) {
    if (!holds) abort();
}

static void CheckMarkup(std::u16string_view text) {
    TempVector<TextFormatChange> changes;
    // Parsing may fail, but a failed parse must leave no changes behind.
    Require(ParseTextFormat(text, changes) || changes.empty());
    // A tag may end exactly at the end of the text: "<b>" alone has position 0 and length 3, and 0
    // + 3 <= 3 holds.
    for (const TextFormatChange& change : changes)
        Require(change.tagLength >= 0 && change.position + change.tagLength <= std::ssize(text));
}

static void CheckLayout(std::u16string_view text, const Choices& choices) {
    auto isOn = [&](int bit) { return bool(choices.switches >> bit & 1); };
    TextGenerator generator;
    // The font size is limited to 0 to 39 and the scale to 0 to 3.5 in steps of a half, so zero
    // occurs in both. Width and height are used as they come, 0 to 255.
    generator.Populate(text, &GetFont(),
                       {.fontSize = choices.fontSize % 40,
                        .scaleFactor = float(choices.scale % 8) / 2,
                        .richText = !isOn(0),
                        .resizeTextForBestFit = isOn(1),
                        .resizeTextMaxSize = 20,
                        .verticalOverflow = VerticalWrapMode(isOn(2)),
                        .horizontalOverflow = HorizontalWrapMode(isOn(3)),
                        .updateBounds = isOn(4),
                        .anchor = TextAnchor(choices.anchor),
                        .extents = {float(choices.width), float(choices.height)},
                        .generateOutOfBounds = isOn(5)});

    const LaidOutText& result = generator.result;
    // Even an empty text has a line. The layout may hold one character more than the text, so a
    // text of 3 units allows 4.
    Require(!result.lines.empty() && result.characters.size() <= text.size() + 1);
    Require(result.vertices.size() == 4 * result.characters.size());
    // One test covers both coordinates, since an infinity or a NaN in either makes the sum not
    // finite, even when opposite infinities meet.
    for (const ColoredVertex& vertex : result.vertices) Require(std::isfinite(vertex.position.x + vertex.position.y));
    // Strictly less, so with at least one line there must be at least one character too.
    for (const LaidOutText::Line& line : result.lines) Require(line.startIndex < std::ssize(result.characters));
    for (const auto& indices : result.indices)
        for (uint16_t index : indices) Require(index < result.vertices.size());
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Choices choices;
    if (size < sizeof choices) return 0;
    memcpy(&choices, data, sizeof choices);
    // Two bytes make one code unit and an odd last byte is dropped: 11 bytes after the choices
    // give 5 units. Nothing pairs up surrogates, so lone ones reach the parser.
    std::u16string text((size - sizeof choices) / 2, 0);
    // Copied rather than cast, because the input needn't be aligned for 16-bit reads.
    memcpy(text.data(), data + sizeof choices, text.size() * 2);

    ++gPlayerFrameCounter; // the glyphs of earlier inputs may go
    CheckMarkup(text);
    CheckLayout(text, choices);
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    std::vector<FuzzSeed> seeds;
    for (std::u16string_view text :
         {u"<b>Bold <i>and</i></b> plain\ttext\nthat wraps",
          u"<color=#f008><size=30>big</size></color><color='red'>!</color>",
          u"a<quad material=1 size=20 x=0.1 y=0 width=0.5 height=1>b<material=7>\u03A9</material>"})
        for (uint8_t switches : {0, 2, 4 | 16, 32}) {
            // The values follow the order of Choices: anchor 4, font size 14, a box of 90 by 40,
            // and scale 2, which becomes 1.0. Switches 2 turns on best fit, 4 | 16 turns on bits 2
            // and 4, and 32 turns on bit 5.
            FuzzSeed& seed = seeds.emplace_back(FuzzSeed{switches, 4, 14, 90, 40, 2});
            const auto* bytes = reinterpret_cast<const uint8_t*>(text.data());
            // Appends the units in the machine's own byte order, which is how the fuzz entry
            // copies them back.
            seed.insert(seed.end(), bytes, bytes + text.size() * 2);
        }
    return seeds;
}
