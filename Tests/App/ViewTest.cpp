#include "Platform/App/Input/Controls.h"
#include "Platform/App/Input/TextInput.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/Notifications.h"
#include "Platform/App/Services/Alert.h"
#include "Platform/App/Services/LocalGameCenter.h"
#include "Platform/App/Services/Notice.h"
#include "Platform/App/SteppedMachine.h"
#include "Platform/App/ViewController.h"
#include "Platform/App/Window.h"
#include <cmath>
#include <gmock/gmock.h>
#include <numbers>

using namespace App;
using testing::ElementsAre;

namespace {
struct Pad : View {
    using View::View;
    std::vector<std::string> heard;
    std::function<void()> onTouch;
    void TouchesChanged(TouchPhase phase, const TouchEvent& event) override {
        Point at = event.touches.front()->GetLocation(*this);
        heard.push_back(std::to_string(int(phase)) + " " + std::to_string(event.touches.size()) + " " +
                        std::to_string(std::lround(at.x)) + "," + std::to_string(std::lround(at.y)));
        if (onTouch) onTouch();
    }
};

struct ViewTest : testing::Test {
    SteppedMachine machine{{320, 480}, 2};
    Window window{GetMainScreen().GetBounds()};
    ViewTest() {
        window.screen = &GetMainScreen();
        window.Show();
    }
    std::vector<uint8_t> Draw() {
        Canvas canvas(320, 480, 1);
        canvas.DrawViews(window);
        return {canvas.GetPixels().begin(), canvas.GetPixels().end()};
    }
};
} // namespace

TEST_F(ViewTest, TouchesBelongToTheFrontmostViewWhereTheyBegan) {
    Pad back({0, 0, 320, 480}), front({100, 100, 50, 50}), cover({100, 100, 50, 50});
    window.AddSubview(back);
    back.AddSubview(front);
    window.AddSubview(cover);
    cover.touchable = false;
    int finger = machine.PressFinger({110, 120});
    machine.MoveFinger(finger, {10, 20});
    int other = machine.PressFinger({5, 5});
    machine.LiftFinger(finger);
    machine.LiftFinger(other, true);
    EXPECT_THAT(front.heard, ElementsAre("0 1 10,20", "1 1 -90,-80", "3 1 -90,-80"));
    EXPECT_THAT(back.heard, ElementsAre("0 1 5,5", "4 1 5,5"));
}

TEST_F(ViewTest, TurnedViewsHearTouchesInTheirOwnCoordinates) {
    Pad view({0, 0, 100, 50});
    view.SetTransform(AffineTransform::Rotation(std::numbers::pi / 2));
    view.SetCenter({100, 100});
    window.AddSubview(view);
    EXPECT_NEAR(view.GetFrame().height, 100, 1e-9);
    machine.PressFinger({100, 60}); // near its left end, which is now at the top
    EXPECT_THAT(view.heard, ElementsAre("0 1 10,25"));
}

TEST_F(ViewTest, MayBeDestroyedWhileTouched) {
    auto view = std::make_unique<Pad>(Rect{0, 0, 50, 50});
    window.AddSubview(*view);
    int finger = machine.PressFinger({10, 10});
    view.reset();
    machine.MoveFinger(finger, {20, 20});
    machine.LiftFinger(finger);

    view = std::make_unique<Pad>(Rect{0, 0, 50, 50});
    window.AddSubview(*view);
    view->onTouch = [&] { view.reset(); };
    machine.PressFinger({10, 10});
    EXPECT_TRUE(window.GetSubviews().empty());
}

TEST_F(ViewTest, FlexibleViewsFollowTheScreen) {
    View view({10, 10, 300, 460}), fixed({0, 0, 10, 10});
    view.flexible = true;
    window.AddSubview(view);
    window.AddSubview(fixed);
    GetMainScreen().Turn(Orientation::LandscapeRight);
    EXPECT_EQ(view.GetFrame(), (Rect{10, 10, 460, 300}));
    EXPECT_EQ(fixed.GetFrame(), (Rect{0, 0, 10, 10}));
}

TEST_F(ViewTest, TypingGoesIntoTheInputWithTheFocus) {
    TextInput input({0, 0, 100, 30});
    Toolbar accessory({0, 0, 0, 44});
    input.accessory = &accessory;
    window.AddSubview(input);
    TypeText("lost");
    std::vector<std::string> heard;
    for (std::string_view name : {kKeyboardDidShow, kKeyboardWillHide})
        Observe(name, this, [&](const Notification& n) { heard.emplace_back(n.name); });

    machine.LiftFinger(machine.PressFinger({10, 10}));
    EXPECT_EQ(GetFocusedInput(), &input);
    EXPECT_EQ(GetKeyboardFrame(), (Rect{0, 480 - 216 - 44, 320, 216 + 44}));
    EXPECT_EQ(accessory.GetFrame(), (Rect{0, 480 - 216 - 44, 320, 44}));
    machine.Step();
    TypeText("nai\u0308f\u00E9");
    TypeBackspace();
    TypeReturn();
    EXPECT_EQ(input.text, "nai\u0308f");
    int returns = 0;
    input.onReturn = [&] {
        ++returns;
        input.GiveUpFocus();
    };
    TypeReturn();
    TypeText("lost");
    EXPECT_EQ(input.text, "nai\u0308f");
    EXPECT_EQ(returns, 1);
    EXPECT_TRUE(GetKeyboardFrame().IsEmpty());
    EXPECT_THAT(heard, ElementsAre(kKeyboardDidShow, kKeyboardWillHide));
    StopObserving(this);
}

TEST_F(ViewTest, AchievementsAreShownByTheirTitles) {
    const auto draw = [&](const char* id) {
        LocalGameCenter service("");
        service.Authenticate([](const std::string&) {});
        service.ReportAchievement({.id = id, .percentComplete = 40}, [](const std::string&) {});
        ViewController controller;
        service.ShowAchievements(controller);
        const std::vector<uint8_t> picture = Draw();
        ForgetAlerts();
        return picture;
    };
    const std::vector<uint8_t> expected = draw("Rode out the storm");
    const Property storm = {Property::Dictionary{{"id", {"storm"}}, {"title", {"Rode out the storm"}}}};
    machine.bundleInfo = {Property::Dictionary{{"Ulmar_Achievements", {Property::Array{storm}}}}};
    EXPECT_EQ(draw("storm"), expected);
}

TEST_F(ViewTest, CompletedAchievementsAreAnnouncedOneAfterTheOther) {
    Pad game(window.GetBounds());
    window.AddSubview(game);
    LocalGameCenter service("");
    service.Authenticate([](const std::string&) {});
    const auto report = [&](const char* id, double percent, bool showsBanner) {
        service.ReportAchievement({.id = id, .percentComplete = percent, .showsBanner = showsBanner},
                                  [](const std::string& error) { EXPECT_EQ(error, ""); });
    };
    report("storm", 40, true);
    report("quiet", 100, false);
    EXPECT_EQ(window.GetSubviews().size(), 1u);

    const std::vector<uint8_t> before = Draw();
    for (int time = 0; time < 2; ++time) report("storm", 100, true);
    const std::vector<uint8_t> first = Draw();
    report("calm", 100, true);
    EXPECT_NE(first, before);
    EXPECT_EQ(Draw(), first);
    machine.LiftFinger(machine.PressFinger({160, 20}));
    EXPECT_EQ(game.heard.size(), 2u) << "the game goes on below";

    machine.Step(4 * 60);
    EXPECT_NE(Draw(), before);
    EXPECT_NE(Draw(), first);
    machine.Step(3 * 60);
    EXPECT_EQ(Draw(), before);
}

TEST_F(ViewTest, ANoticeIsAsHighAsItsTitleNeeds) {
    ShowNotice("The Lord of the Northern Mountains and Seas", "Achievement completed");
    const std::vector<uint8_t> picture = Draw();
    for (size_t x = 20; x < 300; ++x) // letters that are cut off would be dark here
        EXPECT_EQ(picture[(320 * 9 + x) * 4], 255) << x;
}

TEST_F(ViewTest, TheEndOfALongTextIsSeenWhileItIsTyped) {
    for (const bool multiline : {false, true}) {
        TextInput input({0, 0, 100, multiline ? 60.0 : 30.0});
        input.multiline = multiline;
        window.AddSubview(input);
        input.TakeFocus();
        TypeText("The quick brown fox jumps over the lazy dog");
        const std::vector<uint8_t> before = Draw();
        TypeText("s");
        const std::vector<uint8_t> typed = Draw();
        EXPECT_NE(typed, before) << multiline;
        ComposeText("ni");
        EXPECT_NE(Draw(), typed) << multiline;
    }
}

TEST_F(ViewTest, ATapOnItsCrossEmptiesALineThatIsBeingTyped) {
    TextInput input({0, 0, 200, 30});
    window.AddSubview(input);
    input.text = "Robin";
    const Point start = {20, 10}, cross = {190, 10}, outside = {190, 100};
    const auto slide = [&](Point from, Point to) {
        const int finger = machine.PressFinger(from);
        machine.MoveFinger(finger, to);
        machine.LiftFinger(finger);
        return input.text;
    };
    EXPECT_EQ(slide(cross, cross), "Robin") << "this touch gives it the focus";
    EXPECT_EQ(slide(start, cross), "Robin");
    EXPECT_EQ(slide(cross, outside), "Robin");
    EXPECT_EQ(slide(cross, cross), "");
    EXPECT_TRUE(input.HasFocus());
}

TEST_F(ViewTest, ALongPlaceholderStaysOnItsLine) {
    TextInput input({0, 0, 100, 20});
    window.AddSubview(input);
    input.placeholder = "The fox";
    const std::vector<uint8_t> before = Draw();
    input.placeholder = "The fox jumps";
    EXPECT_NE(Draw(), before) << "the part of the last word that fits is drawn too";
}

TEST_F(ViewTest, AlertsWaitForEachOther) {
    std::string chosen;
    for (const char* name : {"a", "b"})
        ShowAlert("Gems", "Buy some?", {"No", "Yes"},
                  [&, name](int button) { chosen += name + std::to_string(button); });
    EXPECT_EQ(window.GetSubviews().size(), 1u);
    Point yes = {160, (480 - 208) / 2 + 120 + 44 + 20}, no = {160, yes.y - 44};
    machine.LiftFinger(machine.PressFinger({5, 5}));
    machine.LiftFinger(machine.PressFinger(yes));
    machine.LiftFinger(machine.PressFinger(no));
    machine.LiftFinger(machine.PressFinger(no));
    EXPECT_EQ(chosen, "a1b0");
    EXPECT_TRUE(window.GetSubviews().empty());
}

TEST_F(ViewTest, ALongListOfAchievementsHasPages) {
    LocalGameCenter service("");
    service.Authenticate([](const std::string&) {});
    for (int i = 0; i < 20; ++i) // each takes two lines, in the middle of a word
        service.ReportAchievement({.id = std::string(40, 'w') + std::to_string(i)}, [](const std::string&) {});
    ViewController controller;
    service.ShowAchievements(controller);
    int pages = 0;
    while (!window.GetSubviews().empty() && pages < 10) {
        // "More", which comes first, or the last page's "OK"
        const std::vector<View*>& buttons = window.GetSubviews().front()->GetSubviews();
        const Rect last = buttons.back()->GetFrame();
        EXPECT_LE(last.y + last.height, (480 + 320) / 2) << "it must stay on the screen when that is turned";
        machine.LiftFinger(machine.PressFinger(buttons.front()->GetCenter()));
        ++pages;
    }
    EXPECT_EQ(pages, 4);
}

TEST(Notifications, HandlersMayAddAndRemoveObservers) {
    std::string heard;
    int first, second, late;
    Observe("a", &first, [&](const Notification&) {
        heard += '1';
        StopObserving(&first);
        StopObserving(&second);
        Observe("a", &late, [&](const Notification&) { heard += '3'; });
    });
    Observe("a", &second, [&](const Notification&) { heard += '2'; });
    PostNotification("a");
    PostNotification("b");
    PostNotification("a");
    StopObserving(&late);
    PostNotification("a");
    EXPECT_EQ(heard, "13");
}

namespace {
struct Lasting {
    Lasting() {
        Observe(kKeyboardDidShow, this, [](const Notification&) {});
    }
    ~Lasting() {
        StopObserving(this);
        RunOnMainThread([] {});
    }
};
std::unique_ptr<Lasting> s_Lasting;
} // namespace

TEST(Notifications, ObserversMayLastUntilTheProcessHasEnded) {
    const auto quit = [] {
        s_Lasting = std::make_unique<Lasting>();
        exit(0);
    };
    EXPECT_EXIT(quit(), testing::ExitedWithCode(0), "");
}
