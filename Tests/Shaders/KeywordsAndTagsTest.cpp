/*
 * Checks the tables that turn shader text into numbers: keywords, tags and queues. Restart empties
 * what tests have added, so static holders that remember a number must look it up again
 * afterwards.
 */
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Tests/Shaders/ShaderWorld.h"

using namespace ShadeWork;
using ShaderNames = ShaderWorld;

TEST_F(ShaderNames, KeywordsPastTheTableDoNothing) {
    Restart();
    // Case matters for keywords: the lower-case word is not the built-in one and takes the first
    // free index, 19. The loop then fills 20 to 63, the last bit of a 64-bit mask.
    EXPECT_EQ(ShaderKeyword::Create("spot").index, 19);
    EXPECT_EQ(ShaderKeyword::Create("SPOT"), ShaderKeyword::kSpot);
    EXPECT_EQ(ShaderKeyword::Create("HDR_LIGHT_PREPASS_ON"), ShaderKeyword::kHDRLightPrePassOn);
    for (int index = 20; index < 64; ++index)
        ASSERT_EQ(ShaderKeyword::Create("K" + std::to_string(index)).index, index);

    const ShaderKeyword extra = ShaderKeyword::Create("EXTRA");
    EXPECT_EQ(extra, ShaderKeyword::kNone);
    ShaderKeywordSet set;
    set.Enable(extra);
    EXPECT_EQ(set.mask, 0u);
    set.Enable(ShaderKeyword::kSpot);
    // Disabling the empty keyword must not clear the bit of another one.
    set.Disable(extra);
    EXPECT_EQ(set.mask, 1u);
    EXPECT_FALSE(set.IsEnabled(extra));
}

TEST_F(ShaderNames, TagsIgnoreCaseAndKeepTheirFirstSpelling) {
    const int id = TagMap::GetTagID("RenderType");
    EXPECT_EQ(TagMap::GetTagID("RENDERTYPE"), id);
    EXPECT_STREQ(TagMap::GetTagName(id), "RenderType");
    EXPECT_STREQ(TagMap::GetTagName(id + 1), "<unknown tag>");
    EXPECT_STREQ(TagMap::GetTagName(-1), "<unknown tag>");
}

TEST_F(ShaderNames, QueuesHaveOffsets) {
    // Preset before each parse, so an unchanged value shows that a refused text leaves the output
    // alone.
    constexpr int kUndefined = -7;
    // A space counts like a plus, letters behind the digits are ignored, and a sum too large for
    // an int stops at INT_MAX.
    for (auto [text, expected] : {std::pair("Geometry+1", 2001),
                                  {"Transparent-100", 2900},
                                  {"overlay", 4000},
                                  {"Geometry 5", 2005},
                                  {"Geometry+1abc", 2001},
                                  {"GeometryX", kUndefined},
                                  {"Opaque", kUndefined},
                                  {"", kUndefined},
                                  {"Overlay+99999999999", INT_MAX}}) {
        int queue = kUndefined;
        EXPECT_EQ(ParseRenderQueue(text, queue), expected != kUndefined) << text;
        EXPECT_EQ(queue, expected) << text;
    }
}

TEST_F(ShaderNames, StaticsSurviveARestart) {
    static constinit StaticPropertyName s_Name("_Kept");
    static constinit StaticShaderTag s_Tag("Kept");
    static constinit StaticShaderKeyword s_Keyword("KEPT");
    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(s_Name.Get(), Name("_Kept"));
        EXPECT_EQ(s_Tag.Get(), TagMap::GetTagID("Kept"));
        EXPECT_EQ(s_Keyword.Get(), ShaderKeyword::Create("KEPT"));
        gShaderKeywords.Enable(s_Keyword);
        GetGlobalPropertySheet().SetFloat(s_Name, 1);
        Restart();
        EXPECT_EQ(gShaderKeywords.mask, 0u);
        EXPECT_TRUE(GetGlobalPropertySheet().GetFloats().empty());
        // Other names now come first, so "Kept" and "KEPT" can get new numbers in the second run.
        // A number remembered from before the restart would then fail the comparison.
        TagMap::GetTagID("Earlier");
        ShaderKeyword::Create("EARLIER");
    }
}
