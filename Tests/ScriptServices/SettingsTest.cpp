#include "Platform/App/SteppedMachine.h"
#include "Runtime/Bindings/Settings/BindSettings.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptApi/Services/SystemClock.h"
#include "ScriptApi/Services/Time.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using UlmarEngine::PlayerPrefs;
using UlmarEngine::Time;

TEST(ScriptTime, FollowsTheTimeManager) {
    App::SteppedMachine machine;
    ScriptWorld world({RegisterSettings, BindSettings});
    Time::SetTimeScale(2);
    for (int i = 0; i < 4; ++i) {
        GetTimeManager().Update();
        machine.time += 0.1;
    }
    EXPECT_FLOAT_EQ(Time::deltaTime(), 0.2f);
    EXPECT_FLOAT_EQ(Time::unscaledDeltaTime(), 0.1f);
    EXPECT_GT(Time::time(), Time::unscaledTime());
    EXPECT_EQ(Time::frameCount(), 4);
    EXPECT_FLOAT_EQ(Time::realtimeSinceStartup(), 0.4f); // includes the current frame
    Time::SetTimeScale(150);
    EXPECT_EQ(Time::timeScale(), 2);
    EXPECT_THAT(TakeReports(), testing::ElementsAre("Time.timeScale is out of range. Needs to be between 0 and 100."));
    EXPECT_GT(UlmarEngine::SystemClock::now(), Script::DateTime(2020, 1, 1));
}

TEST(ScriptPreferences, HaveOneTypeEach) {
    ScriptWorld world({RegisterSettings, BindSettings});
    PlayerPrefs::SetInt("lives@home", 3);
    PlayerPrefs::SetFloat("volume", 0.5f);
    PlayerPrefs::SetString("name", "\xC3\xA4");
    EXPECT_EQ(PlayerPrefs::GetInt("lives_home", 0), 3);
    EXPECT_EQ(PlayerPrefs::GetInt("volume", -1), -1);
    EXPECT_EQ(PlayerPrefs::GetFloat("volume", 0), 0.5f);
    EXPECT_EQ(PlayerPrefs::GetFloat("lives_home", -1), -1);
    EXPECT_EQ(PlayerPrefs::GetString("name"), "\xC3\xA4");
    PlayerPrefs::DeleteKey("lives@home");
    EXPECT_FALSE(PlayerPrefs::HasKey("lives_home"));
    PlayerPrefs::DeleteAll();
    EXPECT_EQ(PlayerPrefs::GetString("name"), "");
    EXPECT_TRUE(PlayerPrefs::GetString("name", nullptr) == nullptr);
}
