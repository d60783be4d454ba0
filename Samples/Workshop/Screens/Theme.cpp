/*
 * Packs the look of the screens once and afterwards finds its parts by name among the loaded
 * objects. The atlas stands for the whole set: if it is found, nothing is packed. The heading font
 * is rasterised first, since its glyphs are one image of the atlas, and the font made from them
 * needs the finished atlas.
 */
#include "Samples/Workshop/Screens/Theme.h"
#include "Packer/DefaultResources/DefaultFont.h"
#include "Packer/PackSound.h"
#include "Packer/Toolkit/BitmapFont.h"
#include "Samples/Workshop/Screens/Languages.h"
#include "Samples/Workshop/Screens/ThemeImages.h"
#include "ScriptApi/Resources/Resources.h"
#include <filesystem>

static constexpr char kAtlas[] = "Theme", kHeadingFont[] = "Heading", kTextFont[] = "Text", kClick[] = "Click";
static constexpr int kHeadingTexels = 44;

/// The sound of a button: a short, damped tone, like a knock on wood.
static void PackClick() {
    constexpr int kFrequency = 22050;
    // A sixteenth of a second, or 1378 samples. By then the damping has reached exp(-5.6), about
    // 0.4 %, so the tone ends without an audible cut. Its 5200 radians a second are about 828 Hz.
    std::vector<float> samples(kFrequency / 16);
    for (size_t i = 0; i < samples.size(); ++i) {
        const float time = float(i) / kFrequency;
        samples[i] = 0.5f * std::sin(5200 * time) * std::exp(-90 * time);
    }
    PackSoundSamples(kClick, {samples, kFrequency}, {{"m_3D", false}});
}

static void PackTheme() {
    const std::filesystem::path regular = GetDefaultFontPath();
    const RasterisedFont heading = RasteriseFont(regular.parent_path() / "LiberationSerif-Bold.ttf", kHeadingTexels);
    std::vector<AtlasImage> images = PaintThemeImages();
    images.push_back(ToAtlasImage(kHeadingFont, heading));
    // The inverse of the painting scale, so that sprites appear at the size in units they were
    // painted in.
    const Ref<UIAtlas> atlas = PackAtlas(kAtlas, images, {.pixelSize = 1 / kTexelsPerUnit});

    PackBitmapFont(kHeadingFont, heading, atlas)->AddSymbol("$", "Coin");
    PackDynamicFont(kTextFont, regular, Theme::kTextSize);
    PackClick();
    PackLanguages();
}

template <class T> static Ref<T> FindPacked(const char* name) {
    for (const Ref<Object>& object : Resources::FindObjectsOfTypeAll(&TypeOf<T>()))
        if (object->name() == name) return Ref<T>(object);
    return nullptr;
}

Theme GetTheme() {
    if (!FindPacked<UIAtlas>(kAtlas)) PackTheme();
    return {FindPacked<UIAtlas>(kAtlas), FindPacked<UIFont>(kHeadingFont), FindPacked<UIFont>(kTextFont),
            FindPacked<AudioClip>(kClick)};
}
