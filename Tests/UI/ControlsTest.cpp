#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Packer/StoredCalls.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/UI/Controls/Button.h"
#include "ScriptApi/UI/Controls/ScrollRect.h"
#include "ScriptApi/UI/Controls/Slider.h"
#include "ScriptApi/UI/Controls/ToggleGroup.h"
#include "ScriptApi/UI/Effects/Shadow.h"
#include "ScriptApi/UI/Layout/AspectRatioFitter.h"
#include "ScriptApi/UI/Layout/ContentSizeFitter.h"
#include "ScriptApi/UI/Layout/GridLayoutGroup.h"
#include "ScriptApi/UI/Layout/LayoutElement.h"
#include "ScriptApi/UI/Layout/VerticalLayoutGroup.h"
#include "ScriptApi/UI/Mask.h"
#include "Tests/UI/Helpers.h"

namespace UlmarEngine::UI {

using Direction = Slider::Direction;
using EventSystems::MoveDirection;

namespace {
struct Controls : testing::Test {
    CanvasWorld world;

    template <class T> Ref<T> Add(const Rect& rect, const Ref<Component>& parent = nullptr) {
        return AddTo<T>(world.AddImage(rect, Color::white(), parent));
    }
    /// Adds a slider or scroll bar from x = 100 to 200.
    template <class T> Ref<T> AddWithHandle(float handleWidth) {
        const auto control = Add<T>({100, 100, 100, 20});
        const auto handle = RectOf(world.AddImage({0, 0, 0, 0}, Color::red(), control));
        handle->SetSizeDelta({handleWidth, 0});
        control->SetHandleRect(handle);
        world.RunFrames();
        return control;
    }
    void Move(const Ref<Selectable>& from, MoveDirection direction) {
        const auto data = New<AxisEventData>(world.eventSystem);
        data->moveDir = direction;
        from->OnMove(data);
    }
    Ref<GameObject> Selected() { return world.eventSystem->currentSelectedGameObject(); }
};

/// A window's script, which is enabled before what the window holds.
class Opener : public ScriptBehaviour {
public:
    static void Describe(Description<Opener>& type) {
        type.Class<ScriptBehaviour>("Test.Opener");
        type.Method("OnEnable", &Opener::OnEnable);
    }
    std::function<void()> onOpen;

private:
    void OnEnable() {
        if (onOpen) onOpen();
    }
};

/// A scroll view of 200 by 200 units that shows the top of a content of 200 by 1000.
struct Scrolling : Controls {
    Ref<ScrollRect> view = Add<ScrollRect>({0, 0, 200, 200});
    Ref<RectTransform> content = world.AddRect({0, -800, 200, 1000}, view);
    Scrolling() {
        view->SetContent(content);
        view->SetHorizontal(false);
        world.RunFrames();
    }
    float Scrolled() { return GetWorldRect(content).yMax() - 200; }
};
} // namespace

TEST_F(Controls, AButtonShowsItsStateAndClicksOnlyWhenReleasedOnIt) {
    const auto group = world.Add<CanvasGroup>({0, 0, 100, 100});
    const auto button = Add<Button>({0, 0, 100, 100}, group);
    int clicks = 0;
    button->onClick()->AddListener([&] { ++clicks; });
    auto shade = [&] { return world.RunFrames(7), int(world.GetColorAt({50, 50}) & 0xFF); };
    EXPECT_EQ(shade(), 255);
    const int finger = world.PressFinger({50, 50});
    EXPECT_EQ(shade(), 200);
    world.MoveFinger(finger, {150, 50});
    EXPECT_EQ(shade(), 245);
    world.LiftFinger(finger);
    EXPECT_EQ(clicks, 0);
    world.Tap({50, 50});
    button->OnSubmit(nullptr);
    EXPECT_EQ(clicks, 2);
    world.RunFrames(7);
    EXPECT_EQ(shade(), 245);

    button->OnSubmit(nullptr);
    WriteFields(group, {{"m_Interactable", false}});
    world.RunFrames(7);
    EXPECT_NEAR(shade(), 100, 1) << "the button should look disabled when the fade of the submit ends";
    world.Tap({50, 50});
    EXPECT_EQ(clicks, 3);
    button->SetEnabled(false);
    EXPECT_EQ(button->targetGraphic()->canvasRenderer()->GetColor(), Color::white());
}

TEST_F(Controls, ShowsTheColoursAndTheGraphicThatAScriptGivesIt) {
    const Ref<Button> button = Add<Button>({0, 0, 50, 50});
    const Ref<Image> other = world.AddImage({100, 0, 50, 50});
    ColorBlock colors = button->colors();
    colors.normalColor = Color::red();
    colors.highlightedColor = Color::green();
    colors.fadeDuration = 0;
    button->SetColors(colors);
    world.RunFrames(2);
    EXPECT_EQ(world.GetColorAt({25, 25}), kRed);
    button->Select();
    EXPECT_EQ(Selected(), button->gameObject());
    world.RunFrames(2);
    EXPECT_EQ(world.GetColorAt({25, 25}), kGreen);
    EXPECT_EQ(world.GetColorAt({125, 25}), kWhite);
    button->SetTargetGraphic(other);
    world.RunFrames(2);
    EXPECT_EQ(world.GetColorAt({125, 25}), kGreen);
}

TEST_F(Controls, ShowThatTheyAreSelectedEachTimeTheirWindowOpens) {
    const Ref<RectTransform> window = world.AddRect({0, 0, 100, 100});
    const Ref<Button> button = Add<Button>({0, 0, 50, 50}, window);
    for (int opening = 0; opening < 2; ++opening) {
        window->gameObject()->SetActive(true);
        button->Select();
        EXPECT_TRUE(button->hasSelection);
        window->gameObject()->SetActive(false);
    }
}

TEST_F(Controls, ShowThatTheyWereSelectedBeforeTheirWindowHadOpened) {
    const Ref<RectTransform> window = world.AddRect({0, 0, 100, 100});
    const Ref<Button> button = Add<Button>({0, 0, 50, 50}, window);
    for (int opening = 0; opening < 3; ++opening) {
        window->gameObject()->SetActive(false);
        if (opening < 2) button->Select();
        window->gameObject()->SetActive(true);
        world.RunFrames();
        EXPECT_EQ(button->hasSelection, opening < 2);
    }
    window->gameObject()->SetActive(false);
    AddTo<Opener>(window)->onOpen = [&] { button->Select(); };
    window->gameObject()->SetActive(true);
    world.RunFrames();
    EXPECT_TRUE(button->hasSelection);
}

TEST_F(Controls, AButtonSwapsSpritesAndMayDestroyItself) {
    const auto button = Add<Button>({0, 0, 100, 100});
    const auto pressed = PackSlicedSprite(MakeTexture(2, 2, [](int, int) { return Color::red(); }), {});
    button->SetTransition(Selectable::Transition::SpriteSwap);
    button->SetSpriteState({nullptr, pressed, nullptr});
    button->onClick()->AddListener([&] { Object::DestroyImmediate(button->gameObject()); });
    world.RunFrames();
    const int finger = world.PressFinger({50, 50});
    EXPECT_EQ(world.GetColorAt({50, 50}), kRed);
    world.LiftFinger(finger);
    EXPECT_EQ(world.GetColorAt({50, 50}), kBlack);
    EXPECT_THAT(Selectable::allSelectables(), IsEmpty());

    const auto submitted = Add<Button>({});
    submitted->onClick()->AddListener([&] { Object::DestroyImmediate(submitted); });
    submitted->OnSubmit(nullptr);
}

TEST_F(Controls, FollowTheCanvasGroupsAboveThem) {
    const auto locked = world.Add<CanvasGroup>({0, 0, 100, 100});
    WriteFields(locked, {{"m_Interactable", false}});
    const auto button = Add<Button>({0, 0, 50, 50}, locked);
    EXPECT_FALSE(button->IsInteractable());

    button->transform()->SetParent(world.root);
    EXPECT_TRUE(button->IsInteractable());
    button->transform()->SetParent(locked->transform());
    EXPECT_FALSE(button->IsInteractable());

    Object::DestroyImmediate(locked);
    world.RunFrames(10);
    EXPECT_TRUE(button->IsInteractable());
    EXPECT_EQ(world.GetColorAt({25, 25}), kWhite);
}

TEST_F(Controls, KeysFindTheNearestStraightestNeighbour) {
    const auto start = Add<Button>({100, 100, 20, 20}), straight = Add<Button>({200, 100, 20, 20});
    const auto aside = Add<Button>({130, 200, 20, 20}), near = Add<Button>({140, 100, 20, 20});
    EXPECT_EQ(start->FindSelectableOnRight(), near);
    near->SetInteractable(false);
    EXPECT_EQ(start->FindSelectableOnRight(), straight);
    EXPECT_EQ(start->FindSelectableOnLeft(), nullptr);
    Move(start, MoveDirection::Up);
    EXPECT_EQ(Selected(), aside->gameObject());
    const auto window = world.AddRect({140, 100, 20, 20});
    const auto inWindow = Add<Button>({0, 0, 20, 20}, window);
    EXPECT_EQ(start->FindSelectableOnRight(), inWindow);
    window->SetLocalScale(Vector3::zero());
    EXPECT_EQ(start->FindSelectableOnRight(), straight) << "the window is closed";
    window->SetLocalScale(Vector3::one());
    AddTo<Canvas>(window)->SetEnabled(false);
    EXPECT_EQ(start->FindSelectableOnRight(), straight) << "the window isn't drawn";

    start->SetNavigation({Navigation::Mode::Horizontal, {}, {}, {}, {}});
    EXPECT_EQ(start->FindSelectableOnUp(), nullptr);
    start->SetNavigation({Navigation::Mode::Explicit, {}, {}, straight, {}});
    Move(start, MoveDirection::Left);
    EXPECT_EQ(Selected(), straight->gameObject());
}

TEST_F(Controls, KeysFindNeighboursOnOtherCanvasesWhereTheyAreSeen) {
    const auto onScreen = Add<Button>({100, 100, 20, 20});
    const auto inWorld = Add<Button>({50, 100, 20, 20}, world.AddCanvas(RenderMode::WorldSpace));
    EXPECT_EQ(onScreen->FindSelectableOnLeft(), nullptr) << "a terminal that the menu lies over";
    world.camera->transform()->SetPosition({-5000, 0, 0});
    const auto inView = Add<Button>({300, 100, 20, 20}, world.AddCanvas(RenderMode::ScreenSpaceCamera));
    world.RunFrames();
    EXPECT_EQ(onScreen->FindSelectableOnRight(), inView);
    EXPECT_EQ(onScreen->FindSelectableOnLeft(), nullptr);
    EXPECT_EQ(inView->FindSelectableOnLeft(), onScreen);

    const auto panel = Add<Button>({0, 0, 20, 20}, world.AddCanvas(RenderMode::WorldSpace));
    panel->transform()->SetPosition(inView->transform()->position() + Vector3{0, 50, 0});
    EXPECT_EQ(inView->FindSelectableOnUp(), panel) << "both stand in the world";
}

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
    EXPECT_THROW(group->NotifyToggleOn(toggles[0]), ArgumentException);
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
    const int finger = world.PressFinger({158, 110});
    EXPECT_FLOAT_EQ(slider->value(), 5);
    world.MoveFinger(finger, {160, 110});
    world.LiftFinger(finger);
    EXPECT_FLOAT_EQ(told, 5.2f);
    EXPECT_EQ(GetWorldRect(fill), (Rect{100, 100, 52, 20}));

    slider->SetWholeNumbers(true);
    slider->SetValue(2.5f);
    EXPECT_EQ(told, 3);
    slider->SetDirection(Direction::RightToLeft, true);
    EXPECT_EQ(GetWorldRect(fill), (Rect{170, 100, 30, 20}));
    const auto beside = Add<Button>({0, 100, 20, 20}), above = Add<Button>({140, 200, 20, 20});
    Move(slider, MoveDirection::Left);
    EXPECT_EQ(told, 4);
    Move(slider, MoveDirection::Up);
    EXPECT_EQ(Selected(), above->gameObject());

    slider->SetDirection(Direction::BottomToTop, true);
    EXPECT_EQ(GetWorldRect(fill), (Rect{140, 60, 20, 40}));
    slider->SetMinValue(10);
    EXPECT_EQ(slider->normalizedValue(), 0);
}

TEST_F(Controls, ASliderFollowsTheFingerOnATurningPage) {
    const auto page = world.AddRect({0, 0, 400, 300});
    const auto slider = Add<Slider>({300, 0, 100, 20}, page);
    slider->SetHandleRect(RectOf(world.AddImage({0, 0, 0, 0}, Color::red(), slider)));
    page->SetLocalScale(Vector3::one() * 8); // as on a large screen
    page->SetEulerAngles({0, 60, 0});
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
    bar->SetEnabled(false);
    const float value = bar->value();
    world.RunFrames(3);
    EXPECT_EQ(bar->value(), value);
    bar->SetNumberOfSteps(5);
    bar->SetValue(0.3f);
    EXPECT_EQ(bar->value(), 0.25f);
}

TEST_F(Scrolling, StretchesPastTheEdgeAndSpringsBack) {
    const int finger = world.PressFinger({100, 190});
    world.MoveFinger(finger, {100, 180});
    world.MoveFinger(finger, {150, 80});
    EXPECT_NEAR(Scrolled(), -43.1f, 0.1f);
    EXPECT_EQ(GetWorldRect(content).x, 0);
    world.RunFrames(2, 0); // frames in which no time passes
    world.LiftFinger(finger);
    world.RunFrames(2, 0);
    world.RunFrames(60);
    EXPECT_NEAR(Scrolled(), 0, 0.1f);

    view->SetMovementType(ScrollRect::MovementType::Clamped);
    const int second = world.PressFinger({100, 190});
    for (float y : {180, 80}) world.MoveFinger(second, {100, y});
    EXPECT_NEAR(Scrolled(), 0, 0.01f);
}

TEST_F(Scrolling, GlidesAndUpdatesItsScrollbarAndListeners) {
    const auto bar = AddWithHandle<Scrollbar>(0);
    RectOf(bar)->SetAnchoredPosition({300, 250});
    view->SetVerticalScrollbar(bar);
    int changes = 0;
    view->onValueChanged()->AddListener([&](Vector2) { ++changes; });
    const int finger = world.PressFinger({100, 10});
    for (int step = 1; step <= 20; ++step) world.MoveFinger(finger, {100, float(10 + 6 * step)});
    EXPECT_NEAR(view->velocity().y, 300, 10);
    world.LiftFinger(finger);
    const float speed = view->velocity().y;
    world.RunFrames(50);
    EXPECT_NEAR(view->velocity().y, speed * 0.135f, 0.1f);
    world.RunFrames(120);
    EXPECT_THAT(view->velocity(), IsAt(0, 0));
    EXPECT_NEAR(Scrolled(), 114 + 145, 5);
    EXPECT_NEAR(bar->value(), 1 - Scrolled() / 800, 0.001f);
    EXPECT_FLOAT_EQ(bar->size(), 0.2f);

    changes = 0;
    bar->SetValue(0);
    world.RunFrames(3);
    EXPECT_EQ(Scrolled(), 800);
    EXPECT_EQ(changes, 1);
}

TEST_F(Scrolling, AScriptCanSetItsPositionAndReplaceItsScrollbar) {
    Ref<Scrollbar> bars[2];
    for (Ref<Scrollbar>& bar : bars) {
        bar = AddWithHandle<Scrollbar>(0);
        view->SetVerticalScrollbar(bar);
    }
    bars[0]->SetValue(0);
    EXPECT_EQ(Scrolled(), 0);
    bars[1]->SetValue(0.5f);
    EXPECT_EQ(Scrolled(), 400);

    view->SetVelocity({0, 100});
    view->SetNormalizedPosition({0, 0.25f});
    world.RunFrames(3);
    EXPECT_EQ(Scrolled(), 600) << "setting the position should stop the content from gliding";
    EXPECT_THAT(view->normalizedPosition(), IsAt(0, 0.25f));
    EXPECT_FLOAT_EQ(bars[1]->value(), 0.25f);

    view->SetVelocity({0, 100});
    world.RunFrames(5);
    const float glided = Scrolled();
    EXPECT_NEAR(glided, 609, 1.5f);
    view->StopMovement();
    world.RunFrames(5);
    EXPECT_EQ(Scrolled(), glided);
}

TEST_F(Scrolling, StaysWhereItIsWhenTheScreenIsTurned) {
    AddTo<GridLayoutGroup>(content)->SetCellSize({50, 50});
    AddTo<ContentSizeFitter>(content)->SetVerticalFit(ContentSizeFitter::FitMode::PreferredSize);
    for (int i = 0; i < 40; ++i) world.AddRect({}, content);
    content->SetAnchorMin({0, 1});
    content->SetAnchorMax({1, 1});
    content->SetPivot({0, 1});
    content->SetSizeDelta({0, 0});
    world.RunFrames(60);
    view->SetVerticalNormalizedPosition(0);
    RectOf(view)->SetSizeDelta({100, 600});
    world.RunFrames(60);
    EXPECT_EQ(content->anchoredPosition().y, 300);
}

TEST_F(Scrolling, StaysWhereItIsWhileItsWindowGrowsFromNothing) {
    content->SetAnchoredPosition(content->anchoredPosition() + Vector2(0, 100));
    for (int scale : {0, 1}) {
        view->transform()->SetLocalScale(Vector3::one() * float(scale));
        world.RunFrames(30);
    }
    EXPECT_NEAR(Scrolled(), 100, 0.1f);
}

TEST_F(Scrolling, OpensWhereAScriptScrollsItAfterRowsWereAddedToItsClosedWindow) {
    AddTo<VerticalLayoutGroup>(content);
    AddTo<ContentSizeFitter>(content)->SetVerticalFit(ContentSizeFitter::FitMode::PreferredSize);
    const auto addRows = [&](int count) {
        while (count--) AddTo<LayoutElement>(world.AddRect({}, content))->SetPreferredHeight(100);
    };
    addRows(5);
    world.RunFrames();
    const auto reopen = [&] {
        view->gameObject()->SetActive(true);
        world.RunFrames();
        EXPECT_EQ(GetWorldRect(content).y, 0);
        view->gameObject()->SetActive(false);
        addRows(5);
    };
    view->gameObject()->SetActive(false);
    addRows(5);
    view->SetVerticalNormalizedPosition(0);
    reopen();
    AddTo<Opener>(view)->onOpen = [&] { view->SetVerticalNormalizedPosition(0); };
    reopen();
    EXPECT_EQ(content->rect().height, 1500);
    view->gameObject()->SetActive(true);
    Canvas::ForceUpdateCanvases(); // all that is left of the frame if a LateUpdate opens the window
    EXPECT_EQ(GetWorldRect(content).y, 0);
}

TEST_F(Scrolling, ContentThatHasShrunkFillsTheViewAgain) {
    const auto bar = AddWithHandle<Scrollbar>(0);
    view->SetVerticalScrollbar(bar);
    content->SetPivot({0.5f, 1});
    for (const auto type : {ScrollRect::MovementType::Elastic, ScrollRect::MovementType::Clamped})
        for (const float position : {0.0f, 0.25f}) {
            view->SetMovementType(type);
            content->SetSizeDelta({200, 1000});
            world.RunFrames();
            view->SetVerticalNormalizedPosition(position);
            world.RunFrames();
            content->SetSizeDelta({200, 400});
            world.RunFrames(60);
            EXPECT_NEAR(GetWorldRect(content).y, 0, 0.1f) << "it should end where the view ends";
            EXPECT_NEAR(bar->size(), 0.5f, 0.001f) << position;
        }
}

TEST_F(Scrolling, FollowsOneFingerUntilItIsLiftedAndThenTheOther) {
    view->SetInertia(false);
    const int first = world.PressFinger({100, 20}), second = world.PressFinger({100, 90});
    world.MoveFinger(first, {100, 30});
    world.MoveFinger(second, {100, 100});
    world.MoveFinger(first, {100, 50});
    EXPECT_NEAR(Scrolled(), 20, 0.1f);
    world.MoveFinger(second, {100, 150});
    EXPECT_NEAR(Scrolled(), 20, 0.1f);
    world.LiftFinger(first);
    for (float y : {160, 165}) world.MoveFinger(second, {100, y});
    EXPECT_NEAR(Scrolled(), 25, 0.1f);
}

TEST_F(Scrolling, BothWheelDirectionsScrollAndDisablingEndsADrag) {
    const auto wheel = New<PointerEventData>(world.eventSystem);
    view->SetScrollSensitivity(10);
    for (Vector2 steps : {Vector2{0, -2}, {3, 1}}) {
        wheel->scrollDelta = steps;
        view->OnScroll(wheel);
    }
    EXPECT_EQ(Scrolled(), 50);

    const int finger = world.PressFinger({100, 190});
    for (float y : {180, 20}) world.MoveFinger(finger, {100, y});
    view->SetEnabled(false);
    world.LiftFinger(finger);
    view->SetEnabled(true);
    world.RunFrames(60);
    EXPECT_NEAR(Scrolled(), 0, 0.1f);

    content->SetPivot({0, 1});
    content->SetSizeDelta({50, 50}); // smaller than the view, so aligned by its pivot
    world.RunFrames(80);
    EXPECT_NEAR(Scrolled(), 0, 0.1f);
    Object::DestroyImmediate(content->gameObject());
    view->SetVerticalNormalizedPosition(1);
    world.Tap({100, 100});
}

TEST(AnimatedControls, TriggerClipsThatResizeAndFadeThem) {
    auto pack = [](const Ref<RectTransform>& canvas) {
        auto state = [](const char* name, float width, float alpha) -> StatePlan {
            constexpr int kRectTransform = 224, kCanvasGroup = 225;
            MuscleClipBuilder clip;
            clip.Float("", kRectTransform, "m_SizeDelta.x", LinearCurve<float>({{0, width}, {1, width}}));
            clip.Float("", kCanvasGroup, "m_Alpha", LinearCurve<float>({{0, alpha}, {1, alpha}}));
            return {name, Play(MakeAnimatorClip(name, clip))};
        };
        ControllerPlan plan{.layers = {{.states = {state("Normal", 50, 1), state("Highlighted", 70, 1),
                                                   state("Pressed", 90, 1), state("Disabled", 50, 0)}}}};
        for (const StatePlan& each : plan.layers[0].states) {
            plan.parameters.push_back(TriggerParameter(each.name));
            plan.layers[0].anyStateTransitions.push_back({.to = each.name, .conditions = {If(each.name)}});
        }
        const auto place = PlaceRect(canvas, "Button", RectPlace::Pinned({0, 0}, {0, 0}, {50, 50}));
        AddComponent(place, "CanvasGroup");
        AddComponent(place, "Animator", {{"m_Controller", MakeController("Looks", plan)}});
        AddTo<Button>(AddTo<Image>(place))->SetTransition(Selectable::Transition::Animation);
    };
    CanvasWorld world({.pack = pack});
    auto width = [&] {
        world.RunFrames(3);
        int x = 0;
        while (world.GetColorAt({float(x), 5}) == kWhite) ++x;
        return x;
    };
    EXPECT_EQ(width(), 50);
    const int finger = world.PressFinger({5, 5});
    EXPECT_EQ(width(), 90);
    world.LiftFinger(finger);
    EXPECT_EQ(width(), 70);
    Selectable::allSelectables()[0]->SetInteractable(false);
    EXPECT_EQ(width(), 0);
}

TEST(AnimatedControls, ShowTheValuesThatCurvesGiveThem) {
    auto pack = [](const Ref<RectTransform>& canvas) {
        auto animate = [](const auto& control, const char* field, float value) {
            const PackedObject clip =
                LegacyClipBuilder(AnimationWrapMode::Loop)
                    .Float("", control->GetType(), field, LinearCurve<float>({{0, 0}, {0.02f, value}, {1, value}}))
                    .Build(field);
            AddComponent(control->transform(), "Animation", {{"m_Animation", clip}, {"m_Animations", {clip}}});
        };
        const auto slider = AddTo<Slider>(PlaceRect(canvas, "Slider", RectPlace::Pinned({0, 0}, {0, 0}, {100, 20})));
        slider->SetFillRect(
            RectOf(AddTo<Image>(PlaceRect(slider->transform(), "Fill", {.sizeDelta = {}}))->transform()));
        animate(slider, "m_Value", 0.5f);
        const auto toggle = AddTo<Toggle>(PlaceRect(canvas, "Toggle", RectPlace::Pinned({0, 0}, {0, 30}, {20, 20})));
        toggle->graphic = AddTo<Image>(PlaceRect(toggle->transform(), "Mark", RectPlace::Inset()));
        animate(toggle, "m_IsOn", 1);
        const auto fitter = AddTo<AspectRatioFitter>(
            AddTo<Image>(PlaceRect(canvas, "Picture", RectPlace::Pinned({0, 0}, {0, 60}, {20, 20}))));
        fitter->SetAspectMode(AspectRatioFitter::AspectMode::HeightControlsWidth);
        animate(fitter, "m_AspectRatio", 3);
        const auto shadow =
            AddTo<Shadow>(AddTo<Image>(PlaceRect(canvas, "Lit", RectPlace::Pinned({0, 0}, {150, 0}, {20, 20}))));
        shadow->SetEffectColor(Color::white());
        animate(shadow, "m_EffectDistance.x", 30);
        const auto mask =
            AddTo<Mask>(AddTo<Image>(PlaceRect(canvas, "Hole", RectPlace::Pinned({0, 0}, {150, 30}, {20, 20}))));
        mask->SetShowMaskGraphic(false);
        animate(mask, "m_ShowMaskGraphic", 1);
    };
    CanvasWorld world({.pack = pack});
    world.RunFrames(3);
    EXPECT_EQ(world.GetColorAt({45, 10}), kWhite);
    EXPECT_EQ(world.GetColorAt({55, 10}), kBlack);
    EXPECT_EQ(world.GetColorAt({10, 40}), kWhite);
    EXPECT_EQ(world.GetColorAt({55, 70}), kWhite);
    EXPECT_EQ(world.GetColorAt({190, 10}), kWhite);
    EXPECT_EQ(world.GetColorAt({160, 40}), kWhite);
}

TEST(StoredControls, WorkFromPackedFilesAsCopiesAndAfterALevelChange) {
    auto pack = [](const Ref<RectTransform>& canvas) {
        const auto panel = PlaceRect(canvas, "Panel", RectPlace::Pinned({0, 0}, {0, 0}, {100, 100}));
        AddTo<VerticalLayoutGroup>(panel)->SetPadding(New<RectOffset>(10, 10, 0, 0));
        const auto lamp = AddTo<Image>(PlaceRect(panel, "Lamp"));
        lamp->SetSprite(PackSlicedSprite(MakeTexture(8, 8, [](int, int) { return Color::green(); }), {2, 2, 2, 2}));
        SetFields(lamp, {{"m_Type", Image::Type::Sliced}, {"m_FillOrigin", 9}});
        const auto toggle = AddTo<Toggle>(AddTo<Image>(PlaceRect(panel, "Switch")));
        toggle->SetIsOn(true);
        AddStoredCall(toggle->onValueChanged, lamp, "set_enabled");

        const auto locked = PlaceRect(canvas, "Locked", RectPlace::Pinned({1, 1}, {0, 0}, {50, 50}));
        AddComponent(locked, "CanvasGroup", {{"m_Interactable", false}});
        AddTo<Button>(AddTo<Image>(locked));
    };
    CanvasWorld world({.pack = pack});
    EXPECT_FALSE(GameObject::Find("Locked")->GetComponent<Button>()->IsInteractable());
    EXPECT_EQ(GameObject::Find("Lamp")->GetComponent<Image>()->fillOrigin(), 0);
    const auto copy = RectOf(Object::Instantiate(GameObject::Find("Panel"))->transform());
    copy->SetParent(world.root, false);
    copy->SetAnchoredPosition({200, 0});
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({5, 75}), kBlack);
    EXPECT_EQ(world.GetColorAt({250, 75}), kGreen);
    world.Tap({250, 25});
    EXPECT_EQ(world.GetColorAt({250, 75}), kBlack);
    EXPECT_EQ(world.GetColorAt({50, 75}), kGreen);

    const int finger = world.PressFinger({50, 25});
    world.LoadLevel("Empty");
    EXPECT_THAT(Selectable::allSelectables(), IsEmpty());
    world.LoadLevel("Screen");
    world.RunFrames(2);
    world.LiftFinger(finger);
    EXPECT_EQ(world.GetColorAt({50, 75}), kGreen) << "the press was meant for the level before";
    world.Tap({50, 25});
    EXPECT_EQ(world.GetColorAt({50, 75}), kBlack);
}

} // namespace UlmarEngine::UI
