/*
 * Checks the controls that hold a value: toggles in a group, sliders and scrollbars. Taps, drags
 * and setters change the value, and the tests compare it with what listeners were told and with
 * where the fill or handle ends up. For groups they also cover listeners that change toggles
 * during a change, and choices made while the group is hidden.
 */
#include "ScriptApi/UI/Controls/Button.h"
#include "ScriptApi/UI/Controls/ScrollRect.h"
#include "ScriptApi/UI/Controls/Slider.h"
#include "ScriptApi/UI/Controls/ToggleGroup.h"
#include "Tests/UI/ControlsTest.h"

namespace UlmarEngine::UI {

TEST_F(Controls, AToggleGroupKeepsOneOn) {
    const auto group = world.Add<ToggleGroup>({});
    List<Ref<Toggle>> toggles;
    for (int i = 0; i < 3; ++i) {
        const auto toggle = Add<Toggle>({float(i * 50), 0, 40, 40});
        toggle->graphic = world.AddImage({10, 10, 20, 20}, Color::red(), toggle);
        toggle->SetGroup(group);
        toggle->onValueChanged->AddListener(
            [i](bool on) { g_Heard.push_back(std::to_string(i) + (on ? " on" : " off")); });
        toggles.Add(toggle);
    }
    world.RunFrames();
    TakeHeard();
    // The third tap hits the toggle that is already on: the group forbids switching it off, yet
    // its listener hears "1 on" again.
    for (float x : {20, 70, 70}) world.Tap({x, 20});
    world.RunFrames(7);
    EXPECT_THAT(TakeHeard(), ElementsAre("0 on", "0 off", "1 on", "1 on"));
    EXPECT_EQ(world.GetColorAt({20, 20}), kWhite);
    EXPECT_EQ(world.GetColorAt({70, 20}), kRed);

    // Changes the group's list during its loop.
    toggles[1]->onValueChanged->AddListener([&](bool) { toggles[0]->SetEnabled(false); });
    toggles[2]->SetIsOn(true);
    EXPECT_THAT(TakeHeard(), ElementsAre("1 off", "2 on"));
    EXPECT_EQ(*group->ActiveToggles().begin(), toggles[2]);
    group->SetAllTogglesOff();
    EXPECT_FALSE(group->AnyTogglesOn() || group->allowSwitchOff());
    // The listener above has disabled toggle 0, so the group no longer counts it as a member and
    // refuses it.
    EXPECT_THROW(group->NotifyToggleOn(toggles[0]), ArgumentException);
}

TEST_F(Controls, AListenerMayRefuseAToggleOfAGroup) {
    const auto group = world.Add<ToggleGroup>({});
    const auto open = Add<Toggle>({0, 0, 40, 40}), locked = Add<Toggle>({50, 0, 40, 40});
    for (const Ref<Toggle>& toggle : {open, locked}) toggle->SetGroup(group);
    bool goesBack = false;
    locked->onValueChanged->AddListener([&](bool on) {
        if (on) locked->SetIsOn(false);
        if (on && goesBack) open->SetIsOn(true);
    });
    world.RunFrames();
    world.Tap({70, 20});
    EXPECT_TRUE(locked->isOn()) << "the group has no other one that is on";
    goesBack = true;
    // The first pass taps locked while it is on, the second while it is off; in both, the
    // listener's choice of open has to stand.
    for (int i = 0; i < 2; ++i) {
        world.Tap({70, 20});
        EXPECT_TRUE(open->isOn() && !locked->isOn());
    }
}

TEST_F(Controls, AToggleGroupKeepsTheChoiceThatWasMadeWhileItWasHidden) {
    const auto group = world.Add<ToggleGroup>({});
    List<Ref<Toggle>> toggles;
    for (int i = 0; i < 3; ++i) {
        toggles.Add(world.Add<Toggle>({}, group));
        toggles.back()->graphic = world.AddImage({}, Color::white(), toggles.back());
        toggles.back()->SetGroup(group);
    }
    for (int choice : {1, 0, 2}) { // the one before is enabled earlier or later
        group->gameObject()->SetActive(false);
        toggles[choice]->SetIsOn(true);
        group->gameObject()->SetActive(true);
        for (int i = 0; i < 3; ++i) {
            EXPECT_EQ(toggles[i]->isOn(), i == choice) << i;
            // No frame runs after the group is shown, so the graphics must have their final alpha,
            // 1 or 0, without a fade.
            EXPECT_EQ(toggles[i]->graphic->canvasRenderer()->GetColor().a, i == choice) << i;
        }
    }
    group->gameObject()->SetActive(false);
    for (int choice : {1, 2}) toggles[choice]->SetIsOn(true); // the last one was still on
    group->gameObject()->SetActive(true);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(toggles[i]->isOn(), i == 2) << i;
}

TEST_F(Controls, ASliderJumpsDragsFromWhereItWasGrabbedAndSteps) {
    const auto slider = AddWithHandle<Slider>(20);
    const auto fill = world.AddRect({0, 0, 0, 0}, slider);
    slider->SetFillRect(fill);
    slider->SetMaxValue(10);
    float told = -1;
    slider->onValueChanged()->AddListener([&](float value) { told = value; });
    world.Tap({150, 110});
    EXPECT_FLOAT_EQ(told, 5);
    // Pressing 8 units right of the handle's centre at 150 moves nothing. The drag of 2 units then
    // adds 2 / 100 * 10 = 0.2, giving 5.2; a jump to the pointer would give 6.
    const int finger = world.PressFinger({158, 110});
    EXPECT_FLOAT_EQ(slider->value(), 5);
    world.MoveFinger(finger, {160, 110});
    world.LiftFinger(finger);
    EXPECT_FLOAT_EQ(told, 5.2f);
    EXPECT_EQ(GetWorldRect(fill), (Rect{100, 100, 52, 20}));

    slider->SetWholeNumbers(true);
    slider->SetValue(2.5f);
    EXPECT_EQ(told, 3);
    // The bar spans x 100 to 200 and now fills from the right, so 3 of 10 covers 170 to 200. A
    // move to the left therefore raises the value, although a button lies on that side.
    slider->SetDirection(Direction::RightToLeft, true);
    EXPECT_EQ(GetWorldRect(fill), (Rect{170, 100, 30, 20}));
    const auto beside = Add<Button>({0, 100, 20, 20}), above = Add<Button>({140, 200, 20, 20});
    Move(slider, MoveDirection::Left);
    EXPECT_EQ(told, 4);
    Move(slider, MoveDirection::Up);
    EXPECT_EQ(Selected(), above->gameObject());

    slider->SetDirection(Direction::BottomToTop, true);
    EXPECT_EQ(GetWorldRect(fill), (Rect{140, 60, 20, 40}));
    // Minimum and maximum are now both 10; the empty range has to give 0 and not a division by
    // zero.
    slider->SetMinValue(10);
    EXPECT_EQ(slider->normalizedValue(), 0);
}

TEST_F(Controls, ASliderFollowsTheFingerOnATurningPage) {
    const auto page = world.AddRect({0, 0, 400, 300});
    const auto slider = Add<Slider>({300, 0, 100, 20}, page);
    slider->SetHandleRect(RectOf(world.AddImage({0, 0, 0, 0}, Color::red(), slider)));
    page->SetLocalScale(Vector3::one() * 8); // as on a large screen
    page->SetEulerAngles({0, 60, 0});
    // The point 25 units right of the centre of a slider 100 wide stands for 0.5 + 25 / 100 =
    // 0.75. The page is then shifted until that point lies under place, where the tap goes.
    const Vector2 place{200, 150}, before = slider->transform()->TransformPoint(25, 0, 0);
    page->SetAnchoredPosition(page->anchoredPosition() + place - before);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt(place), kWhite);
    world.Tap(place);
    EXPECT_NEAR(slider->value(), 0.75f, 0.001f);
}

TEST_F(Controls, AScrollbarPagesTowardsThePointerEitherWay) {
    const auto bar = AddWithHandle<Scrollbar>(0);
    for (Direction direction : {Direction::LeftToRight, Direction::RightToLeft}) {
        bar->SetDirection(direction);
        // Both directions start with the handle at the left end, since value 1 of RightToLeft lies
        // there.
        bar->SetValue(direction == Direction::LeftToRight ? 0 : 1);
        const int finger = world.PressFinger({175, 110});
        world.RunFrames(8);
        const Rect handle = GetWorldRect(bar->handleRect());
        EXPECT_TRUE(handle.Contains({175, 110})) << handle.x;
        world.MoveFinger(finger, {165, 110}); // grabs the handle
        world.MoveFinger(finger, {0, 110});
        world.LiftFinger(finger);
        EXPECT_EQ(GetWorldRect(bar->handleRect()), (Rect{100, 100, 20, 20}));
    }

    bar->SetSize(0.01f);
    world.PressFinger({195, 110});
    // Disabling with the finger still down has to end the paging, so the value stays put.
    bar->SetEnabled(false);
    const float value = bar->value();
    world.RunFrames(3);
    EXPECT_EQ(bar->value(), value);
    bar->SetNumberOfSteps(5);
    // Five steps allow 0, 0.25, 0.5, 0.75 and 1, and 0.3 is nearest to 0.25.
    bar->SetValue(0.3f);
    EXPECT_EQ(bar->value(), 0.25f);
}

} // namespace UlmarEngine::UI
