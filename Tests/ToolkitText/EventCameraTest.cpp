// From fingers, the mouse, keys and sticks, through real colliders, to messages.
#include "Runtime/Input/InputManager.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/BoxCollider2D.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Physics/Rigidbody2D.h"
#include "Tests/ToolkitText/TextWorld.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Events/UIEventListener.h"
#include "Toolkit/Panels/UIPanel.h"

using Scheme = UICamera::ControlScheme;
using EventType = UICamera::EventType;

namespace {
std::string s_Heard;

/// Adds each message that it receives to s_Heard, in the form "A.Press+".
struct Ear : ScriptBehaviour {
    static void Describe(Description<Ear>& type) {
        type.Class<ScriptBehaviour>("Test.Ear");
        type.Method("OnHover", &Ear::OnHover);
        type.Method("OnPress", &Ear::OnPress);
        type.Method("OnSelect", &Ear::OnSelect);
        type.Method("OnTooltip", &Ear::OnTooltip);
        type.Method("OnClick", &Ear::OnClick);
        type.Method("OnDoubleClick", &Ear::OnDoubleClick);
        type.Method("OnLongPress", &Ear::OnLongPress);
        type.Method("OnDragStart", &Ear::OnDragStart);
        type.Method("OnDrag", &Ear::OnDrag);
        type.Method("OnDragOver", &Ear::OnDragOver);
        type.Method("OnDragOut", &Ear::OnDragOut);
        type.Method("OnDragEnd", &Ear::OnDragEnd);
        type.Method("OnDrop", &Ear::OnDrop);
        type.Method("OnScroll", &Ear::OnScroll);
        type.Method("OnKey", &Ear::OnKey);
        type.Method("OnNavigate", &Ear::OnNavigate);
        type.Method("OnPan", &Ear::OnPan);
        type.Method("Echo", &Ear::Echo);
    }
    void Note(const String& what) { s_Heard += (s_Heard.empty() ? "" : " ") + (name() + "." + what).Utf8(); }
    void OnHover(bool on) { Note(on ? "Hover+" : "Hover-"); }
    void OnPress(bool on) { Note(on ? "Press+" : "Press-"); }
    void OnSelect(bool on) { Note(on ? "Select+" : "Select-"); }
    void OnTooltip(bool on) { Note(on ? "Tooltip+" : "Tooltip-"); }
    void OnClick() { Note("Click"); }
    void OnDoubleClick() { Note("Double"); }
    void OnLongPress() { Note("Long"); }
    void OnDragStart() { Note("Start"); }
    void OnDrag(Vector2 delta) { Note("Drag" + Script::ToString(delta.x, "F0")); }
    void OnDragOver(const Ref<GameObject>&) { Note("Over"); }
    void OnDragOut(const Ref<GameObject>&) { Note("Out"); }
    void OnDragEnd() { Note("End"); }
    void OnDrop(const Ref<GameObject>& dropped) { Note("Drop" + dropped->name()); }
    void OnScroll(float) { Note("Scroll"); }
    void OnKey(KeyCode key) { Note("Key" + Script::ToString(int(key))); }
    void OnNavigate(KeyCode key) { Note("Navigate" + Script::ToString(int(key))); }
    void OnPan(Vector2) { Note("Pan"); }
    void Echo() {
        ++echoes;
        UICamera::Notify(gameObject(), "Echo");
    }
    int echoes = 0;
};

/// Two widgets: A covers x from -100 to 0, B from 0 to 100.
struct Events : TextWorld {
    Ref<UIWidget> AddEar(const char* name, float x, const Ref<GameObject>& parent = nullptr) {
        const Ref<UIWidget> widget = BrixTools::AddWidget<UIWidget>(parent ? parent : ui);
        widget->SetName(name);
        widget->transform()->SetLocalPosition({x, 0, 0});
        widget->gameObject()->AddComponent<Ear>();
        BrixTools::AddWidgetCollider(widget->gameObject());
        return widget;
    }
    void SetUp() override {
        UICamera::GetAxis = [this](const String& name) { return axes[name.Utf8()]; };
        RunFrames(2);
        s_Heard.clear();
    }
    static std::string Heard() { return std::exchange(s_Heard, {}); }
    std::string Finger(TouchPhase phase, float x, int id = 0, int taps = 1) {
        SendTouch(phase, {x, 0}, id, taps);
        return Heard();
    }
    std::string Mouse(float x) {
        const Vector2 position = ToScreen({x, 0});
        GetInputManager().mousePosition = {position.x, position.y};
        RunFrames(1);
        return Heard();
    }
    std::string Key(KeyCode key, bool down) {
        SetKey(key, down);
        RunFrames(1);
        return Heard();
    }
    void TakeUpMouse() {
        UICamera::SetCurrentScheme(Scheme::Mouse);
        events->useKeyboard = events->useController = false;
        Mouse(-150);
    }
    std::string HitAt(float x) {
        RunFrames(2);
        const auto pointer = New<UICamera::MouseOrTouch>();
        pointer->pos = ToScreen({x, 0});
        UICamera::Raycast(pointer);
        return pointer->current == UICamera::fallThrough ? "" : pointer->current->name().Utf8();
    }

    const Ref<UIWidget> a = AddEar("A", -50), b = AddEar("B", 50);
    const Ref<UICamera> events = UICamera::first();
    std::map<std::string, float> axes;
};
using enum TouchPhase;
} // namespace

TEST_F(Events, ATapPressesSelectsAndClicks) {
    EXPECT_EQ(Finger(Began, -50), "A.Press+ A.Select+");
    EXPECT_TRUE(UICamera::IsPressed(a->gameObject()) && UICamera::isOverUI());
    EXPECT_EQ(Finger(Moved, -11), "");
    EXPECT_EQ(Finger(Ended, -11), "A.Press- A.Click"); // no double click, although the game has only just begun
    EXPECT_EQ(Finger(Began, -50, 0, 2), "A.Press+");
    EXPECT_EQ(Finger(Canceled, -50, 0, 2), "A.Press- A.Click A.Double");
    EXPECT_EQ(Finger(Ended, 50), "B.Press+ A.Select- B.Select+ B.Press- B.Click"); // all within one frame
    EXPECT_EQ(Finger(Ended, 150), "B.Select-");
    EXPECT_TRUE(UICamera::activeTouches.empty());
}

TEST_F(Events, ADragEndsInADropOrInNothing) {
    Finger(Began, -90);
    EXPECT_EQ(Finger(Moved, -49), "A.Start A.Over A.Drag41");
    EXPECT_EQ(Finger(Ended, -49), "A.Out A.End A.Press-");

    Finger(Began, -90);
    Finger(Moved, -40);
    EXPECT_EQ(Finger(Moved, 10), "A.Out B.Over A.Drag50");
    EXPECT_EQ(UICamera::dragCount(), 1);
    EXPECT_EQ(Finger(Ended, 10), "B.Out A.End A.Press- B.DropA");

    Finger(Began, -2);
    EXPECT_EQ(Finger(Moved, 2), "A.Start A.Over A.Out B.Over A.Drag4");
    EXPECT_EQ(Finger(Ended, 2), "B.Out A.End A.Press-");
}

TEST_F(Events, ALongPressComesOnceAndTakesTheClicksPlace) {
    events->longPressTooltip = true;
    events->tooltipDelay = 0.2f;
    const auto hold = [&](float x) {
        Finger(Began, x);
        for (int i = 0; i < 30; ++i) SendTouch(Stationary, {x, 0});
        return Finger(Ended, x);
    };
    EXPECT_EQ(hold(50), "B.Tooltip+ B.Long B.Press-");
    EXPECT_EQ(hold(-50), "A.Tooltip+ A.Long A.Press-"); // although the press has just hidden a tooltip
    a->gameObject()->SetActive(false);
    RunFrames(1);
    EXPECT_FALSE(UICamera::tooltipObject());
}

TEST_F(Events, EveryFingerHasItsOwnGesture) {
    const auto both = [&](TouchPhase phase) {
        touches = {{3, phase, ToScreen({-50, 0}), 1}, {7, phase, ToScreen({50, 0}), 1}};
        RunFrames(1);
        return Heard();
    };
    std::vector<int> ids;
    UICamera::onClick = [&](const auto&) { ids.push_back(UICamera::currentTouchID); };
    EXPECT_EQ(both(Began), "A.Press+ A.Select+ B.Press+ A.Select- B.Select+");
    EXPECT_EQ(UICamera::touchCount(), 2);
    EXPECT_EQ(both(Ended), "A.Press- A.Click B.Press- B.Click");
    events->allowMultiTouch = false;
    EXPECT_EQ(both(Ended), "A.Press+ B.Select- A.Select+ A.Press- A.Click");
    EXPECT_THAT(ids, ElementsAre(3, 7, 1));
}

TEST_F(Events, AHandlerMayDestroyWhatIsPressed) {
    UIEventListener::Get(a->gameObject())->onDragStart = [](const auto& go) {
        UlmarEngine::Object::DestroyImmediate(go);
    };
    Finger(Began, -90);
    EXPECT_EQ(Finger(Moved, -40), "A.Start");
    EXPECT_EQ(Finger(Moved, 50), "");
    EXPECT_EQ(Finger(Ended, 50), "");
    EXPECT_EQ(UICamera::touchCount(), 0);
}

TEST_F(Events, TheMouseHoversClicksScrollsAndShowsTooltips) {
    TakeUpMouse();
    events->tooltipDelay = 0.1f;
    EXPECT_EQ(Mouse(-50), "A.Hover+");
    while (!UICamera::tooltipObject()) RunFrames(1);
    EXPECT_EQ(Heard(), "A.Tooltip+");
    EXPECT_FALSE(UICamera::currentTouch) << "no event is being delivered";
    EXPECT_EQ(Mouse(50), "A.Tooltip- A.Hover- B.Hover+");

    events->tooltipDelay = 10;
    EXPECT_EQ(Key(KeyCode::Mouse0, true), "B.Press+ B.Select+");
    EXPECT_EQ(Mouse(55), "B.Start B.Over B.Drag5");
    EXPECT_EQ(Key(KeyCode::Mouse0, false), "B.Out B.End B.Press- B.Hover+ B.Click");
    Key(KeyCode::Mouse0, true);
    EXPECT_EQ(Key(KeyCode::Mouse0, false), "B.Press- B.Hover+ B.Click B.Double");
    Mouse(-50);
    Key(KeyCode::Mouse0, true);
    EXPECT_EQ(Key(KeyCode::Mouse0, false), "A.Press- A.Hover+ A.Click") << "a double click has one target";
    Mouse(55);
    Key(KeyCode::Mouse0, true);
    Mouse(66);
    EXPECT_EQ(Key(KeyCode::Mouse0, false), "B.Out B.End B.Press- B.Hover+");
    Mouse(1);
    Key(KeyCode::Mouse0, true);
    Mouse(-1);
    EXPECT_EQ(Key(KeyCode::Mouse0, false), "A.Out B.End B.Press- B.Hover- A.Hover+") << "a slip drops nothing";
    Mouse(66);

    axes["Mouse ScrollWheel"] = 1;
    EXPECT_EQ(Mouse(66), "B.Scroll");
}

TEST_F(Events, TheMouseActsAsAFingerBesideRealOnes) {
    events->useMouse = events->useKeyboard = events->useController = false;
    UICamera::onCustomInput = [&] { events->ProcessFakeTouches(); };
    Mouse(-50);
    EXPECT_EQ(Key(KeyCode::Mouse0, true), "A.Press+ A.Select+");
    Finger(Began, 50, 1);
    EXPECT_EQ(UICamera::GetTouch(1)->pressed, b->gameObject());
    EXPECT_EQ(Finger(Ended, 50, 1), "B.Press- B.Click");
    EXPECT_EQ(Key(KeyCode::Mouse0, false), "A.Press- A.Click");
    EXPECT_TRUE(UICamera::activeTouches.empty());
}

TEST_F(Events, AStickNavigatesAndItsButtonClicks) {
    a->gameObject()->AddComponent<UIKeyNavigation>();
    b->gameObject()->AddComponent<UIKeyNavigation>();
    int schemeChanges = 0;
    UICamera::onSchemeChange = [&] { ++schemeChanges; };
    axes["Vertical"] = 0.75f;
    RunFrames(2);
    EXPECT_EQ(Heard(), "");

    axes = {{"Vertical", 1}, {"Horizontal", 1}};
    RunFrames(20); // 0.4 seconds
    EXPECT_EQ(Heard(), "A.Hover+ A.Navigate273 A.Navigate273");
    axes["Vertical"] = 0;
    RunFrames(10);
    EXPECT_EQ(Heard(), "A.Navigate275 A.Hover- B.Hover+");
    axes.clear();
    EXPECT_EQ(UICamera::lastEventPosition(), ToScreen({50, 0}));

    EXPECT_EQ(Key(KeyCode::Return, true), "B.Press+ B.Select+ B.Key13");
    EXPECT_EQ(Key(KeyCode::Return, false), "B.Press- B.Click");
    events->horizontalPanAxisName = "Pan";
    axes["Pan"] = 1;
    RunFrames(1);
    EXPECT_EQ(Heard(), "B.Pan");
    EXPECT_EQ(schemeChanges, 1);
}

TEST_F(Events, OnlyAControllerHidesTheCursorAndTheMouseCanTakeOverAgain) {
    const auto isHidden = [&](UICamera::ControlScheme scheme) {
        UICamera::SetCurrentScheme(scheme); // as a script does, also between the events
        EXPECT_FALSE(GetScreenManager().GetLockCursor()) << "a locked mouse doesn't move, and clicks in the middle";
        return !GetScreenManager().GetShowCursor();
    };
    EXPECT_FALSE(isHidden(UICamera::ControlScheme::Mouse));
    EXPECT_FALSE(isHidden(UICamera::ControlScheme::Touch)) << "a tap after a key must leave the cursor to the player";
    EXPECT_TRUE(isHidden(UICamera::ControlScheme::Controller));
    EXPECT_FALSE(isHidden(UICamera::ControlScheme::Touch));
    EXPECT_TRUE(isHidden(UICamera::ControlScheme::Controller));
    events->gameObject()->SetActive(false);
    EXPECT_TRUE(GetScreenManager().GetShowCursor()) << "the next level may have no toolkit screen";
}

TEST_F(Events, AScreenOverAShooterLeavesTheMouseLockedAndHidden) {
    GetScreenManager().SetLockCursor(true);
    GetScreenManager().SetShowCursor(false);
    events->autoHideCursor = false;
    for (const Scheme scheme : {Scheme::Controller, Scheme::Mouse, Scheme::Controller, Scheme::Touch}) {
        UICamera::SetCurrentScheme(scheme); // as walking and shooting do
        EXPECT_TRUE(GetScreenManager().GetLockCursor());
        EXPECT_FALSE(GetScreenManager().GetShowCursor()) << "the game draws its own";
    }
}

TEST_F(Events, WhatTheMouseWasOverDoesNotTakeTheNextTouches) {
    TakeUpMouse();
    Mouse(-50);
    EXPECT_TRUE(UICamera::isOverUI());
    Finger(Began, -150);
    Finger(Ended, -150);
    EXPECT_FALSE(UICamera::isOverUI());
}

TEST_F(Events, KeysGoToTheControllersObject) {
    UICamera::controller->current = a->gameObject();
    EXPECT_EQ(Key(KeyCode::Return, true), "A.Key13"); // Return presses an object only if a controller is in use
    events->useKeyboard = false;
    EXPECT_EQ(Key(KeyCode::X, true), "");
    events->useKeyboard = true;
    events->useMouse = false;
    EXPECT_EQ(Key(KeyCode::Y, true), "");
}

TEST_F(Events, ReturnPressesWhatAWindowBeginsWith) {
    Key(KeyCode::Escape, true);
    b->gameObject()->AddComponent<UIKeyNavigation>()->startsSelected = true;
    RunFrames(3);
    EXPECT_EQ(Heard(), "B.Hover+") << "the key that opens the window must not bring in the resting mouse";
    EXPECT_EQ(Key(KeyCode::Return, true), "B.Press+ B.Select+ B.Key13");
    EXPECT_EQ(Key(KeyCode::Return, false), "B.Press- B.Click");
    Finger(Began, 50);
    Finger(Ended, 50);
    EXPECT_EQ(Key(KeyCode::Return, true), "B.Key13") << "nothing is highlighted after a tap";
}

TEST_F(Events, CodeThatSelectsOrHoversBorrowsTheController) {
    UICamera::onSelect = UICamera::onHover = [&](const Ref<GameObject>&, bool on) {
        s_Heard += on ? " (+)" : " (-)";
        EXPECT_EQ(UICamera::currentTouch, UICamera::controller);
        if (on) { EXPECT_EQ(UICamera::currentCamera, events->cachedCamera()); }
    };
    UICamera::SetSelectedObject(a->gameObject());
    UICamera::SetSelectedObject(b->gameObject());
    UICamera::SetSelectedObject(b->gameObject());
    UICamera::SetHoveredObject(b->gameObject());
    EXPECT_EQ(Heard(), " (+) A.Select+ A.Select- (-) (+) B.Select+ (+) B.Hover+");
    EXPECT_FALSE(UICamera::currentTouch || UICamera::current);
    b->gameObject()->SetActive(false);
    EXPECT_FALSE(UICamera::selectedObject() || UICamera::hoveredObject());
    UICamera::onSelect = UICamera::onHover = nullptr;
}

TEST_F(Events, MessagesReachTheGenericHandlerAndStopNesting) {
    UICamera::Notify(a->gameObject(), "Echo");
    EXPECT_EQ(a->GetComponent<Ear>()->echoes, 11);

    UICamera::SetGenericEventHandler(b->gameObject());
    UICamera::Notify(a->gameObject(), "OnClick");
    UICamera::Notify(b->gameObject(), "OnClick");
    a->gameObject()->SetActive(false);
    UICamera::Notify(a->gameObject(), "OnClick");
    EXPECT_EQ(Heard(), "A.Click B.Click B.Click");
}

TEST_F(Events, AListenerWithoutAColliderHearsOnlyItsOwnDrag) {
    const Ref<UIEventListener> listener = UIEventListener::Get(a->gameObject());
    EXPECT_EQ(UIEventListener::Get(a->gameObject()), listener);
    std::string heard;
    listener->onPress = [&](const Ref<GameObject>& go, bool) {
        heard += "press ";
        go->GetComponent<Collider>()->SetEnabled(false);
    };
    listener->onDrag = [&](const auto&, Vector2) { heard += "drag "; };
    listener->onDragOver = listener->onClick = [&](const auto&) { heard += "other "; };
    Finger(Began, -90);
    Finger(Moved, -40);
    Finger(Ended, -40);
    EXPECT_EQ(heard, "press drag ");
}

TEST_F(Events, ANewScreenSizeIsAnnouncedOnce) {
    int resizes = 0;
    UICamera::onScreenResize = [&] { ++resizes; };
    a->updateAnchors = UIRect::AnchorUpdate::OnStart;
    a->SetAnchor(ui);
    RunFrames(2);
    SetRenderingSize(400, 320);
    RunFrames(3);
    EXPECT_EQ(resizes, 1);
    EXPECT_EQ(a->width(), 400);
}

// ---- Raycasts

TEST_F(Events, TheTopmostVisibleWidgetIsHitInBothKindsOfPhysics) {
    for (EventType type : {EventType::UI_3D, EventType::UI_2D}) {
        events->eventType = type;
        const Ref<UIPanel> window = BrixTools::AddChild<UIPanel>(ui);
        const Ref<UIWidget> top = AddEar("Top", 0, window->gameObject()), below = AddEar("Below", 0);
        ASSERT_EQ(bool(top->GetComponent<BoxCollider2D>()), type == EventType::UI_2D);
        below->SetDepth(500);
        window->SetDepth(1);
        EXPECT_EQ(HitAt(30), "Top");

        window->SetClipping(UIDrawCall::Clipping::SoftClip);
        window->SetBaseClipRegion({0, 0, 40, 40});
        EXPECT_EQ(HitAt(10) + HitAt(30), "TopBelow");
        top->hitCheck = [](const Vector3& point) { return point.x < 0; };
        EXPECT_EQ(HitAt(-10) + HitAt(10), "TopBelow");
        window->SetAlpha(0);
        EXPECT_EQ(HitAt(-10), "Below");
        events->eventReceiverMask = 0;
        EXPECT_EQ(HitAt(-10), "");

        events->eventReceiverMask = -1;
        UlmarEngine::Object::DestroyImmediate(window->gameObject());
        UlmarEngine::Object::DestroyImmediate(below->gameObject());
    }
}

TEST_F(Events, OfCardsAtOneDepthTheOneThatIsSeenIsHit) {
    for (const char* name : {"White", "Red", "Green"}) {
        const Ref<UISprite> card = AddSprite(name);
        card->SetDepth(7);
        BrixTools::AddWidgetCollider(card->gameObject());
    }
    EXPECT_EQ(HitAt(0), "Green");
    EXPECT_EQ(GetColorAt({0, 0}), 0xFF00FF00);
}

TEST_F(Events, AWorldHitGoesToItsRigidBody) {
    for (EventType type : {EventType::World_3D, EventType::World_2D}) {
        events->eventType = type;
        events->eventsGoToColliders = false;
        const Ref<GameObject> cart = BrixTools::AddChild(ui), wheel = BrixTools::AddChild(cart);
        cart->SetName("Cart");
        cart->transform()->SetLocalPosition({130, 0, 0});
        wheel->SetName("Wheel");
        if (type == EventType::World_3D) {
            cart->AddComponent<Rigidbody>()->SetIsKinematic(true);
            wheel->AddComponent<BoxCollider>()->SetSize({20, 20, 20});
        } else {
            cart->AddComponent<Rigidbody2D>()->SetIsKinematic(true);
            wheel->AddComponent<BoxCollider2D>()->SetSize({20, 20});
        }
        EXPECT_EQ(HitAt(130) + HitAt(150), "Cart");
        events->eventsGoToColliders = true;
        EXPECT_EQ(HitAt(130), "Wheel");
        UlmarEngine::Object::DestroyImmediate(cart);
    }
}

TEST_F(Events, TheHighestCameraHandlesEventsAndThoseBelowAreTriedAfterIt) {
    const Ref<UICamera> upper = BrixTools::AddChild<UICamera>(ui);
    upper->cachedCamera()->SetDepth(events->cachedCamera()->depth() + 1);
    upper->cachedCamera()->SetCullingMask(0);
    RunFrames(1);
    EXPECT_EQ(UICamera::eventHandler(), upper);
    EXPECT_EQ(UICamera::FindCameraForLayer(ui->layer()), events);
    EXPECT_EQ(Finger(Began, -50), "A.Press+ A.Select+");
    upper->SetEnabled(false);
    EXPECT_EQ(Finger(Ended, -50), "A.Press- A.Click");
}
