#include "ScriptApi/Physics/BoxCollider2D.h"
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIButtonActivate.h"
#include "Toolkit/Buttons/UIButtonKeys.h"
#include "Toolkit/Buttons/UIButtonMessage.h"
#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Buttons/UIButtonRotation.h"
#include "Toolkit/Buttons/UIButtonScale.h"
#include "Toolkit/Buttons/UIImageButton.h"
#include "Toolkit/Buttons/UIKeyBinding.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Events/UIEventListener.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Triggers/UIEventTrigger.h"
#include "Toolkit/Triggers/UIForwardEvents.h"
#include "Toolkit/Triggers/UIShowControlScheme.h"
#include "Toolkit/Tweens/TweenAlpha.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenScale.h"

struct Buttons : ControlsWorld {
    Ref<UIButton> AddButton(const Vector2& position = {}) {
        const Ref<UIButton> button = AddControl<UIButton>(position);
        button->tweenTarget = button->gameObject();
        button->duration = 0.05f;
        return button;
    }
};

TEST_F(Buttons, AFingerChangesColoursAndSpritesAndClicks) {
    const Ref<UIButton> button = AddButton(), second = AddButton({100, 0});
    button->pressed = Color::red();
    second->pressedSprite = "Green";
    second->pressed = Color::white();
    Log(second->onClick, "second");
    EventDelegate::Add(button->onClick, [&] {
        EXPECT_EQ(UIButton::current, button);
        log.push_back("first");
        second->gameObject()->SendMessage("OnClick");
    });
    RunFrames();

    int finger = PressFinger({});
    RunSeconds(0.1);
    EXPECT_EQ(GetColorAt({}), 0xFF0000FF);
    LiftFinger(finger);
    RunSeconds(0.1);
    EXPECT_EQ(GetColorAt({}), 0xFFFFFFFF) << "a lifted finger must not leave a hover state";
    EXPECT_THAT(TakeLog(), ElementsAre("first")) << "a click must be ignored while a click handler runs";
    EXPECT_FALSE(UIButton::current);

    finger = PressFinger({100, 0});
    EXPECT_EQ(GetColorAt({100, 0}), 0xFF00FF00);
    MoveFinger(finger, {50, 0});
    MoveFinger(finger, {0, 0});
    EXPECT_EQ(second->state(), UIButton::State::Normal);
    EXPECT_EQ(button->state(), UIButton::State::Normal)
        << "a button without dragHighlight must ignore a dragged finger";
    MoveFinger(finger, {100, 0});
    EXPECT_EQ(second->state(), UIButton::State::Pressed);
    LiftFinger(finger);
    EXPECT_EQ(SpriteOf(second)->spriteName(), "White");
}

TEST_F(Buttons, TheMouseHoversAfterAClickAndItsRightButtonTogglesNothing) {
    const Ref<UIButton> button = AddButton();
    button->gameObject()->AddComponent<UIButtonScale>();
    const Ref<UIToggle> toggle = button->gameObject()->AddComponent<UIToggle>();
    const auto moveMouse = [&](float x) {
        MoveMouse({x, 0});
        RunSeconds(0.3);
    };
    moveMouse(-230);
    moveMouse(0);
    EXPECT_EQ(button->state(), UIButton::State::Hover);
    TypeKey(KeyCode::Mouse1);
    EXPECT_FALSE(toggle->value());
    TypeKey(KeyCode::Mouse0);
    EXPECT_TRUE(toggle->value());
    RunSeconds(0.3);
    EXPECT_EQ(SpriteOf(button)->color(), button->hover);
    EXPECT_FLOAT_EQ(button->transform()->localScale().x, 1.1f);
    moveMouse(-230);
    EXPECT_EQ(button->state(), UIButton::State::Normal);
}

TEST_F(Buttons, IsEnabledFollowsTheCollider) {
    const Ref<UIButton> button = AddButton();
    button->disabledSprite = "Red";
    Log(button->onClick, "click");
    button->collider()->SetEnabled(false);
    RunFrames();
    EXPECT_EQ(SpriteOf(button)->color(), Color::grey()) << "a disabled button must start in its disabled colour";
    EXPECT_EQ(SpriteOf(button)->spriteName(), "Red");
    button->gameObject()->SendMessage("OnClick");

    button->SetDefaultColor(Color::green());
    button->SetNormalSprite("Blue");
    RunSeconds(0.1);
    EXPECT_EQ(SpriteOf(button)->color(), Color::grey());
    button->SetIsEnabled(true);
    RunSeconds(0.1);
    EXPECT_EQ(SpriteOf(button)->color(), Color::green());
    EXPECT_EQ(SpriteOf(button)->spriteName(), "Blue");
    Tap({});
    EXPECT_THAT(log, ElementsAre("click"));

    button->ResetDefaultColor();
    PressFinger({});
    button->SetEnabled(false);
    EXPECT_EQ(SpriteOf(button)->color(), Color::white()) << "disabling must restore the default colour at once";
}

TEST_F(Buttons, AClickMayDestroyItsButtonOrLoadALevel) {
    const Ref<UIButton> button = AddButton();
    button->gameObject()->AddComponent<UIButtonScale>();
    EventDelegate::Add(button->onClick, [&] { UlmarEngine::Object::DestroyImmediate(button->gameObject()); });
    AddButton({100, 0})->gameObject()->AddComponent<UIButtonOffset>();
    RunFrames();
    Tap({});
    EXPECT_FALSE(button);
    PressFinger({100, 0});
    LoadLevel("Empty");
    RunFrames(2);
}

TEST_F(Buttons, OffsetAndScaleReturnToTheRestPose) {
    const Ref<UIButtonScale> scale = AddControl<UIButtonScale>({10, 0});
    scale->gameObject()->AddComponent<UIButtonOffset>()->hover = {0, 5, 0};
    RunFrames();
    const int finger = PressFinger({10, 0});
    RunSeconds(0.3);
    EXPECT_EQ(PlaceOf(scale), Vector3(12, -2, 0));
    EXPECT_FLOAT_EQ(scale->transform()->localScale().x, 1.05f);
    for (const auto& [fingerX, place] : {std::pair{100.0f, Vector3(10, 0, 0)}, {10.0f, {10, 5, 0}}}) {
        MoveFinger(finger, {fingerX, 0});
        RunSeconds(0.3);
        EXPECT_EQ(PlaceOf(scale), place);
    }
    scale->SetEnabled(false);
    EXPECT_EQ(scale->transform()->localScale(), Vector3::one());
    LiftFinger(finger);
    RunSeconds(0.3);
    EXPECT_EQ(PlaceOf(scale), Vector3(10, 0, 0));
}

TEST_F(Buttons, AnOffsetReturnsToWhereTheDevicesTurnHasMovedTheButton) {
    const Ref<UISprite> corner = AddSprite();
    corner->SetAnchor(root->gameObject(), 0, 0, 0, 0);
    corner->leftAnchor.Set(1, -50); // in the screen's upper right
    corner->bottomAnchor.Set(1, -50);
    BrixTools::AddWidgetCollider(corner->gameObject());
    corner->gameObject()->AddComponent<UIButtonOffset>();
    RunFrames(2);
    EXPECT_EQ(PlaceOf(corner), Vector3(215, 135, 0));
    EngineUpdateSurfaceSize(320, 480, 1);
    RunFrames(2);
    const Vector3 turned = PlaceOf(corner);
    EXPECT_LT(turned.x, 110);
    for (const bool isPressed : {true, false}) {
        UICamera::Notify(corner->gameObject(), "OnPress", isPressed);
        RunSeconds(0.3);
        EXPECT_EQ(PlaceOf(corner), turned + (isPressed ? Vector3(2, -2, 0) : Vector3::zero()));
    }
}

TEST_F(Buttons, AShiftedButtonStaysWhereItsOwnClickMovesIt) {
    const Ref<UIGrid> grid = Add<UIGrid>({-100, 0});
    grid->cellWidth = 80;
    AddTouchable({}, {60, 40}, grid->gameObject());
    const Ref<UIButton> row = AddControl<UIButton>({}, {60, 40}, grid->gameObject());
    EventDelegate::Add(row->onClick, [&] {
        row->transform()->SetAsFirstSibling();
        grid->Reposition();
    });

    const Ref<UISprite> window = AddSprite("Red", {100, 100}, {100, 60});
    const Ref<UIButton> corner = AddControl<UIButton>({20, 0}, {60, 40}, window->gameObject());
    SpriteOf(corner)->SetAnchor(window->gameObject(), 0, 0, 0, 0);
    SpriteOf(corner)->leftAnchor.Set(1, -60);
    EventDelegate::Add(corner->onClick, [&] { window->SetDimensions(140, 60); });

    for (const Ref<UIButton>& button : {row, corner}) button->gameObject()->AddComponent<UIButtonOffset>();
    RunFrames(2);
    Tap({-20, 0});
    Tap({120, 100});
    RunSeconds(0.3);
    EXPECT_EQ(PlaceOf(row), Vector3::zero());
    EXPECT_EQ(PlaceOf(corner), Vector3(40, 0, 0));
    for (const bool isPressed : {true, false}) {
        UICamera::Notify(corner->gameObject(), "OnPress", isPressed);
        window->SetDimensions(isPressed ? 240 : 100, 60);
        RunSeconds(0.3);
    }
    EXPECT_EQ(PlaceOf(corner), Vector3(20, 0, 0));
}

TEST_F(Buttons, AButtonThatAppearsByTweensKeepsItsPoseAndColour) {
    const Ref<GameObject> go = AddTouchable();
    const auto appear = [&]<class Tween>(Tween*, const auto& from, const auto& to) {
        const Ref<Tween> tween = go->AddComponent<Tween>();
        tween->from = from;
        tween->to = to;
        tween->duration = 0.2f;
        tween->tweenGroup = 1;
    };
    appear((TweenScale*)nullptr, Vector3::zero(), Vector3::one());
    appear((TweenPosition*)nullptr, Vector3(50, 0, 0), Vector3::zero());
    appear((TweenAlpha*)nullptr, 0, 1);
    const Ref<UIButton> button = go->AddComponent<UIButton>();
    button->tweenTarget = go;
    go->AddComponent<UIButtonScale>();
    go->AddComponent<UIButtonOffset>();
    RunSeconds(0.16);
    for (int i = 0; i < 2; ++i) {
        Tap({});
        RunSeconds(0.5);
        EXPECT_EQ(go->transform()->localScale(), Vector3::one());
        EXPECT_EQ(PlaceOf(go), Vector3::zero());
        EXPECT_EQ(SpriteOf(go)->color(), Color::white());
    }
    EventDelegate::Add(button->onClick, [&] { TweenScale::Begin(go, 0.1f, Vector3::one() * 1.5f); });
    Tap({});
    RunSeconds(0.5);
    EXPECT_EQ(go->transform()->localScale(), Vector3::one() * 1.5f);
}

TEST_F(Buttons, AButtonThatPopsInUnderTheMouseGrowsSteadily) {
    const Ref<GameObject> go = AddTouchable();
    const Ref<TweenScale> tween = go->AddComponent<TweenScale>();
    tween->from = Vector3::zero();
    tween->duration = 0.5f;
    go->AddComponent<UIButtonScale>();
    MoveMouse({10, 0});
    float before = 0;
    for (int frame = 0; frame < 30; ++frame) {
        RunFrames();
        const float now = go->transform()->localScale().x;
        EXPECT_GE(now, before);
        before = now;
    }
    EXPECT_EQ(before, 1);
}

TEST_F(Buttons, AButtonThatShiftsAndSnapsToPixelsStaysInPlaceUnderQuickTaps) {
    const Ref<UIImageButton> image = AddControl<UIImageButton>();
    image->normalSprite = "White";
    image->pressedSprite = "Red";
    image->gameObject()->AddComponent<UIButtonOffset>();
    RunFrames();
    for (int i = 0; i < 5; ++i) {
        const int finger = PressFinger({});
        RunFrames(4);
        LiftFinger(finger);
    }
    RunSeconds(0.3);
    EXPECT_EQ(PlaceOf(image), Vector3::zero());
}

TEST_F(Buttons, TwoAreasMayShareWhatTheyScale) {
    const Ref<Transform> icon = AddSprite("Red", {0, 100})->transform();
    for (const float x : {0, 60}) AddControl<UIButtonScale>({x, 0})->tweenTarget = icon;
    RunFrames();
    for (const float x : {0, 60, -200}) {
        MoveMouse({x, 0});
        RunSeconds(0.3);
        EXPECT_EQ(icon->localScale(), Vector3::one() * (x < 0 ? 1 : 1.1f));
    }
}

TEST_F(Buttons, ASmallRotationTakesTheShortestWayThereAndBack) {
    const Ref<UIButtonRotation> rotation = AddControl<UIButtonRotation>();
    rotation->pressed = {0, 0, -10};
    RunFrames();
    const int finger = PressFinger({});
    const auto expectSlight = [&] {
        RunSeconds(0.08);
        EXPECT_GT(rotation->transform()->localRotation().eulerAngles().z, 349);
        RunSeconds(0.3);
    };
    expectSlight();
    EXPECT_NEAR(rotation->transform()->localRotation().eulerAngles().z, 350, 0.01);
    LiftFinger(finger);
    expectSlight();
    EXPECT_NEAR(Mathf::Abs(rotation->transform()->localRotation().w), 1, 1e-5);
}

TEST_F(Buttons, SimpleButtonsSwapSpritesDeactivateAndSendMessages) {
    const Ref<UIImageButton> image = AddControl<UIImageButton>();
    image->normalSprite = "Green";
    image->pressedSprite = "Red";
    image->disabledSprite = "Missing";
    image->pixelSnap = false;
    const Ref<UIButtonActivate> activate = image->gameObject()->AddComponent<UIButtonActivate>();
    activate->target = AddObject();
    activate->state = false;
    const Ref<UIButtonMessage> message = image->gameObject()->AddComponent<UIButtonMessage>();
    const Ref<Listener> shown = Add<Listener>({}, image->gameObject()), hidden = Add<Listener>({}, image->gameObject());
    hidden->gameObject()->SetActive(false);
    message->functionName = "Hear";
    message->trigger = UIButtonMessage::Trigger::OnRelease;
    message->includeChildren = true;
    RunFrames();

    const int finger = PressFinger({});
    EXPECT_EQ(SpriteOf(image)->spriteName(), "Red");
    EXPECT_EQ(shown->heard, 0);
    LiftFinger(finger);
    image->SetIsEnabled(false);
    EXPECT_EQ(SpriteOf(image)->spriteName(), "Green");
    EXPECT_EQ(shown->heard, 1);
    EXPECT_EQ(hidden->heard, 0);
    EXPECT_FALSE(activate->target->activeSelf());
}

TEST_F(Buttons, AnImageButtonMayHaveA2DCollider) {
    const Ref<GameObject> button = AddSprite("Blue")->gameObject();
    button->AddComponent<BoxCollider2D>();
    const Ref<UIImageButton> image = button->AddComponent<UIImageButton>();
    image->normalSprite = "Green";
    image->disabledSprite = "Red";
    for (const bool isEnabled : {false, true}) {
        image->SetIsEnabled(isEnabled);
        EXPECT_EQ(SpriteOf(image)->spriteName(), isEnabled ? "Green" : "Red");
    }
}

TEST_F(Buttons, EventsAreForwardedToATriggersLists) {
    const Ref<UIEventTrigger> trigger = AddControl<UIEventTrigger>({100, 0});
    Log(trigger->onPress, "press");
    Log(trigger->onRelease, "release");
    Log(trigger->onClick, "click");
    Log(trigger->onDrag, "drag");
    const Ref<UIForwardEvents> forward = AddControl<UIForwardEvents>();
    forward->target = trigger->gameObject();
    forward->onPress = forward->onDrag = true;
    RunFrames();
    Tap({});
    EXPECT_THAT(TakeLog(), ElementsAre("press", "release"));
    trigger->collider()->SetEnabled(false);
    LiftFinger(Swipe({}, {10, 0}));
    EXPECT_THAT(log, ElementsAre("drag"));
}

TEST_F(Buttons, ATriggerReportsMouseAndDragEventsInOrder) {
    const Ref<UIEventTrigger> trigger = AddControl<UIEventTrigger>();
    AddTouchable({100, 0});
    const std::pair<EventDelegateList UIEventTrigger::*, const char*> lists[] = {
        {&UIEventTrigger::onHoverOver, "enter"},    {&UIEventTrigger::onHoverOut, "leave"},
        {&UIEventTrigger::onPress, "press"},        {&UIEventTrigger::onRelease, "release"},
        {&UIEventTrigger::onSelect, "select"},      {&UIEventTrigger::onDeselect, "deselect"},
        {&UIEventTrigger::onClick, "click"},        {&UIEventTrigger::onDoubleClick, "double click"},
        {&UIEventTrigger::onDragStart, "start"},    {&UIEventTrigger::onDragEnd, "end"},
        {&UIEventTrigger::onDragOver, "drag over"}, {&UIEventTrigger::onDragOut, "drag out"},
        {&UIEventTrigger::onDrag, "drag"}};
    for (const auto& [list, name] : lists) Log((*trigger).*list, name);
    RunSeconds(0.5);
    MoveMouse({-200, 0});
    MoveMouse({});
    EXPECT_THAT(TakeLog(), ElementsAre("enter"));
    TypeKey(KeyCode::Mouse0);
    EXPECT_THAT(TakeLog(), ElementsAre("press", "select", "release", "enter", "click"));
    TypeKey(KeyCode::Mouse0);
    EXPECT_THAT(TakeLog(), ElementsAre("press", "release", "enter", "click", "double click"));
    MoveMouse({-200, 0});
    EXPECT_THAT(TakeLog(), ElementsAre("leave"));

    const int finger = Swipe({100, 0}, {0, 0});
    EXPECT_THAT(TakeLog(), ElementsAre("deselect", "drag over"));
    MoveFinger(finger, {0, 100});
    LiftFinger(finger);
    EXPECT_THAT(TakeLog(), ElementsAre("drag out"));
    LiftFinger(Swipe({}, {10, 0}));
    EXPECT_THAT(log, ElementsAre("press", "select", "start", "drag over", "drag", "drag out", "end", "release"));
}

TEST_F(Buttons, AForwarderPassesArgumentsOnToAListener) {
    const Ref<GameObject> cargo = AddObject();
    const Ref<UIForwardEvents> forward = AddControl<UIForwardEvents>();
    forward->target = AddTouchable({100, 0});
    const Ref<UIEventListener> listener = UIEventListener::Get(forward->target);
    listener->onHover = [&](const Ref<GameObject>&, bool isOver) { log.push_back(isOver ? "enter" : "leave"); };
    listener->onScroll = [&](const Ref<GameObject>&, float delta) { log.push_back(std::to_string(int(delta))); };
    listener->onDrop = [&](const Ref<GameObject>& go, const Ref<GameObject>& dropped) {
        EXPECT_EQ(go, forward->target);
        log.push_back(dropped == cargo ? "cargo" : "?");
    };
    listener->onSubmit = [&](const Ref<GameObject>&) { log.push_back("submit"); };
    listener->onDoubleClick = [&](const Ref<GameObject>&) { log.push_back("double click"); };
    const auto sendAll = [&] {
        const Ref<GameObject> go = forward->gameObject();
        UICamera::Notify(go, "OnHover", true);
        UICamera::Notify(go, "OnScroll", 3.0f);
        UICamera::Notify(go, "OnDrop", cargo);
        UICamera::Notify(go, "OnSubmit");
        UICamera::Notify(go, "OnDoubleClick");
    };
    sendAll();
    EXPECT_THAT(log, IsEmpty());
    forward->onHover = forward->onScroll = forward->onDrop = forward->onSubmit = forward->onDoubleClick = true;
    sendAll();
    EXPECT_THAT(log, ElementsAre("enter", "3", "cargo", "submit", "double click"));
}

TEST_F(Buttons, ACycleOfForwardersEnds) {
    const Ref<UIForwardEvents> first = AddControl<UIForwardEvents>(), second = AddControl<UIForwardEvents>({100, 0});
    first->target = second->gameObject();
    second->target = first->gameObject();
    first->onClick = second->onClick = true;
    Log(second->gameObject()->AddComponent<UIButton>()->onClick, "click");
    RunFrames(2);
    Tap({});
    Tap({});
    EXPECT_THAT(log, ElementsAre("click", "click"));
}

// --- Keys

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

/// A dialogue that covers a menu. Each has two controls, one above the other.
struct Dialogue : Buttons {
    Dialogue() {
        panel->SetDepth(1);
        AddTouchable({}, {600, 600}, panel->gameObject()); // keeps touches from the menu
        for (const Ref<UIKeyNavigation>* control : {&name, &ok}) SpriteOf((*control)->gameObject())->SetDepth(1);
        RunFrames();
    }
    void Bind(KeyCode key, const Ref<UIKeyNavigation>& control, const char* entry) {
        Log(control->gameObject()->AddComponent<UIButton>()->onClick, entry);
        control->gameObject()->AddComponent<UIKeyBinding>()->keyCode = key;
        RunFrames();
    }

    const Ref<UIKeyNavigation> play = AddControl<UIKeyNavigation>({0, 100}),
                               quit = AddControl<UIKeyNavigation>({0, -60});
    const Ref<UIPanel> panel = Add<UIPanel>();
    const Ref<UIKeyNavigation> name = AddControl<UIKeyNavigation>({0, 50}, {60, 40}, panel->gameObject()),
                               ok = AddControl<UIKeyNavigation>({0, -100}, {60, 40}, panel->gameObject());
};

TEST_F(Dialogue, KeepsKeysFromTheMenu) {
    MoveMouse({0, 0});
    Steer("Vertical", -1);
    EXPECT_EQ(UIKeyNavigation::current(), ok) << "from the dialogue's first control, not the menu's";
    Steer("Vertical", 1);
    EXPECT_EQ(UIKeyNavigation::current(), name);
    Steer("Vertical", 1);
    EXPECT_EQ(UIKeyNavigation::current(), name);
    TypeKey(KeyCode::Tab);
    EXPECT_EQ(UIKeyNavigation::current(), ok);
    panel->gameObject()->SetActive(false);
    RunFrames();
    EXPECT_EQ(play->GetDown(), quit->gameObject());

    Steer("Vertical", -1);
    EXPECT_EQ(UIKeyNavigation::current(), quit);
    panel->gameObject()->SetActive(true);
    RunFrames(2);
    EXPECT_EQ(UIKeyNavigation::current(), name) << "or the next press would be the hidden button's";
}

TEST_F(Dialogue, GivesTheHighlightBackToAControlWithDirectionsOfItsOwn) {
    quit->constraint = UIKeyNavigation::Constraint::Explicit;
    UICamera::SetCurrentScheme(UICamera::ControlScheme::Controller);
    UICamera::SetHoveredObject(quit->gameObject());
    for (const auto& [isOpen, highlighted] : {std::pair(true, name), {false, quit}}) {
        panel->gameObject()->SetActive(isOpen);
        RunFrames(2);
        EXPECT_EQ(UIKeyNavigation::current(), highlighted);
    }
}

TEST_F(Dialogue, TakesTheKeyThatIsBoundInTheMenuToo) {
    Bind(KeyCode::Escape, quit, "quit");
    TypeKey(KeyCode::Escape);
    EXPECT_THAT(TakeLog(), ElementsAre("quit")) << "a covered pause button also ends the pause";
    Bind(KeyCode::Escape, ok, "ok");
    TypeKey(KeyCode::Escape);
    EXPECT_THAT(TakeLog(), ElementsAre("ok"));
}

TEST_F(Dialogue, IsAnsweredOnceByReturnAlsoIfThatIsBound) {
    Log(name->gameObject()->AddComponent<UIButton>()->onClick, "name");
    Bind(KeyCode::Return, ok, "ok");
    for (const auto& [control, entry] : {std::pair(name, "name"), {ok, "ok"}}) {
        UICamera::SetCurrentScheme(UICamera::ControlScheme::Controller);
        UICamera::SetHoveredObject(control->gameObject());
        for (const KeyCode enter : {KeyCode::Return, KeyCode::KeypadEnter}) {
            TypeKey(enter);
            EXPECT_THAT(TakeLog(), ElementsAre(entry)) << "only what is highlighted, and once";
        }
    }
    SetKey(KeyCode::Return, true);
    RunFrames();
    MoveMouse({200, 150});
    SetKey(KeyCode::Return, false);
    RunFrames();
    EXPECT_FALSE(UICamera::IsPressed(ok->gameObject())) << "though the mouse took over";
    TakeLog();
    TypeKey(KeyCode::Return);
    EXPECT_THAT(TakeLog(), ElementsAre("ok"));
}

TEST_F(Dialogue, IsNotAnsweredByReturnBeforeTheHighlightIsThere) {
    for (const Ref<UIKeyNavigation>& control : {name, ok})
        Log(control->gameObject()->AddComponent<UIButton>()->onClick, "answer");
    UICamera::SetHoveredObject(play->gameObject()); // what the level began with, before a script opened the dialogue
    TypeKey(KeyCode::Return);
    EXPECT_THAT(TakeLog(), IsEmpty());
    TypeKey(KeyCode::DownArrow);
    EXPECT_EQ(UIKeyNavigation::current(), ok);
    TypeKey(KeyCode::Return);
    EXPECT_THAT(TakeLog(), ElementsAre("answer"));
}

TEST_F(Buttons, AClosedDialogueGivesTheHighlightBack) {
    const Ref<UIKeyNavigation> play = AddControl<UIKeyNavigation>({0, 100}), shop = AddControl<UIKeyNavigation>();
    play->startsSelected = true;
    const Ref<UIPanel> dialogue = Add<UIPanel>();
    dialogue->SetDepth(1);
    AddTouchable({}, {600, 600}, dialogue->gameObject());
    const Ref<UIKeyNavigation> yes = AddControl<UIKeyNavigation>({}, {60, 40}, dialogue->gameObject()),
                               no = AddControl<UIKeyNavigation>({100, 0}, {60, 40}, dialogue->gameObject());
    yes->startsSelected = true;

    const std::function<void(bool)> ways[] = {
        [&](bool isOpen) { dialogue->gameObject()->SetActive(isOpen); },
        [&](bool isOpen) { dialogue->SetAlpha(isOpen); },
        [&](bool isOpen) { dialogue->transform()->SetLocalScale(Vector3::one() * float(isOpen)); },
    };
    for (const auto& setOpen : ways) {
        SCOPED_TRACE(&setOpen - ways);
        setOpen(false);
        RunFrames(2);
        UICamera::SetHoveredObject(play->gameObject());
        Steer("Vertical", -1);
        EXPECT_EQ(UIKeyNavigation::current(), shop);
        setOpen(true);
        RunFrames(2);
        EXPECT_EQ(UIKeyNavigation::current(), yes);
        Steer("Horizontal", 1);
        EXPECT_EQ(UIKeyNavigation::current(), no);
        setOpen(false);
        RunFrames(2);
        EXPECT_EQ(UIKeyNavigation::current(), shop) << "not the first control, nor one that has faded out";
        setOpen(true);
        RunFrames(2);
        EXPECT_EQ(UIKeyNavigation::current(), yes) << "it begins anew";
        setOpen(false);
        RunFrames(2);
        for (const bool isEnabled : {false, true}) yes->SetEnabled(isEnabled);
        EXPECT_EQ(UIKeyNavigation::current(), shop) << "a closed window may start after the screen";
        setOpen(true);
    }
}

TEST_F(Buttons, ADialogueTakesTheKeysAlsoFromWhatItLeavesInSight) {
    const Ref<UIKeyNavigation> load = AddControl<UIKeyNavigation>({0, 100}), quit = AddControl<UIKeyNavigation>();
    const Ref<UIPanel> dialogue = Add<UIPanel>();
    dialogue->SetDepth(1);
    dialogue->gameObject()->SetActive(false);
    const Ref<UIKeyNavigation> yes = AddControl<UIKeyNavigation>({}, {100, 60}, dialogue->gameObject());
    UICamera::SetHoveredObject(load->gameObject());
    Steer("Vertical", -1);
    EXPECT_EQ(UIKeyNavigation::current(), quit);
    dialogue->gameObject()->SetActive(true);
    RunFrames(2);
    EXPECT_EQ(UIKeyNavigation::current(), yes);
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

TEST_F(Buttons, APageThatFadesInGetsTheHighlightOfTheOneBefore) {
    const Ref<UIPanel> before = Add<UIPanel>(), next = Add<UIPanel>();
    const Ref<UIKeyNavigation> tab = AddControl<UIKeyNavigation>({0, 100}),
                               back = AddControl<UIKeyNavigation>({}, {60, 40}, before->gameObject()),
                               first = AddControl<UIKeyNavigation>({}, {60, 40}, next->gameObject());
    first->startsSelected = true;
    next->gameObject()->SetActive(false);
    next->SetAlpha(0);
    RunFrames();
    UICamera::SetHoveredObject(tab->gameObject());
    Steer("Vertical", -1);
    EXPECT_EQ(UIKeyNavigation::current(), back);
    next->gameObject()->SetActive(true);
    RunFrames();
    next->SetAlpha(1);
    before->SetAlpha(0);
    RunFrames(2);
    EXPECT_EQ(UIKeyNavigation::current(), first) << "not what is always there";
}

TEST_F(Buttons, KeysStayInADialogueWithACameraOfItsOwn) {
    const Ref<UIKeyNavigation> play = AddControl<UIKeyNavigation>({0, 100}), quit = AddControl<UIKeyNavigation>();
    const Ref<GameObject> dialogue = BrixTools::CreateUI(false, 8)->gameObject();
    dialogue->GetComponent<UIPanel>()->SetDepth(panel->depth() - 1); // depths only order one camera's panels
    AddTouchable({}, {2000, 2000}, dialogue);
    const Ref<UIKeyNavigation> ok = AddControl<UIKeyNavigation>({0, -100}, {60, 40}, dialogue);
    RunFrames(2);
    Steer("Vertical", -1);
    EXPECT_EQ(UIKeyNavigation::current(), ok);
    dialogue->SetActive(false);
    RunFrames(2);
    Steer("Vertical", -1);
    EXPECT_EQ(UIKeyNavigation::current(), quit);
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
