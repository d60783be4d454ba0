#pragma once
#include "Samples/Workshop/Workshop.h"
#include "ScriptApi/Media/AudioClip.h"
#include "Toolkit/Images/UIAtlas.h"
#include "Toolkit/Text/UIFont.h"

using namespace UlmarEngine::Brix;

/// What the sample's screens are made of.
struct Theme {
    /// White shapes, for tinting. Those with borders: "Card", "Shadow", "Plate", "Key", "Frame", "Pill". Those without:
    /// "Disc", "Tick", "Arrow", and "Stripe", which tiles into an awning. In colour: "Coin" and the market's wares.
    Ref<UIAtlas> atlas;
    Ref<UIFont> headingFont; // a bitmap font in that atlas, in which "$" is the coin
    Ref<UIFont> textFont;    // a dynamic font
    Ref<AudioClip> click;

    static constexpr int kTextSize = 16; // of running text
    static inline const Color kPaper = Rgb(0xFBF5E6), kWell = Rgb(0xEADFC6), kInk = Rgb(0x24344F);
    static inline const Color kFadedInk = Rgb(0x6F675C), kAccent = Rgb(0xD8483A), kGold = Rgb(0xF0B545);
    static inline const Color kCalm = Rgb(0x2F8F91);
};

/// The first call packs the theme and the language table, which later levels share.
Theme GetTheme();
