// Whatever a stored font says, and whatever the font file in it holds, text can be requested from it and no glyph lies
// outside its texture.
#include "Runtime/Fonts/Font.h"
#include "Runtime/Fonts/RegisterFonts.h"
#include "Runtime/Fonts/SystemFonts/SystemFonts.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/TestFonts.h"
#include "Tests/Support/TestGfxDevice.h"

// The device is declared before the model, so it exists when the classes are registered and
// outlives them at the end.
struct Engine {
    Engine() {
        device.isRecording = false;
        gGraphicsCaps.maxTextureSize = 512;
        gGraphicsCaps.updatesFontTexturesWhole = true; // into memory, where the sanitizer sees it
        SetSystemFontSource({}, "9.0");
    }
    TestGfxDevice device;
    ObjectModel model{{RegisterObjects, RegisterTextures, RegisterFonts}};
};
static void StartEngine() { static Engine s_Engine; }

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    StartEngine();
    Font& font = *CreateObjectAsleep<Font>();
    Texture2D* texture = CreateObject<Texture2D>();
    ReadObjectFromVector(font, {data, size});
    // Whatever texture the bytes named is replaced by a real one. This has to follow the read,
    // which would overwrite the field, and precede the waking.
    SetFields(&font, {{"m_Texture", texture}});
    font.AwakeAfterLoad(kAwakeFromFile);

    // Besides plain letters there is a space, which has no shape, two letters beyond ASCII and
    // half of a surrogate pair.
    constexpr std::u16string_view kText = u"Ag_ \u00C5\u03A9\xD83D";
    for (auto [pixels, style] : {std::pair(0, 0), std::pair(90, kFontStyleBold | kFontStyleItalic)}) {
        font.RequestCharactersInTexture(kText, pixels, style);
        for (char16_t code : kText) {
            Rectf vert, uv;
            bool flipped;
            font.GetCharacterRenderInfo(code, pixels, style, vert, uv, flipped);
            // A static font's uvs come straight from the input and may be anything, so only those
            // of a dynamic font are checked. Their y is the upper edge and the height is negative:
            // with y 0.5 and height -0.25, GetYMax gives 0.25.
            if (font.IsDynamic() && (uv.x < 0 || uv.GetXMax() > 1 || uv.y > 1 || uv.GetYMax() < 0)) abort();
        }
    }
    // The font goes first because it refers to the texture, and both must go because the engine is
    // kept for the next input.
    DeleteSingleObject(&font);
    DeleteSingleObject(texture);
    FreeDestroyedObjects();
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    StartEngine();
    const FieldValue glyph = {65, {0, 0, 1, 1}, {0, 9, 8, -9}, 8, false};
    // The variants lead the fuzzer to different paths: the default font, another rendering mode
    // with padding, and stored glyph records. The last one repeats a record, so two share the
    // index 65.
    const StoredFields variants[] = {
        {},
        {{"m_FontRenderingMode", 2}, {"m_CharacterPadding", 2}},
        {{"m_FontData", ""}},
        {{"m_FontData", ""}, {"m_ConvertCase", Font::kUpperCase}, {"m_CharacterRects", {glyph, glyph}}},
    };
    std::vector<FuzzSeed> seeds;
    for (const StoredFields& fields : variants) {
        SerializedBytes bytes;
        WriteObjectToVector(MakeDynamicFont(fields, "Mono-Regular"), bytes);
        seeds.push_back(ToSeed(bytes));
    }
    return seeds;
}
