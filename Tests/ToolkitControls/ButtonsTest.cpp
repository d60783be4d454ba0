#include "Tests/ToolkitControls/ButtonsTest.h"
#include "ScriptApi/Physics/BoxCollider2D.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIButtonActivate.h"
#include "Toolkit/Buttons/UIButtonMessage.h"
#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Buttons/UIButtonRotation.h"
#include "Toolkit/Buttons/UIButtonScale.h"
#include "Toolkit/Buttons/UIImageButton.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Tweens/TweenAlpha.h"
#include "Toolkit/Tweens/TweenColor.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenScale.h"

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
    const Ref<UIButton> unaffordable = AddButton({100, 0});
    unaffordable->SetIsEnabled(false);
    RunFrames();
    for (const Ref<UIButton>& disabled : {button, unaffordable})
        EXPECT_EQ(SpriteOf(disabled)->color(), Color::grey()) << "a disabled button must start in its disabled colour";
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
    TweenColor::Begin(button->gameObject(), 1, Color::red());
    button->SetEnabled(false);
    RunFrames(2);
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
