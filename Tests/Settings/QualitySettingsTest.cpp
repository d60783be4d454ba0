#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "Tests/Settings/World.h"

namespace {
struct QualityTest : SettingsTest {
    /// Loads settings from a file without levels.
    static QualitySettings& Load(int currentQuality, int strippedLevel = 0) {
        return SettingsTest::Load<QualitySettings>(ManagerSlot::QualitySettings,
                                                   Words({currentQuality, 0, strippedLevel}));
    }
    ~QualityTest() override { QualitySettings::listeners = {}; }
};
} // namespace

TEST_F(QualityTest, AFileWithoutLevelsGetsTheDefaults) {
    QualitySettings& quality = Load(9);
    ASSERT_EQ(quality.GetLevels().size(), 6);
    EXPECT_EQ(quality.GetCurrent().name, "Fantastic");
    EXPECT_EQ(quality.GetCurrentShadowDistance(), 150);
    EXPECT_EQ(CreateObject<QualitySettings>()->GetCurrent().name, "Good");

    SerializedBytes stored, again;
    WriteObjectToVector(quality, stored);
    WriteObjectToVector(SettingsTest::Load<QualitySettings>(ManagerSlot::QualitySettings, stored), again);
    EXPECT_EQ(again, stored);
}

TEST_F(QualityTest, ThePlayersChoiceOverridesTheFile) {
    for (auto [choice, level] : {std::pair(1, 1), {9, 5}, {-2, 0}}) {
        PlayerPrefs::SetInt("UlmarGraphicsQuality", choice);
        EXPECT_EQ(Load(3).GetCurrentQuality(), level);
    }
}

TEST_F(QualityTest, ListenersReceiveTheCurrentLevel) {
    static std::vector<float> s_Heard;
    s_Heard.clear();
    QualitySettings::listeners = {
        .setAnisotropicFiltering = [](int mode) { s_Heard.push_back(float(mode)); },
        .setTextureMipLimit = [](int limit) { s_Heard.push_back(float(limit)); },
        .setLevelOfDetail =
            [](float bias, int level) {
                s_Heard.insert(s_Heard.end(), {bias, float(level)});
            },
    };
    Load(4, 2);
    EXPECT_THAT(s_Heard, ElementsAre(2, 0, 1.5f, 2));
}

TEST_F(QualityTest, StoredValuesAreClamped) {
    auto check = [](auto QualitySetting::*field, std::initializer_list<std::pair<float, float>> cases) {
        for (auto [stored, kept] : cases) {
            QualitySetting level;
            level.*field = std::decay_t<decltype(level.*field)>(stored);
            level.CheckConsistency();
            EXPECT_EQ(level.*field, kept) << stored;
        }
    };
    check(&QualitySetting::antiAliasing, {{-1, 0}, {1, 0}, {3, 2}, {6, 4}, {16, 8}});
    check(&QualitySetting::shadowCascades, {{0, 1}, {3, 2}, {9, 4}});
    check(&QualitySetting::blendWeights, {{0, 1}, {3, 2}, {9, 4}});
    check(&QualitySetting::anisotropicTextures, {{-1, 0}, {3, 2}});
    check(&QualitySetting::lodBias, {{-1, 0}, {NAN, 0}, {7, 7}});
    check(&QualitySetting::maximumLODLevel, {{-1, 0}, {12, 7}});
}
