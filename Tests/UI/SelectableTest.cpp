/*
 * Drives buttons in a small scene with fingers, submits and direction moves, then checks what a
 * player would notice: pixels, click counts and the selected object. The fixture's world builds
 * the scene and steps its frames. A control's state reaches the screen through its target graphic,
 * as a tint that fades or as a swapped sprite, so checks of a tint run frames first, while
 * interactability and neighbours can be asked right after a call.
 */
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/UI/Controls/Button.h"
#include "Tests/UI/ControlsTest.h"

namespace UlmarEngine::UI {

TEST_F(Controls, AButtonShowsItsStateAndClicksOnlyWhenReleasedOnIt) {
    const auto group = world.Add<CanvasGroup>({0, 0, 100, 100});
    const auto button = Add<Button>({0, 0, 100, 100}, group);
    int clicks = 0;
    button->onClick()->AddListener([&] { ++clicks; });
    // Runs seven frames before it reads the lowest colour byte, so that a fade has ended and the
    // value belongs to the state itself, not to a step on the way.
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
    // These frames let the submit's brief pressed look pass; shade() then waits seven more for the
    // fade back.
    world.RunFrames(7);
    EXPECT_EQ(shade(), 245);

    button->OnSubmit(nullptr);
    // The lock arrives while the submit is still fading, so the submit's return to the earlier
    // look must not overwrite the disabled one.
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
    for (const bool selectsBefore : {true, false}) {
        window->gameObject()->SetActive(false);
        // The first pass also selects the button while it is hidden, the second does not; in both
        // the selection must hold once the window is open.
        if (selectsBefore) button->Select();
        window->gameObject()->SetActive(true);
        button->Select();
        EXPECT_TRUE(button->hasSelection);
    }
    window->gameObject()->SetActive(false);
    world.eventSystem->SetSelectedGameObject(nullptr);
    window->gameObject()->SetActive(true);
    EXPECT_FALSE(button->hasSelection);
}

TEST_F(Controls, AButtonSwapsSpritesAndMayDestroyItself) {
    const auto button = Add<Button>({0, 0, 100, 100});
    const auto pressed = PackSlicedSprite(MakeTexture(2, 2, [](int, int) { return Color::red(); }), {});
    button->SetTransition(Selectable::Transition::SpriteSwap);
    button->SetSpriteState({nullptr, pressed, nullptr});
    // The listener destroys the object while the button is still handling the release, so nothing
    // after the click may rely on it being alive.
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

    // Removes the group but leaves its object as the parent, so the button must notice that the
    // lock above it is gone.
    Object::DestroyImmediate(locked);
    world.RunFrames(10);
    EXPECT_TRUE(button->IsInteractable());
    EXPECT_EQ(world.GetColorAt({25, 25}), kWhite);
}

TEST_F(Controls, KeysFindTheNearestStraightestNeighbour) {
    const auto start = Add<Button>({100, 100, 20, 20}), straight = Add<Button>({200, 100, 20, 20});
    const auto aside = Add<Button>({130, 200, 20, 20}), near = Add<Button>({140, 100, 20, 20});
    EXPECT_EQ(start->FindSelectableOnRight(), near);
    // A locked neighbour is passed over, so the search goes on from the button at x 140 to the one
    // at 200.
    near->SetInteractable(false);
    EXPECT_EQ(start->FindSelectableOnRight(), straight);
    EXPECT_EQ(start->FindSelectableOnLeft(), nullptr);
    Move(start, MoveDirection::Up);
    EXPECT_EQ(Selected(), aside->gameObject());

    start->SetNavigation({Navigation::Mode::Horizontal, {}, {}, {}, {}});
    EXPECT_EQ(start->FindSelectableOnUp(), nullptr);
    // The explicit left target wins over geometry: straight lies to the right of start.
    start->SetNavigation({Navigation::Mode::Explicit, {}, {}, straight, {}});
    Move(start, MoveDirection::Left);
    EXPECT_EQ(Selected(), straight->gameObject());
}

} // namespace UlmarEngine::UI
