#include "Runtime/Device/Keyboard.h"
#include "ScriptApi/Input/Touch.h"
#include "ScriptApi/Input/TouchScreenKeyboard.h"
#include "Tests/Device/World.h"

// The natives through which scripts use the device.
using Script::Native;
static Native<int32_t()> s_GetTouchCount{"UlmarEngine.Input::get_touchCount"};
static Native<UlmarEngine::Touch(int32_t)> s_GetTouch{"UlmarEngine.Input::GetTouch"};

TEST_F(DeviceTest, ScriptsSeeTouches) {
    machine.PressFinger({160, 0});
    Frame();
    EXPECT_EQ(s_GetTouchCount(), 1);
    EXPECT_EQ(s_GetTouch(0).position(), (UlmarEngine::Vector2{320, 960}));
    EXPECT_EQ(s_GetTouch(0).phase(), UlmarEngine::TouchPhase::Began);
    EXPECT_THROW(s_GetTouch(1), UlmarEngine::UlmarException);
    EXPECT_THROW(s_GetTouch(-1), UlmarEngine::UlmarException);
}

TEST_F(DeviceTest, ScriptsOpenTheKeyboard) {
    struct : IKeyboard {
        std::vector<std::string> calls;
        void Show(const KeyboardOptions& options, const std::string& text) override {
            calls.push_back("Show " + text + " " + options.placeholder + " " + std::to_string(options.type) +
                            (options.secure ? " secure" : ""));
        }
        void Hide() override { calls.push_back("Hide"); }
        void SetText(const std::string& text) override { calls.push_back("SetText " + text); }
        std::string GetText() override { return "typed"; }
        bool IsActive() override { return true; }
        bool IsDone() override { return false; }
        bool WasCanceled() override { return true; }
        void UpdateInputHidden() override { calls.push_back(IsKeyboardInputHidden() ? "hidden" : "visible"); }
    } shell;
    IKeyboard::installed = &shell;

    using UlmarEngine::TouchScreenKeyboard;
    auto keyboard = TouchScreenKeyboard::Open("Bob", UlmarEngine::TouchScreenKeyboardType::EmailAddress, true, false,
                                              true, false, "name");
    EXPECT_EQ(keyboard->text(), "typed");
    EXPECT_TRUE(keyboard->active() && !keyboard->done() && keyboard->wasCanceled());
    keyboard->SetText("Eve");
    keyboard->SetActive(false);
    keyboard->SetActive(true);
    TouchScreenKeyboard::SetHideInput(true);
    TouchScreenKeyboard::SetHideInput(false);
    EXPECT_THAT(shell.calls, testing::ElementsAre("Show Bob name 7 secure", "SetText Eve", "Hide",
                                                  "Show  name 7 secure", "hidden", "visible"));
    const auto next = TouchScreenKeyboard::Open("");
    EXPECT_TRUE(!keyboard->active() && keyboard->done() && keyboard->wasCanceled()) << "the next one replaced it";
    keyboard->Destroy();
    EXPECT_FALSE(keyboard->active());
    keyboard->Destroy();
}
