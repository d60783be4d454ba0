#include "Tests/ToolkitControls/ButtonsTest.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIButtonKeys.h"
#include "Toolkit/Buttons/UIKeyBinding.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Triggers/UIEventTrigger.h"
#include "Toolkit/Triggers/UIShowControlScheme.h"

TEST_F(Buttons, KeyNavigationFindsTheNearestControlWithinACone) {
    const Ref<UIKeyNavigation> from = AddControl<UIKeyNavigation>();
    const auto add = [&](Vector2 position) { return AddControl<UIKeyNavigation>(position)->gameObject(); };
    add({50, 52});
    EXPECT_FALSE(from->GetRight()) << "a control at 46 degrees is outside the cone";
    const Ref<GameObject> diagonal = add({60, -60});
    EXPECT_EQ(from->GetRight(), diagonal);
    const Ref<GameObject> ahead = add({130, 0});
    EXPECT_EQ(from->GetRight(), ahead) << "a control in the same row is preferred to a nearer one";
    const Ref<GameObject> twin = add({130, 0});
    EXPECT_EQ(from->GetRight(), twin) << "of two at the same distance, the later one is preferred";
    SpriteOf(twin)->SetAlpha(0);
    const Ref<UIPanel> window = Add<UIPanel>();
    const Ref<UIKeyNavigation> closed = AddControl<UIKeyNavigation>({130, 0}, {60, 40}, window->gameObject());
    EXPECT_EQ(from->GetRight(), closed->gameObject());
    window->SetAlpha(0);
    RunFrames();
    EXPECT_EQ(from->GetRight(), ahead) << "a control in a window that has faded out must not be found";
    window->SetAlpha(1);
    window->transform()->SetLocalScale(Vector3::zero());
    window->transform()->SetLocalPosition({130, 0, 0});
    RunFrames();
    EXPECT_EQ(from->GetRight(), ahead) << "a control in a window at scale 0 must not be found";
    ahead->GetComponent<UIKeyNavigation>()->constraint = UIKeyNavigation::Constraint::Explicit;
    EXPECT_EQ(from->GetRight(), diagonal);

    from->constraint = UIKeyNavigation::Constraint::Vertical;
    EXPECT_FALSE(from->GetRight());
    EXPECT_EQ(from->GetDown(), diagonal);
    from->onRight = ahead;
    EXPECT_EQ(from->GetRight(), ahead);
    ahead->SetActive(false);
    EXPECT_FALSE(from->GetRight());
}

TEST_F(Buttons, AStickAndTheTabKeyMoveTheHoverByOneControl) {
    const Ref<UIButtonKeys> left = AddControl<UIButtonKeys>({-100, 0}), middle = AddControl<UIButtonKeys>(),
                            right = AddControl<UIButtonKeys>({100, 0});
    left->startsSelected = true;
    right->selectOnRight = left;
    right->Upgrade();
    const Ref<UIShowControlScheme> hint = Add<UIShowControlScheme>();
    hint->target = AddObject();
    hint->target->SetActive(false);
    RunFrames();
    Steer("Horizontal", 1);
    EXPECT_EQ(UIKeyNavigation::current(), middle);
    TypeKey(KeyCode::Tab);
    EXPECT_EQ(UIKeyNavigation::current(), right);
    Steer("Horizontal", 1);
    EXPECT_EQ(UIKeyNavigation::current(), left);
    EXPECT_TRUE(hint->target->activeSelf());
    Tap({0, 100});
    EXPECT_FALSE(hint->target->activeSelf());
}

TEST_F(Buttons, KeysPassADisabledButtonAndReachWhatAListHasScrolledOut) {
    const Ref<UIPanel> list = AddClipPanel({}, {200, 100}), bar = Add<UIPanel>();
    bar->SetDepth(list->depth() + 1);
    AddTouchable({0, -100}, {200, 80}, bar->gameObject()); // over the place where the last row would lie
    const Ref<UIKeyNavigation> resume = AddControl<UIKeyNavigation>({0, 30}, {60, 30}, list->gameObject()),
                               first = AddControl<UIKeyNavigation>({0, -10}, {60, 30}, list->gameObject()),
                               last = AddControl<UIKeyNavigation>({0, -90}, {60, 30}, list->gameObject());
    resume->collider()->SetEnabled(false);
    RunFrames();
    UICamera::SetCurrentScheme(UICamera::ControlScheme::Controller);
    RunFrames();
    EXPECT_EQ(UIKeyNavigation::current(), first);
    Steer("Vertical", -1);
    EXPECT_EQ(UIKeyNavigation::current(), last);
}

TEST_F(Buttons, OnlyTheHandInUseHighlightsAButton) {
    const Ref<UIButton> buttons[] = {AddButton({-100, 0}), AddButton(), AddButton({100, 0})};
    for (const Ref<UIButton>& button : buttons) button->gameObject()->AddComponent<UIKeyNavigation>();
    const auto highlighted = [&] {
        RunSeconds(0.1);
        std::string all;
        for (const Ref<UIButton>& button : buttons) all += button->state() == UIButton::State::Normal ? '-' : 'H';
        return all;
    };
    RunFrames();
    Steer("Horizontal", 1);
    EXPECT_EQ(highlighted(), "-H-");
    Tap({100, 0});
    EXPECT_EQ(highlighted(), "---") << "a finger must end a controller's highlight";
    TypeKey(KeyCode::JoystickButton0);
    EXPECT_EQ(highlighted(), "--H");
    Tap({100, 0});
    Steer("Horizontal", 1);
    EXPECT_EQ(highlighted(), "--H") << "the player must see where the controller is, even if it can't move on";
    Steer("Horizontal", -1);
    EXPECT_EQ(highlighted(), "-H-");

    Tap({0, 100});
    Steer("Horizontal", -1);
    EXPECT_EQ(highlighted(), "H--") << "where the tap has left the mouse is no movement";
    Steer("Horizontal", 1);

    buttons[1]->gameObject()->AddComponent<UIKeyBinding>()->keyCode = KeyCode::Return;
    Log(buttons[1]->onClick, "click");
    RunSeconds(1.5); // until a tooltip is due
    for (const KeyCode key : {KeyCode::Escape, KeyCode::B, KeyCode::Return}) TypeKey(key);
    EXPECT_EQ(highlighted(), "-H-") << "only the mouse itself may take over from the keys";
    EXPECT_THAT(TakeLog(), ElementsAre("click"));
    for (const bool isPressed : {true, false}) SetKey(KeyCode::Return, isPressed);
    RunFrames();
    EXPECT_THAT(log, ElementsAre("click")) << "a tap within one frame must not count twice";
    for (const bool isEnabled : {false, true}) buttons[1]->SetIsEnabled(isEnabled);
    EXPECT_EQ(highlighted(), "-H-");

    MoveMouse({0, 100});
    buttons[1]->GetComponent<UIKeyBinding>()->action = UIKeyBinding::Action::Select;
    TypeKey(KeyCode::Return);
    EXPECT_EQ(highlighted(), "-H-") << "the resting mouse must not take it back";
}

TEST_F(Buttons, AShortKeyPressMovesTheHoverInARotatedUI) {
    const Ref<UIKeyNavigation> left = AddControl<UIKeyNavigation>({-100, 0}), middle = AddControl<UIKeyNavigation>(),
                               right = AddControl<UIKeyNavigation>({100, 0});
    left->startsSelected = true;
    for (const float turn : {0, 90, 180}) {
        SCOPED_TRACE(turn);
        root->transform()->SetRotation(Quaternion::Euler(0, turn, 0)); // the camera is rotated as well
        UICamera::SetHoveredObject(left->gameObject());
        RunFrames(2);
        for (const auto& [key, next] : {std::pair{KeyCode::RightArrow, middle}, {KeyCode::D, right}}) {
            TypeKey(key);
            RunFrames(2);
            EXPECT_EQ(UIKeyNavigation::current(), next);
        }
    }
}

TEST_F(Buttons, ABoundKeyPressesAndClicksUnlessAnInputFieldIsSelected) {
    const Ref<UIEventTrigger> trigger = AddControl<UIEventTrigger>();
    Log(trigger->onPress, "press");
    Log(trigger->onRelease, "release");
    Log(trigger->onClick, "click");
    const Ref<UIKeyBinding> binding = trigger->gameObject()->AddComponent<UIKeyBinding>();
    binding->keyCode = KeyCode::F;
    binding->modifier = UIKeyBinding::Modifier::Control;
    EXPECT_TRUE(UIKeyBinding::IsBound(KeyCode::F));
    TypeKey(KeyCode::F);
    EXPECT_THAT(log, IsEmpty());
    for (int i = 0; i < 2; ++i) {
        SetKey(KeyCode::RightControl, true);
        SetKey(KeyCode::F, true);
        RunFrames();
        if (i == 0) SetKey(KeyCode::RightControl, false); // few players lift both fingers at once
        SetKey(KeyCode::F, false);
        RunFrames();
        EXPECT_THAT(TakeLog(), ElementsAre("press", "release", "click"));
    }

    const Ref<UIInput> input = AddControl<UIInput>({0, 100});
    input->label = AddLabel("", input->gameObject());
    const Ref<UIKeyBinding> focus = input->gameObject()->AddComponent<UIKeyBinding>();
    focus->keyCode = KeyCode::T;
    focus->action = UIKeyBinding::Action::Select;
    for (int chatLine = 0; chatLine < 2; ++chatLine) {
        UICamera::SetCurrentKey(focus->keyCode);
        input->Submit(); // by the key that has opened it, in a keyboard that keeps its release from the game
        input->SetIsSelected(false);
        RunFrames(2);
        TypeKey(KeyCode::T);
        RunFrames(2);
        EXPECT_TRUE(input->isSelected());
    }
    TypeKey(KeyCode::F);
    EXPECT_THAT(log, IsEmpty());

    MoveMouse({0, 100});
    for (const Ref<GameObject>& go : {trigger->gameObject(), input->gameObject()}) go->AddComponent<UIKeyNavigation>();
    SetKey(KeyCode::RightControl, false);
    TypeKey(KeyCode::S);
    EXPECT_TRUE(input->isSelected()) << "a letter that also moves an axis is typed";
    Steer("Vertical", -1);
    EXPECT_FALSE(input->isSelected()) << "a pad leaves the field, whatever has selected it";
}
