/*
 * Checks cameras, the screen, displays and webcams as scripts see them. The camera tests run on
 * fakes that keep their state in two static variables. The screen test uses the real screen
 * manager, which it creates and destroys itself. For displays the tests play the engine's part and
 * call the script class by name, through ScriptingInvocation; a script's exception then ends up
 * among the reports instead of reaching the test.
 */
#include "ScriptApi/Graphics/Screen.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Display.h"
#include "ScriptApi/Graphics/WebCamDevice.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using Script::Array;
using Script::Ref;
using UlmarEngine::Camera;
using UlmarEngine::Display;
using UlmarEngine::Screen;

namespace {
Camera* s_OnlyCamera;
bool s_Orthographic;

void BindFakes(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Camera::get_allCamerasCount", +[]() -> int32_t { return 1; });
    binder.Bind(
        "UlmarEngine.Camera::GetAllCameras", +[](Array<Ref<Camera>>& cameras) -> int32_t {
            // Empties the whole array first, so entries beyond the returned count end up null.
            std::fill(cameras.begin(), cameras.end(), nullptr);
            cameras[0] = s_OnlyCamera;
            return 1;
        });
    binder.Bind(
        "UlmarEngine.Camera::get_orthographic", +[](const Camera*) { return s_Orthographic; });
    binder.Bind(
        "UlmarEngine.Camera::set_orthographic", +[](Camera*, bool orthographic) { s_Orthographic = orthographic; });
}

void TellScripts(const Array<intptr_t>& displays) {
    ScriptingInvocation("UlmarEngine.Display", "RecreateDisplayList").Push(displays).InvokeDiscardingException();
}
void TellListeners() { ScriptingInvocation("UlmarEngine.Display", "FireDisplaysUpdated").InvokeDiscardingException(); }
} // namespace

TEST(ScriptCamera, AllCamerasNeedAnArrayThatHoldsThem) {
    ScriptWorld world({[] { BindNatives(BindFakes); }});
    Camera camera;
    s_OnlyCamera = &camera;
    // One array is too short for the single camera. The other is longer than needed and starts
    // with its entries the wrong way round: the first has to be filled, the last cleared.
    Array<Ref<Camera>> none, more{nullptr, &camera, &camera};
    EXPECT_THROW(Camera::GetAllCameras(none), Script::ArgumentException);
    EXPECT_EQ(Camera::GetAllCameras(more), 1);
    EXPECT_EQ(more[0], &camera);
    EXPECT_EQ(more[2], nullptr);
}

TEST(ScriptCamera, PropertiesAreFoundByName) {
    ScriptWorld world({[] { BindNatives(BindFakes); }});
    Camera camera;
    Script::Value on = true;
    const Script::Property* property = Script::TypeOf<Camera>().FindProperty("orthographic");
    ASSERT_TRUE(property);
    // The setter gets its arguments as a pointer and a count, here one value. The result is then
    // read through isOrthoGraphic, which shares the static variable behind the fakes.
    EXPECT_TRUE(property->set.Invoke(&camera, {&on, 1}));
    EXPECT_TRUE(camera.isOrthoGraphic());
}

TEST(ScriptScreen, RequestsWaitForTheFrameToEnd) {
    ScriptWorld world;
    EXPECT_THROW(Screen::width(), UlmarEngine::UlmarException); // there is no screen yet
    CreateScreenManager();
    GetScreenManager().RequestResolution(-1, -1, -1, -1);
    Screen::SetResolution(320, 200, true);
    // The request for 320 is only noted; the width changes no earlier than when the manager
    // applies it.
    EXPECT_EQ(Screen::width(), 0);
    EXPECT_TRUE(GetScreenManager().ApplyRequestedResolution());
    // Applying uses up the request, so a second call finds nothing to do.
    EXPECT_FALSE(GetScreenManager().ApplyRequestedResolution());
    Screen::SetFullScreen(Screen::fullScreen()); // nothing to do
    EXPECT_FALSE(GetScreenManager().ApplyRequestedResolution());
    Screen::SetFullScreen(!Screen::fullScreen());
    EXPECT_TRUE(GetScreenManager().ApplyRequestedResolution());
    DestroyScreenManager();
}

TEST(ScriptDisplay, TheEngineSetsTheList) {
    ScriptWorld world;
    // Before the engine has sent a list there is one placeholder, which is also the main display.
    // It can be asked and told things without an engine display behind it.
    ASSERT_EQ(Display::displays().Count(), 1);
    const Ref<Display> placeholder = Display::main();
    EXPECT_EQ(placeholder, Display::displays()[0]);
    EXPECT_EQ(placeholder->systemWidth(), 0);
    EXPECT_EQ(placeholder->colorBuffer().m_BufferPtr, nullptr);
    placeholder->SetRenderingResolution(320, 200);

    // Each handle makes one display, and the first becomes the main one in place of the
    // placeholder.
    TellScripts({16, 32});
    EXPECT_EQ(Display::displays().Count(), 2);
    EXPECT_EQ(Display::main(), Display::displays()[0]);
    EXPECT_NE(Display::main(), placeholder);
    TellScripts({}); // the engine never sends an empty list; the old main display stays
    EXPECT_EQ(Display::displays().Count(), 0);
    EXPECT_TRUE(Display::main());
    // The list was already replaced when taking its first element failed. That is why the count is
    // 0 although the main display was kept.
    EXPECT_THAT(TakeReports(), testing::ElementsAre(testing::HasSubstr("IndexOutOfRangeException")));
}

static int s_Heard;
static void Hear() { ++s_Heard; }

TEST(ScriptDisplay, ListenersAreCalledAsOftenAsTheyWereAdded) {
    s_Heard = 0;
    {
        ScriptWorld world;
        // Without listeners the call must simply do nothing.
        TellListeners();
        Display::onDisplaysUpdated += Hear;
        Display::onDisplaysUpdated += Hear;
        TellListeners();
        EXPECT_EQ(s_Heard, 2);
        // Removes one of the two entries, so the next call adds 1 to the 2 counted so far.
        Display::onDisplaysUpdated -= Hear;
        TellListeners();
        EXPECT_EQ(s_Heard, 3);
        // Leaves a list sent by the engine behind, so that the last check shows the next world
        // starting with the placeholder again.
        TellScripts({16});
    }
    ScriptWorld next; // listeners end with the engine
    TellListeners();
    EXPECT_EQ(s_Heard, 3);
    EXPECT_EQ(Display::main()->systemWidth(), 0);
}

TEST(ScriptWebCam, TheLowestFlagMeansFrontFacing) {
    // Only the lowest bit counts: 2 is binary 10, 3 is binary 11.
    EXPECT_FALSE(UlmarEngine::WebCamDevice("Back", 2).isFrontFacing());
    EXPECT_TRUE(UlmarEngine::WebCamDevice("Front", 3).isFrontFacing());
}
