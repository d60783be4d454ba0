#include "Runtime/Device/HardwareStats.h"
#include "Runtime/Core/Hash/MD5.h"
#include "Runtime/Core/Preferences.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Modules/WebRequests.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Tests/Device/World.h"

using testing::HasSubstr;

namespace {
std::vector<std::string> s_Sent; // address and body

struct HardwareStatsTest : DeviceTest {
    GraphicsCaps before = gGraphicsCaps;
    std::shared_ptr<void> request;
    HardwareStatsTest() {
        s_Sent.clear();
        machine.bundleInfo = {App::Property::Dictionary{{"Ulmar_HWStatsServer", {std::string("http://s.example")}},
                                                        {"Ulmar_HWStatsSalt", {std::string("salt")}}}};
        postToWeb = [](const std::string& url, const std::string& body,
                       const std::map<std::string, std::string>&) -> std::shared_ptr<void> {
            s_Sent = {url, body};
            return std::make_shared<int>();
        };
    }
    ~HardwareStatsTest() override {
        postToWeb = nullptr;
        gGraphicsCaps = before;
    }
};
} // namespace

TEST_F(HardwareStatsTest, ReportsOnce) {
    gGraphicsCaps.renderer = "Soft/Pipe 3";
    gGraphicsCaps.version = "ES 3.0 driver-7";
    gGraphicsCaps.driverVersion = "driver-7";
    SendHardwareStats(request);
    ASSERT_EQ(s_Sent.size(), 2u);
    EXPECT_TRUE(request);
    EXPECT_EQ(s_Sent[0], "http://s.example/HWStats.cgi");
    EXPECT_THAT(s_Sent[1], HasSubstr("os=Linux+1.0&cpu="));
    EXPECT_THAT(s_Sent[1], HasSubstr("&gfxname=Soft%2fPipe+3&"));
    EXPECT_THAT(s_Sent[1], HasSubstr("&gfxversion=ES+3.0&gfxdriver=driver-7&"));
    EXPECT_THAT(s_Sent[1], HasSubstr("&screen=640+x+960&platform=8&flags=-"));

    s_Sent.clear();
    SendHardwareStats(request);
    EXPECT_TRUE(s_Sent.empty());
    ReleaseHardwareStatsRequest(request);
    EXPECT_FALSE(request);
}

TEST_F(HardwareStatsTest, SendsNothingUnlessItMay) {
    GetPlayerSettings().enableHWStatistics = false;
    SendHardwareStats(request);
    GetPlayerSettings().enableHWStatistics = true;
    machine.bundleInfo = {};
    SendHardwareStats(request);
    EXPECT_TRUE(s_Sent.empty());
    EXPECT_FALSE(GetBoolPreference("StatsDone", false));
}

TEST(HardwareStats, EscapesAndHashesTexts) {
    EXPECT_EQ(EscapeURLText("a b\n\xC3~-_.@%+"), "a+b%0a%c3~-_.%40%25%2b");
    EXPECT_EQ(MD5ToHexString("abc", 3), "900150983cd24fb0d6963f7d28e17f72");
}
