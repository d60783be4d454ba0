#include "Tests/ToolkitControls/ButtonsTest.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIKeyBinding.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"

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

TEST_F(Buttons, EscapeAnswersOnlyTheDialogueOnTopAlsoIfThatHasNoHighlight) {
    const auto bind = [&](const Ref<UIButton>& button, const char* entry) {
        Log(button->onClick, entry);
        button->gameObject()->AddComponent<UIKeyBinding>()->keyCode = KeyCode::Escape;
    };
    const Ref<UIPanel> dialogue = Add<UIPanel>();
    dialogue->SetDepth(1);
    AddTouchable({}, {600, 600}, dialogue->gameObject());
    bind(AddButton({0, 100}), "quit");
    bind(AddControl<UIButton>({}, {60, 40}, dialogue->gameObject()), "no");
    SpriteOf(dialogue->GetComponentInChildren<UIButton>())->SetDepth(1);
    RunFrames(2);
    for (const char* entry : {"no", "quit"}) {
        TypeKey(KeyCode::Escape);
        EXPECT_THAT(TakeLog(), ElementsAre(entry));
        dialogue->gameObject()->SetActive(false);
    }
}

TEST_F(Buttons, APadsFirstPressCountsAfterTheMouseHasClosedAMenu) {
    const Ref<UIKeyNavigation> resume = AddControl<UIKeyNavigation>({0, 100});
    const Ref<UIButton> jump = AddButton();
    Log(jump->onClick, "jump");
    jump->gameObject()->AddComponent<UIKeyBinding>()->keyCode = KeyCode::JoystickButton0;
    const Ref<UICamera> events = UICamera::first();
    for (const bool isEnabled : {false, true}) events->SetEnabled(isEnabled); // so it updates after the binding
    UICamera::SetCurrentScheme(UICamera::ControlScheme::Controller);
    UICamera::SetHoveredObject(resume->gameObject());
    RunFrames(2);
    MoveMouse({200, 100});
    resume->gameObject()->SetActive(false);
    TypeKey(KeyCode::JoystickButton0);
    EXPECT_THAT(TakeLog(), ElementsAre("jump"));
}

TEST_F(Buttons, ABoundPadButtonWorksAlsoIfControlsTakeNoKeys) {
    AddControl<UIKeyNavigation>({0, 100});
    const Ref<UIButton> jump = AddButton();
    Log(jump->onClick, "jump");
    jump->gameObject()->AddComponent<UIKeyBinding>()->keyCode = KeyCode::JoystickButton0;
    UICamera::first()->useKeyboard = UICamera::first()->useController = false;
    RunFrames();
    Tap({0, 100});
    TypeKey(KeyCode::JoystickButton0);
    EXPECT_THAT(TakeLog(), ElementsAre("jump"));
}

TEST_F(Dialogue, IsAnsweredOnceByReturnAlsoIfThatIsBound) {
    Log(name->gameObject()->AddComponent<UIButton>()->onClick, "name");
    Bind(KeyCode::Return, ok, "ok");
    const Ref<UICamera> events = UICamera::first();
    for (const bool updatesFirst : {true, false}) { // the event camera, before the binding
        if (!updatesFirst)
            for (const bool isEnabled : {false, true}) events->SetEnabled(isEnabled);
        for (const auto& [control, entry] : {std::pair(name, "name"), {ok, "ok"}}) {
            UICamera::SetCurrentScheme(UICamera::ControlScheme::Controller);
            UICamera::SetHoveredObject(control->gameObject());
            for (const KeyCode enter : {KeyCode::Return, KeyCode::KeypadEnter}) {
                TypeKey(enter);
                EXPECT_THAT(TakeLog(), ElementsAre(entry)) << "only what is highlighted, and once";
            }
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

TEST_F(Buttons, AMessageOverAControlLeavesItTheHighlight) {
    const Ref<UIKeyNavigation> play = AddControl<UIKeyNavigation>({0, 100}), shop = AddControl<UIKeyNavigation>();
    const Ref<UIPanel> message = Add<UIPanel>();
    message->SetDepth(1);
    AddTouchable({}, {200, 30}, message->gameObject());
    message->gameObject()->SetActive(false);
    UICamera::SetHoveredObject(play->gameObject());
    Steer("Vertical", -1);
    message->gameObject()->SetActive(true);
    RunFrames(2);
    EXPECT_EQ(UIKeyNavigation::current(), shop);
    Steer("Vertical", 1);
    EXPECT_EQ(UIKeyNavigation::current(), play);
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
