#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Tests/Settings/World.h"
#include <cstring>

namespace {
struct PlayerSettingsTest : SettingsTest {
    SerializedBytes stored;
    PlayerSettingsTest() { WriteObjectToVector(*CreateObject<PlayerSettings>(), stored); }
    template <class T> void Put(size_t place, T value) { memcpy(&stored.at(place), &value, sizeof value); }
    PlayerSettings& Load() { return SettingsTest::Load<PlayerSettings>(ManagerSlot::PlayerSettings, stored); }
};
} // namespace

TEST_F(PlayerSettingsTest, FieldsKeepTheirStoredLayout) {
    ASSERT_EQ(stored.size(), 188);
    Put(4, 2);           // defaultScreenOrientation
    Put(24, 30);         // accelerometerFrequency
    Put(48, 8.f);        // cursorHotspot.y
    Put(72, 2);          // m_MobileRenderingPath
    Put(98, false);      // allowedAutorotateToLandscapeRight
    Put(102, false);     // use24BitDepthBuffer
    Put(108, true);      // Override IPod Music
    Put(116, true);      // gpuSkinning
    Put(160, char('n')); // iPhoneBundleIdentifier
    PlayerSettings& settings = Load();
    EXPECT_EQ(settings.defaultScreenOrientation, 2);
    EXPECT_EQ(settings.accelerometerFrequency, 30);
    EXPECT_EQ(settings.cursorHotspot.y, 8);
    EXPECT_EQ(settings.GetMobileRenderingPath(), 2);
    EXPECT_TRUE(settings.GetAutorotationAllowed(1));
    EXPECT_FALSE(settings.GetAutorotationAllowed(2));
    EXPECT_FALSE(settings.use24BitDepthBuffer);
    EXPECT_TRUE(settings.use32BitDisplayBuffer);
    EXPECT_TRUE(settings.overrideIPodMusic);
    EXPECT_TRUE(settings.gpuSkinning);
    EXPECT_EQ(settings.bundleIdentifier, "nom.Company.ProductName");
    SerializedBytes again;
    WriteObjectToVector(settings, again);
    EXPECT_EQ(again, stored);
}

TEST_F(PlayerSettingsTest, ChoicesOfOlderBuildsHaveNewNumbers) {
    for (auto [resolution, current] : {std::pair(1, 6), {2, 0}, {3, 3}}) {
        Put(16, 9000);
        Put(20, resolution);
        EXPECT_EQ(Load().targetIOSGraphics, 4);
        EXPECT_EQ(GetPlayerSettings().targetResolution, current);
    }
}

TEST_F(PlayerSettingsTest, LinearColorsNeedADeviceThatSupportsThem) {
    EXPECT_EQ(GetActiveColorSpace(), kNoColorSpace);
    for (auto [space, active] : {std::pair(5, kLinearColorSpace), {-3, kGammaColorSpace}}) {
        Put(76, space);
        Load();
        gGraphicsCaps.hasSRGBReadWrite = true;
        EXPECT_EQ(GetActiveColorSpace(), active);
        gGraphicsCaps.hasSRGBReadWrite = false;
        EXPECT_EQ(GetActiveColorSpace(), kGammaColorSpace);
    }
}

TEST_F(PlayerSettingsTest, OnlyFourOrientationsAreKnown) {
    EXPECT_FALSE(Load().GetAutorotationAllowed(4));
    EXPECT_FALSE(GetPlayerSettings().GetAutorotationAllowed(-1));
    EXPECT_THAT(TakeReports(), ElementsAre("orientation out of range", "orientation out of range"));
}

TEST_F(PlayerSettingsTest, TheCursorIsSetOnceThereAreGraphics) {
    Put(44, 3.f);
    Load();
    EXPECT_EQ(GetDefaultCursorImage().hotSpot.x, 0);
    ClassRegistry::RunGraphicsInitCallbacks();
    EXPECT_EQ(GetDefaultCursorImage().hotSpot.x, 3);
}
