#include "Platform/App/SteppedMachine.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "ScriptCore/Native.h"
#include "ScriptCore/String.h"
#include "Tests/Support/ScriptWorld.h"
#include <gtest/gtest.h>

// What scripts ask of the engine for time and preferences.
using Script::Native;
using Script::String;
static Native<float()> s_GetDeltaTime{"UlmarEngine.Time::get_deltaTime"};
static Native<float()> s_GetRealtimeSinceStartup{"UlmarEngine.Time::get_realtimeSinceStartup"};
static Native<int32_t()> s_GetFrameCount{"UlmarEngine.Time::get_frameCount"};
static Native<void(float)> s_SetTimeScale{"UlmarEngine.Time::set_timeScale"};
static Native<bool(const String&, const String&)> s_SetString{"UlmarEngine.PlayerPrefs::TrySetSetString"};
static Native<String(const String&, const String&)> s_GetString{"UlmarEngine.PlayerPrefs::GetString"};
static Native<bool(const String&, int32_t)> s_SetInt{"UlmarEngine.PlayerPrefs::TrySetInt"};
static Native<int32_t(const String&, int32_t)> s_GetInt{"UlmarEngine.PlayerPrefs::GetInt"};
static Native<void()> s_DeleteAll{"UlmarEngine.PlayerPrefs::DeleteAll"};

TEST(ScriptSettings, ReachTimeAndPreferences) {
    App::SteppedMachine machine;
    ScriptWorld world({RegisterSettings});
    s_SetTimeScale(2);
    GetTimeManager().SetCaptureFrameRate(10);
    GetTimeManager().Update();
    machine.time += 3;
    EXPECT_FLOAT_EQ(s_GetDeltaTime(), 0.2f);
    EXPECT_EQ(s_GetFrameCount(), 1);
    EXPECT_FLOAT_EQ(s_GetRealtimeSinceStartup(), 3);

    EXPECT_TRUE(s_SetString("name", "\xC3\xA4") && s_SetInt("coins", 7));
    EXPECT_EQ(s_GetString("name", ""), String("\xC3\xA4"));
    EXPECT_EQ(s_GetInt("coins", 0), 7);
    s_DeleteAll();
    EXPECT_EQ(s_GetInt("coins", -1), -1);
}
