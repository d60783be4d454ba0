/*
 * Uses textures through the classes that scripts see, with the bindings passing sizes, pixels and
 * image files to the engine and back. Wrong rectangles end in reports, while invalid sizes and
 * access to freed pixels throw exceptions. The test device shows what Apply has uploaded.
 */
#include "Runtime/Bindings/Textures/BindTextures.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include "Tests/Support/TestGfxDevice.h"
#include <gmock/gmock.h>

using Script::Array;
using Script::New;
using Script::Ref;
using UlmarEngine::Color;

// Exact comparison works because the colors used have channels of 0 or 1, which bytes hold without
// rounding.
static bool IsSame(const Color& a, const Color& b) { return a.r == b.r && a.g == b.g && a.b == b.b && a.a == b.a; }

struct ScriptTextures : testing::Test {
    TestGfxDevice device;
    ScriptWorld world{{RegisterTextures, BindTextures}};
};

TEST_F(ScriptTextures, PixelsCanBeSetAndRead) {
    Ref<UlmarEngine::Texture2D> texture = New<UlmarEngine::Texture2D>(4, 2, UlmarEngine::TextureFormat::RGBA32, false);
    EXPECT_EQ(texture->width(), 4);
    EXPECT_EQ(texture->height(), 2);
    texture->SetWrapMode(UlmarEngine::TextureWrapMode::Clamp);
    texture->SetPixels(Array<Color>(8, Color::green()));
    // Clamping turns column 99 into 3, the last one. Its red channel is byte 4 * 3 = 12 of the
    // upload.
    texture->SetPixel(99, 0, Color::red());
    texture->Apply();
    EXPECT_TRUE(IsSame(texture->GetPixels()[3], Color::red()));
    EXPECT_TRUE(IsSame(texture->GetPixelBilinear(0, 0), Color::green()));
    EXPECT_EQ(device.textures.rbegin()->second.data[12], 255);
    EXPECT_EQ(texture->GetPixels(0, 0, -1, 2, 0).Count(), 0);
    EXPECT_THAT(TakeReports(), testing::ElementsAre("Width and height must be positive"));
    // The array has the requested 5 * 2 = 10 elements although the rectangle is too wide. Where
    // the product would overflow, it is empty.
    EXPECT_EQ(texture->GetPixels(0, 0, 5, 2, 0).Count(), 10);
    EXPECT_EQ(texture->GetPixels(0, 0, INT32_MAX, INT32_MAX, 0).Count(), 0);
    EXPECT_THAT(TakeReports(), testing::ElementsAre("Texture rectangle is out of bounds (0 + 5 > 4)",
                                                    "Texture rectangle is out of bounds (0 + 2147483647 > 2)"));

    texture->SetName("wall");
    // The second argument frees the pixels after the upload.
    texture->Apply(true, true);
    EXPECT_THROW(texture->GetPixels(), UlmarEngine::UlmarException);
    EXPECT_THROW(New<UlmarEngine::Texture2D>(-1, 2), UlmarEngine::UlmarException);
    EXPECT_THAT(TakeReports(), testing::ElementsAre("Texture has out of range width / height"));
}

TEST_F(ScriptTextures, AnEmptyOneHasNoPixels) {
    // With a width of 0 there is no pixel, however many rows there are.
    const auto texture = New<UlmarEngine::Texture2D>(0, 9999);
    texture->SetPixel(0, 9998, Color::red());
    texture->SetPixels(Array<Color>(9999));
    texture->GetPixels();
    EXPECT_THAT(TakeReports(), testing::ElementsAre("Texture rectangle is out of bounds",
                                                    "Texture rectangle is out of bounds (0 + 1 > 0)"));
}

TEST_F(ScriptTextures, ImageFilesCanBeEncodedAndLoaded) {
    auto painted = New<UlmarEngine::Texture2D>(2, 1, UlmarEngine::TextureFormat::RGB24, false);
    painted->SetPixels({Color::red(), Color::green()});
    auto loaded = New<UlmarEngine::Texture2D>(1, 1);
    EXPECT_TRUE(loaded->LoadImage(painted->EncodeToPNG()));
    EXPECT_EQ(loaded->width(), 2);
    EXPECT_TRUE(IsSame(loaded->GetPixels()[1], Color::green()));
    // Data that can't be decoded still replaces the image, with one 8 pixels wide.
    EXPECT_FALSE(loaded->LoadImage({1, 2, 3}));
    EXPECT_EQ(loaded->width(), 8);
    EXPECT_THAT(TakeReports(), testing::ElementsAre(testing::HasSubstr("question mark")));

    painted->Apply(false, true);
    EXPECT_THROW(painted->EncodeToPNG(), UlmarEngine::UlmarException);
}
