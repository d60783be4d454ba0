// The engine's services for scripts. A fake records the calls of natives that other areas bind.
#include "Runtime/Bindings/Input/BindInput.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptApi/Services/SystemInfo.h"
#include "ScriptApi/Services/Time.h"
#include "ScriptApi/Services/UlmarString.h"
#include "Tests/Support/CallLog.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gtest/gtest.h>

using namespace CallLog;
using namespace UlmarEngine;

namespace {

bool s_IsFull = false;

void BindFakes(NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Application::LoadLevelAsync", +[](const String& name, int32_t index, bool additive, bool next) {
            Record("LoadLevelAsync", name, index, additive, next);
            return Ref<AsyncOperation>();
        });
    binder.Bind(
        "UlmarEngine.Application::get_systemLanguage", +[]() -> int32_t { return 31; });
    binder.Bind(
        "UlmarEngine.PlayerPrefs::TrySetInt", +[](const String& key, int32_t value) {
            Record("SetInt", key, value);
            return !s_IsFull;
        });
    binder.Bind(
        "UlmarEngine.PlayerPrefs::TrySetSetString", +[](const String& key, const String& value) {
            Record("SetString", key, value);
            return !s_IsFull;
        });
    binder.Bind(
        "UlmarEngine.PlayerPrefs::GetString", +[](const String&, const String& otherwise) { return otherwise; });
    binder.Bind(
        "UlmarEngine.Time::set_timeScale", +[](float scale) { Record("timeScale", scale); });
}
} // namespace

TEST(ScriptServices, CallsReachTheEngine) {
    ScriptWorld world({[] { BindNatives(BindFakes); }});
    Application::LoadLevel("Harbour");
    Application::LoadLevelAsync("", 3, true);
    EXPECT_EQ(TakeCalls(), "LoadLevelAsync Harbour -1 False True; LoadLevelAsync  3 True False; ");
    EXPECT_EQ(Value(Application::systemLanguage()).ToString(), "SerboCroatian");
    Time::SetTimeScale(0.5f);
    PlayerPrefs::SetInt("lives", 3);
    PlayerPrefs::SetString("name", "Ada");
    EXPECT_EQ(TakeCalls(), "timeScale 0.5; SetInt lives 3; SetString name Ada; ");
    EXPECT_EQ(PlayerPrefs::GetString("missing"), "");

    s_IsFull = true;
    EXPECT_FALSE(PlayerPrefs::TrySetInt("lives", 4));
    EXPECT_THROW(PlayerPrefs::SetInt("lives", 4), PlayerPrefsException);
    EXPECT_THROW(PlayerPrefs::SetString("name", "Bob"), PlayerPrefsException);
    s_IsFull = false;
}

TEST(ScriptServices, QuitIsARequest) {
    ScriptWorld world({RegisterInput, BindInput});
    Application::Quit();
    EXPECT_TRUE(GetInputManager().quitRequested);
}

TEST(ScriptServices, SystemProperties) {
    ScriptWorld world;
    EXPECT_TRUE(Application::isPlaying());
    EXPECT_FALSE(Application::isEditor());
    EXPECT_FALSE(Application::isWebPlayer());
    EXPECT_EQ(Application::platform(), RuntimePlatform::IPhonePlayer);
    EXPECT_EQ(Application::ulmarVersion(), "4.6.7f1");
    EXPECT_TRUE(Application::dataPath().EndsWith("/Data"));
    EXPECT_EQ(int(Application::GetUserAuthorizationRequestMode()), 0);
    EXPECT_EQ(SystemInfo::graphicsShaderLevel(), 20); // without a device
    EXPECT_EQ(UlmarString::Format("{0} of {1}", 2, "three"), "2 of three");
}
