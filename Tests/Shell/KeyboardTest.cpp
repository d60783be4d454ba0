/*
 * Drives the on-screen keyboard through a launched shell, with typed text, taps and refreshes of a
 * stepped machine. The tests check the text, the active, done and canceled states, and the place
 * of the input field after each step. Showing the keyboard only takes effect after a frame, so the
 * machine has to be stepped before a test can type or measure. Expected frames are in points and
 * follow from the screen height less the keyboard and the field.
 */
#include "Classes/UI/Keyboard.h"
#include "Classes/UI/UlmarView.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/SteppedMachine.h"
#include "Tests/Shell/FakeEngine.h"
#include <gtest/gtest.h>

namespace {
// The machine is declared first and so outlives the engine and the controller, which are destroyed
// before it.
struct KeyboardTest : testing::Test {
    App::SteppedMachine machine{{320, 480}, 2};
    FakeEngine engine;
    UlmarAppController controller;
    KeyboardDelegate* keyboard = nullptr;

    KeyboardTest() {
        App::Launch(controller);
        App::Activate();
        // Activating isn't enough: the graphics half of the start waits for a refresh.
        machine.Step();
        keyboard = &controller.GetKeyboard();
    }
    // Undoes what TheGameMayHideTheField sets, so that the choice doesn't carry over to the next
    // test.
    ~KeyboardTest() override { UlmarKeyboardSetInputHidden(false); }
    void Open(const KeyboardOptions& options, const std::string& text = "") {
        UlmarKeyboardShow(options, text);
        // At the fake engine's 30 frames a second, two refreshes cover one frame, after which the
        // keyboard is open.
        machine.Step(2);
    }
    /// The frame of the field above the keyboard; empty while it is hidden.
    App::Rect GetInputFrame() {
        // When there is a field, it is the last subview of the view.
        const auto& views = controller.GetUlmarView()->GetSubviews();
        return views.empty() || views.back()->hidden ? App::Rect() : views.back()->GetFrame();
    }
    void Tap(App::Point point) { machine.LiftFinger(machine.PressFinger(point)); }
};
} // namespace

TEST_F(KeyboardTest, TakesALineOfText) {
    UlmarKeyboardShow({}, "Bo");
    EXPECT_TRUE(UlmarKeyboardIsActive() && !App::GetFocusedInput()) << "it opens only after the frame";
    machine.Step(2);
    // The keyboard is 216 high and starts at 480 - 216 = 264. The field of 48 sits on it, from
    // 216, and the whole area is 48 + 216 = 264 high.
    EXPECT_EQ(GetInputFrame(), (App::Rect{0, 216, 320, 48}));
    EXPECT_EQ(keyboard->QueryArea(), (App::Rect{0, 216, 320, 264}));
    App::TypeText("b");
    EXPECT_EQ(UlmarKeyboardGetText(), "Bob");
    App::TypeReturn();
    EXPECT_TRUE(UlmarKeyboardIsDone() && !UlmarKeyboardIsActive() && !UlmarKeyboardWasCanceled());
    EXPECT_EQ(UlmarKeyboardGetText(), "Bob");
    EXPECT_TRUE(keyboard->QueryArea().IsEmpty() && GetInputFrame().IsEmpty());
}

TEST_F(KeyboardTest, CancelBringsTheOldTextBack) {
    Open({}, "old");
    App::TypeText(" and new");
    Tap({280, 240}); // "Cancel"
    EXPECT_TRUE(UlmarKeyboardIsDone() && UlmarKeyboardWasCanceled());
    EXPECT_EQ(UlmarKeyboardGetText(), "old");

    Open({}, "next");
    EXPECT_FALSE(UlmarKeyboardIsDone() || UlmarKeyboardWasCanceled());
    // Showing it again while it is open replaces the text without reporting the first input as
    // done.
    Open({}, "instead");
    EXPECT_TRUE(UlmarKeyboardIsActive() && !UlmarKeyboardIsDone());
    EXPECT_EQ(UlmarKeyboardGetText(), "instead");
    // Also hits the field's row, which spans 216 to 264, but further left, on the button that
    // accepts the text.
    Tap({210, 240});
    EXPECT_TRUE(UlmarKeyboardIsDone() && !UlmarKeyboardWasCanceled());
}

TEST_F(KeyboardTest, ManyLinesHaveTheirButtonsOnTheKeyboard) {
    machine.device.model = "iPhone5,1";
    Open({.multiline = true});
    // The buttons take the 48 points above the keyboard, from 216 to 264, so the field of 75 ends
    // at 216 and starts at 141.
    EXPECT_EQ(GetInputFrame(), (App::Rect{0, 216 - 75, 320, 75}));
    // Return adds a line break here instead of closing the keyboard, so only the button can finish
    // the input.
    App::TypeReturn();
    EXPECT_EQ(UlmarKeyboardGetText(), "\n");
    Tap({30, 240});
    EXPECT_TRUE(UlmarKeyboardIsDone());
}

TEST_F(KeyboardTest, TheGameMayHideTheField) {
    UlmarKeyboardSetInputHidden(true);
    Open({});
    EXPECT_TRUE(GetInputFrame().IsEmpty());
    // Only the keyboard counts now, without the 48 of the field.
    EXPECT_EQ(keyboard->QueryArea().height, 216);
    UlmarKeyboardSetInputHidden(false);
    EXPECT_FALSE(GetInputFrame().IsEmpty());
    UlmarKeyboardSetInputHidden(true);
    Open({.type = 4});
    EXPECT_FALSE(GetInputFrame().IsEmpty()) << "a number pad has no return key";
}

TEST_F(KeyboardTest, ClosedBeforeItCameUpItStaysAway) {
    UlmarKeyboardShow({}, "");
    UlmarKeyboardHide();
    machine.Step(2);
    EXPECT_TRUE(UlmarKeyboardIsDone() && !UlmarKeyboardIsActive() && !App::GetFocusedInput());
}

TEST_F(KeyboardTest, FollowsTheWindow) {
    Open({});
    App::GetMainScreen().Resize({400, 600}, 2);
    // 600 - 216 - 48 = 336.
    EXPECT_EQ(GetInputFrame(), (App::Rect{0, 336, 400, 48}));
    machine.keyboardHeight = 0; // a hardware keyboard
    App::GetMainScreen().Resize({400, 500}, 2);
    // With no keyboard on the screen the field sits at the bottom: 500 - 48 = 452.
    EXPECT_EQ(GetInputFrame(), (App::Rect{0, 452, 400, 48}));
    EXPECT_TRUE(UlmarKeyboardIsActive());
}

TEST_F(KeyboardTest, ComesBackAfterTheScreenTurned) {
    Open({}, "text");
    engine.duringFrame = [] { EXPECT_TRUE(UlmarKeyboardIsActive()) << "scripts would take the text for finished"; };
    GetScreenManager().RequestOrientation(kLandscapeLeft);
    machine.Step(4);
    EXPECT_EQ(GetInputFrame().width, 480);
    EXPECT_TRUE(UlmarKeyboardIsActive() && !UlmarKeyboardIsDone());

    engine.duringFrame = [] { // a script closes it while the screen turns
        // The hook removes itself after closing the keyboard, so it acts in one frame only.
        UlmarKeyboardHide();
        FakeEngine::current->duringFrame = nullptr;
    };
    GetScreenManager().RequestOrientation(kPortrait);
    machine.Step(4);
    EXPECT_EQ(App::GetFocusedInput(), nullptr);
    Open({});
    App::GetFocusedInput()->GiveUpFocus(); // the system may take the focus away
    // Losing the focus ends the input, but it doesn't count as done.
    EXPECT_FALSE(UlmarKeyboardIsActive() || UlmarKeyboardIsDone());
}
