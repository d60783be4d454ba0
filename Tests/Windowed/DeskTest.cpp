// Canvases and the immediate-mode GUI in a real window, under a real mouse and keyboard.
#include "Packer/UI/CanvasAuthoring.h"
#include "Platform/App/Services/Alert.h"
#include "Platform/App/Services/LocalGameCenter.h"
#include "Runtime/Player/EngineInterface.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/IMGUI/Layout/GUILayout.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Social/GameCenterPlatform.h"
#include "ScriptApi/UI/Controls/ScrollRect.h"
#include "ScriptApi/UI/Image.h"
#include "ScriptApi/UI/Text/InputField.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/Support/WindowedGame.h"
#include <SDL.h>
#include <gmock/gmock.h>
#include <unistd.h>

using namespace UlmarEngine;

namespace {
/// Records the input that scripts get, and shows a window with a button, a text field and a list, 250 pixels from the
/// left.
class Desk : public ScriptBehaviour {
public:
    static void Describe(Description<Desk>& type) {
        type.Class<ScriptBehaviour>("Test.Desk");
        type.Method("Start", &Desk::Start);
        type.Method("Update", &Desk::Update);
        type.Method("OnGUI", &Desk::OnGUI);
    }
    String typed = "", note = "";
    // Update adds every frame's movement to this and to looked, so a test can run several frames
    // and then check the sum.
    float wheel = 0;
    Vector2 looked; // as a shooter turns its view
    Vector3 firstMousePosition;
    // Indexed by button: 0 is the left one, 1 the right one. Each counts the frames in which its
    // button went down, not those in which it is held.
    int presses[3] = {};
    int clicks = 0, returns = 0, tabs = 0;
    Vector2 scroll;
    // While this is false, OnGUI draws no window, so the text field is no longer called either,
    // even if it is being edited.
    bool isOpen = true;

private:
    // Keeps what a script is told before the test has moved the mouse.
    void Start() { firstMousePosition = Input::mousePosition(); }
    void Update() {
        typed += Input::inputString();
        wheel += Input::mouseScrollDelta().y;
        looked += Vector2(Input::GetAxis("Mouse X"), Input::GetAxis("Mouse Y"));
        for (int button : {0, 1, 2}) presses[button] += Input::GetMouseButtonDown(button);
        returns += Input::GetKeyDown(KeyCode::Return);
        tabs += Input::GetKeyDown(KeyCode::Tab);
    }
    void OnGUI() {
        // The window covers x from 250 to 450 and y from 0 to 300. The canvas's controls end at x
        // = 210, so a click meets one kind of GUI or the other.
        if (isOpen) GUI::Window(1, {250, 0, 200, 300}, {this, &Desk::FillWindow}, "Desk");
    }
    void FillWindow(int32_t) {
        clicks += GUILayout::Button("Count", {GUILayout::Height(40)});
        // The result goes back in as the next call's text, so the script changes the text while it
        // is being edited: "Ada" becomes "ADA".
        note = GUILayout::TextField(note, GUI::skin()->textField(), {GUILayout::Height(40)}).ToUpper();
        scroll = GUILayout::BeginScrollView(scroll);
        // Far more than the window's 300 pixels, so that the view has something to scroll.
        GUILayout::Space(1000);
        GUILayout::EndScrollView();
    }
};

/// Two text fields, one above the other, and a hero who jumps.
class Login : public ScriptBehaviour {
public:
    static void Describe(Description<Login>& type) {
        type.Class<ScriptBehaviour>("Test.Login");
        type.Method("Update", &Login::Update);
        type.Method("OnGUI", &Login::OnGUI);
    }
    String name = "", password = "";
    int jumps = 0, backTabs = 0;

private:
    void Update() {
        jumps += Input::GetKeyDown(KeyCode::Space);
        // Counts only if Shift is down in the same frame in which Tab goes down, so a test has to
        // press them together.
        backTabs += Input::GetKeyDown(KeyCode::Tab) && Input::GetKey(KeyCode::LeftShift);
    }
    void OnGUI() {
        // The layout puts name at the top, from y = 0 to about 40, where the tests click at y =
        // 20. The password field follows beneath it and is reached by Tab.
        for (String* text : {&name, &password})
            *text =
                GUILayout::TextField(*text, GUI::skin()->textField(), {GUILayout::Width(200), GUILayout::Height(40)});
    }
};

// The rectangle counts y downwards from the parent's upper left corner, while anchored positions
// count it upwards. So {10, 10, 200, 30} is pinned at (10, -10) with a size of 200 by 30.
template <class T> Ref<T> Put(const Ref<Transform>& parent, const char* name, const Rect& fromUpperLeft) {
    const RectPlace place = RectPlace::Pinned({0, 1}, {fromUpperLeft.x, -fromUpperLeft.y}, fromUpperLeft.size());
    return PlaceRect(parent, name, place)->gameObject()->AddComponent<T>();
}

// The tests click at fixed points that follow from this layout. The field covers x 10 to 210 and y
// 10 to 40, the list y 100 to 300. Whoever moves an element has to change those points too.
void MakeDesk(const Ref<Transform>& scene) {
    AddComponent(Place(scene, "Eye"), "Camera");
    Place(scene, "Desk")->gameObject()->AddComponent<Desk>();
    // Without an event system, the canvas's field and list would get no clicks, drags or wheel
    // turns.
    PlaceEventSystem(scene);
    const Ref<RectTransform> canvas = PlaceCanvas(scene, "Canvas", RenderMode::ScreenSpaceOverlay);

    const Ref<UI::Image> back = Put<UI::Image>(canvas, "Field", {10, 10, 200, 30});
    const Ref<UI::Text> label = Put<UI::Text>(back->transform(), "Label", {0, 0, 200, 30});
    label->SetFont(Resources::GetBuiltinResource<Font>("Arial.ttf"));
    back->gameObject()->AddComponent<UI::InputField>()->SetTextComponent(label);

    const Ref<UI::ScrollRect> list = Put<UI::ScrollRect>(canvas, "List", {10, 100, 200, 200});
    // The rows are 1000 pixels high in a list of 200, which leaves 800 to scroll.
    list->SetContent(Put<UI::Image>(list->transform(), "Rows", {0, 0, 200, 1000})->rectTransform());
    // With inertia the rows would go on moving after a drag, and a position read then could not be
    // compared with a later one.
    list->SetInertia(false);
}

// The name has to belong to an active object in the scene, since the result of the search is used
// at once.
template <class T> Ref<T> Find(const char* name) { return GameObject::Find(name)->GetComponent<T>(); }
} // namespace

TEST(Window, AnswersToARealMouseAndKeyboard) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    const auto desk = Find<Desk>("Desk");
    EXPECT_TRUE(Input::mousePresent());
    EXPECT_FALSE(TouchScreenKeyboard::isSupported());
    // The window counts y from its upper edge and Input from the lower one, hence the subtraction
    // below.
    game.MoveMouse({30, 400});
    EXPECT_EQ(Input::mousePosition(), Vector3(30, float(Screen::height() - 400), 0));

    // The canvas's field is edited in place.
    const auto field = Find<UI::InputField>("Field");
    game.Click({100, 20});
    game.Type("Hello, wor");
    game.PressKey("BackSpace");
    EXPECT_EQ(field->text(), "Hello, wo");
    // Dragging from the left end past the last letter selects all nine characters. After copying,
    // End drops the selection, so that the paste is added behind the text instead of replacing it.
    game.Drag({11, 20}, {180, 20});
    game.PressKey("c", "Control_L");
    game.PressKey("End");
    game.PressKey("v", "Control_L");
    game.PressKey("Return");
    EXPECT_EQ(field->text(), "Hello, woHello, wo");
    EXPECT_FALSE(field->isFocused());
    // Scripts still get the characters while a canvas field is edited: BackSpace as \b and Return
    // as \n. The shortcuts with Control add nothing.
    EXPECT_EQ(desk->typed, "Hello, wor\b\n");

    const auto rows = Find<RectTransform>("Rows");
    // The pointer goes up by 160 pixels and takes the rows with it. It ends at y = 120, still over
    // the list, so the wheel below turns there without another move.
    game.Drag({100, 280}, {100, 120});
    const float dragged = rows->anchoredPosition().y;
    EXPECT_GT(dragged, 100);
    game.TurnWheel(-2);
    EXPECT_GT(rows->anchoredPosition().y, dragged);
    EXPECT_EQ(desk->wheel, -2);

    // The immediate-mode GUI, whose text field opens the shell's line for typing.
    game.Click({350, 40});
    EXPECT_EQ(desk->clicks, 1);
    // This point is below the button and the text field, within the scroll view. One notch towards
    // the user moves the view by 60 pixels.
    game.MoveMouse({350, 200});
    game.TurnWheel(-1);
    EXPECT_EQ(desk->scroll.y, 60);
    game.Click({350, 90});
    game.Type("Grace");
    desk->note = ""; // as a chat does once a line is sent
    // The shell's line needs a frame to take over the text that the script has cleared. Otherwise
    // "Ada" could be added to "Grace".
    game.RunFrames();
    game.Type("Ada");
    game.PressKey("Tab");
    EXPECT_EQ(desk->tabs, 1) << "a game's forms go on to the next field";
    game.PressKey("Return");
    EXPECT_EQ(desk->note, "ADA");
    EXPECT_EQ(desk->typed, "Hello, wor\b\n");
    // The one that is counted is the Return that ended the canvas's field. Tab is passed on to the
    // game, but this second Return isn't.
    EXPECT_EQ(desk->returns, 1) << "text typed into the shell's line presses none of the game's keys";
    // Opens the line once more, so that it is open when the window with its text field vanishes.
    game.Click({350, 90});
    desk->isOpen = false;
    game.MoveMouse({350, 400}); // runs a few frames
    game.PressKey("Return");
    EXPECT_EQ(desk->returns, 2) << "the line should close with the text field";

    // Keys that are meant for what is in front of the game
    App::ShowAlert("Leaderboards", "None yet", {"OK"});
    game.Type("x");
    // Return presses the alert's only button. Neither this key nor the x may reach the script
    // behind it.
    game.PressKey("Return");
    EXPECT_FALSE(App::IsAlertShown());
    EngineSetPaused(true); // as for a movie
    game.Type("y");
    game.PressKey("Return");
    EngineSetPaused(false);
    // Keys pressed during the pause would show up in these frames if they had only been held back.
    game.RunFrames(3);
    EXPECT_EQ(desk->returns, 2);
    // The second \n is from the Return after the window was closed; x and y are missing.
    EXPECT_EQ(desk->typed, "Hello, wor\b\n\n");
}

TEST(Window, TellsTheMousesButtonsApart) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    const auto desk = Find<Desk>("Desk");
    EXPECT_EQ(desk->looked, Vector2()) << "a mouse that appears in the window hasn't moved";
    EXPECT_EQ(desk->firstMousePosition, Vector3(240, 240, 0)) << "in the corner, a map that scrolls there would drift";
    game.MoveMouse({30, 380});
    // A pixel counts as a tenth, and up is positive: 30 pixels to the right and 380 down give (3,
    // -38). The movement starts at the window's upper left corner, although Start was told the
    // middle.
    EXPECT_EQ(desk->looked, Vector2(3, -38));

    // Outside the window, on the left. The sum is cleared there, so that only the return at the
    // right edge is checked, which would count as a jump of about 500 pixels.
    game.MoveMouse({-50, 380});
    desk->looked = {};
    game.MoveMouse({470, 380});
    EXPECT_EQ(desk->looked, Vector2()) << "it has come back at the other side";
    // SDL knows the window by the pointer that is over it, so the mouse has to be inside at this
    // point. The new height changes the pointer's distance from the lower edge, which must not
    // count as movement. The ten pixels to the left that follow give -1.
    SDL_SetWindowSize(SDL_GetMouseFocus(), 480, 560);
    game.RunFrames(5);
    game.MoveMouse({460, 380});
    EXPECT_EQ(desk->looked, Vector2(-1, 0)) << "a window that grows doesn't move it";

    // The right button is over "Count", but the GUI's button answers to the left one only. The
    // presses add up, so the right one still counts as 1 after the left click.
    game.RightClick({350, 40});
    EXPECT_THAT(desk->presses, testing::ElementsAre(0, 1, 0));
    EXPECT_EQ(desk->clicks, 0);
    game.Click({350, 40});
    EXPECT_THAT(desk->presses, testing::ElementsAre(1, 1, 0));
    EXPECT_EQ(desk->clicks, 1);
}

TEST(Window, ALockedCursorOnlyTurnsTheView) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    const auto desk = Find<Desk>("Desk");
    const Vector3 middle(float(Screen::width()) / 2, float(Screen::height()) / 2, 0);
    game.MoveMouse({100, 100});
    // Clears what the move to (100, 100) has added, so that only the effect of locking is left.
    desk->looked = {};
    Screen::SetLockCursor(true);
    game.RunFrames(3);
    EXPECT_EQ(desk->looked, Vector2()) << "it is in the middle without a movement";
    // Ten pixels up in the window are -10, which the script gets as +1. The reported position
    // stays in the middle all the while.
    game.MoveMouseBy({30, -10});
    EXPECT_EQ(desk->looked, Vector2(3, 1));
    EXPECT_EQ(Input::mousePosition(), middle);

    // No button has this number, so 0 can only come from a press on "Yes".
    int choice = -1;
    App::ShowAlert("Rate us", "Now?", {"Yes", "No"}, [&](int button) { choice = button; });
    game.RunFrames();
    game.Click({240, 260});
    EXPECT_EQ(choice, 0) << "the user needs the pointer for an alert";
    EXPECT_EQ(desk->looked, Vector2(3, 1));
    // Ten pixels to the right add 1 to the 3 from before the alert. What the pointer did on its
    // way to the alert's button isn't in the sum.
    game.MoveMouseBy({10, 0});
    EXPECT_EQ(desk->looked, Vector2(4, 1)) << "afterwards it is locked again";
    desk->looked = {3, 1};

    // Escape gives the pointer back. That mustn't turn the view, and the next move is reported at
    // its real place again instead of the middle.
    game.PressKey("Escape");
    EXPECT_EQ(desk->looked, Vector2(3, 1));
    game.MoveMouse({30, 400});
    EXPECT_EQ(Input::mousePosition(), Vector3(30, float(Screen::height() - 400), 0));
}

TEST(Window, KnowsTheKeysOfALayoutWithoutLatinLetters) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    game.SetKeyboardLayout("ru");
    game.Click({100, 20});
    const char *a = "Cyrillic_ef", *c = "Cyrillic_es", *v = "Cyrillic_em"; // what the layout has on these keys
    game.PressKey(a);
    // The shortcuts go by the key's place, not its letter: these keys are A and C on a Latin
    // layout, so they select all and copy. End and the key at V's place then double the one
    // letter.
    for (const char* key : {a, c}) game.PressKey(key, "Control_L");
    game.PressKey("End");
    game.PressKey(v, "Control_L");
    EXPECT_EQ(Find<UI::InputField>("Field")->text(), "фф");
}

// The last place that was reported for the input method's list of candidates. It outlives a test,
// so it is read only after something has been composed.
static SDL_Rect s_CandidatesPlace;
/// Stands in for SDL's function, which tells the input method.
extern "C" void SDL_SetTextInputRect(const SDL_Rect* place) { s_CandidatesPlace = *place; }

/// What an input method sends for composed text.
static void Compose(WindowedGame& game, const std::string& text) {
    SDL_Event event = {.type = SDL_TEXTEDITING_EXT};
    // The extended event holds only a pointer, and whoever takes it from the queue frees the text
    // with SDL_free. So it needs a copy of its own from SDL's allocator.
    event.editExt.text = SDL_strdup(text.c_str());
    SDL_PushEvent(&event);
    game.RunFrames(3);
}

TEST(Window, AFieldKeepsTheTextThatIsBeingComposedWhenItIsLeft) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    const auto field = Find<UI::InputField>("Field");
    // 14 characters of three bytes each are 42 bytes, and the plain event has room for 32.
    const std::string sentence = "わたしはにほんごをはなします"; // longer than SDL's plain event for composed text
    const Vector2 canvasField = {100, 20}, guiField = {350, 90}, nothing = {100, 450};
    game.Click(canvasField);
    Compose(game, sentence);
    // While it is being composed, the text is already shown in the label. Leaving the field below
    // makes it part of the field's own text.
    EXPECT_EQ(field->textComponent()->text(), sentence);
    EXPECT_NEAR(s_CandidatesPlace.x, 10 + 14 * 14, 3) << "behind 14 characters of 14 pixels";
    EXPECT_NEAR(s_CandidatesPlace.y, 10 + 14, 3) << "below the first line";
    game.Click(guiField);
    EXPECT_EQ(field->text(), sentence);

    Compose(game, "국");
    EXPECT_GT(s_CandidatesPlace.y, 400) << "the shell's line is at the lower edge";
    // A click into the same field also ends the composing and keeps the syllable.
    game.Click(guiField);
    const auto desk = Find<Desk>("Desk");
    EXPECT_EQ(desk->note, "국");
    SDL_Event commit = {.type = SDL_TEXTINPUT};
    // The plain event carries its text in an array of its own, so the same event can be pushed
    // twice.
    SDL_strlcpy(commit.text.text, "국", sizeof(commit.text.text));
    SDL_PushEvent(&commit);
    game.Click(nothing);
    EXPECT_EQ(desk->note, "국") << "some input methods commit the text too";
    // Only the first commit after the composing is taken as a repetition. The same text sent again
    // counts as typed and is added.
    SDL_PushEvent(&commit);
    game.RunFrames(3);
    EXPECT_EQ(desk->note, "국국");
}

TEST(Window, AKeyThatTheInputMethodLeavesAloneComesAfterTheComposedText) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    const Vector2 canvasField = {100, 20}, guiField = {350, 90};
    game.Click(canvasField);
    Compose(game, "안");
    // The space ends the composing, so the syllable has to go into the field first and the space
    // behind it. If the key overtook it, the result would be " 안국".
    game.PressKey("space");
    Compose(game, "국");
    game.PressKey("Return");
    EXPECT_EQ(Find<UI::InputField>("Field")->text(), "안 국");
    game.Click(guiField);
    Compose(game, "국");
    game.PressKey("Return");
    EXPECT_EQ(Find<Desk>("Desk")->note, "국");
    EXPECT_FALSE(SDL_IsTextInputActive()) << "it would take the first key after a chat from the game";
}

TEST(Window, NoInputMethodComposesAPassword) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    const auto field = Find<UI::InputField>("Field");
    field->SetContentType(UI::InputField::ContentType::Password);
    game.Click({100, 20});
    // The composed character is to be dropped, and the keys typed after it are to arrive as they
    // are, with their capitals and signs.
    Compose(game, "这");
    game.Type("pA$\"1");
    EXPECT_EQ(field->text(), "pA$\"1");

    // The last argument makes the line a secure one, so it has to refuse composed text just like
    // the canvas's field.
    const Ref<TouchScreenKeyboard> line =
        TouchScreenKeyboard::Open("", TouchScreenKeyboardType::Default, false, false, true);
    game.RunFrames(3);
    Compose(game, "这");
    game.Type("pA$\"1x");
    game.PressKey("BackSpace");
    EXPECT_EQ(line->text(), "pA$\"1");
    // What was typed into the line mustn't have reached the field that was open before.
    EXPECT_EQ(field->text(), "pA$\"1");
}

TEST(Window, AKeyThatIsHeldWhenAFieldOpensIsNotTypedThere) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    // Sends what SDL sends for a held D: a key event and a text event behind it. Only the key
    // event says whether it is a repetition, so the text has to be judged by the key before it.
    // The key is never let go in between.
    const auto hold = [&](bool isRepeat) {
        SDL_Event key = {.type = SDL_KEYDOWN}, text = {.type = SDL_TEXTINPUT};
        key.key.repeat = isRepeat;
        key.key.keysym = {.scancode = SDL_SCANCODE_D, .sym = SDLK_d, .mod = 0, .unused = 0};
        text.text.text[0] = 'd';
        SDL_PushEvent(&key);
        SDL_PushEvent(&text);
        game.RunFrames(3);
    };
    // The key goes down before any field is open. The repetitions that follow in each field belong
    // to this press and must not be typed.
    hold(false);
    for (const Vector2 field : {Vector2(100, 20), Vector2(350, 90)}) {
        game.Click(field);
        hold(true);
    }
    EXPECT_EQ(Find<UI::InputField>("Field")->text(), "");
    EXPECT_EQ(Find<Desk>("Desk")->note, "");
    // A new press in the field that is open now counts, and so do its repetitions: one d each, in
    // capitals "DD".
    for (bool isRepeat : {false, true}) hold(isRepeat);
    EXPECT_EQ(Find<Desk>("Desk")->note, "DD");
}

TEST(Window, FieldsOfDifferentKindsTakeTurns) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    const Vector2 canvasField = {100, 20}, guiField = {350, 90};
    game.Click(guiField);
    game.Type("a");
    game.Click(canvasField);
    game.Type("b");
    SDL_SetClipboardText("10.0.0.7\n"); // as another program copies a line
    game.Click(guiField);
    game.PressKey("v", "Control_L");
    EXPECT_EQ(Find<UI::InputField>("Field")->text(), "b");
    EXPECT_EQ(Find<Desk>("Desk")->note, "A10.0.0.7");
}

// A space shows where the keys go: in a field it is a character, outside it makes the hero jump.
TEST(Window, TabGoesToTheNextFieldAndAPressBesideLeavesIt) {
    const auto makeLogin = [](const Ref<Transform>& scene) {
        Place(scene, "Login")->gameObject()->AddComponent<Login>();
    };
    WindowedGame game({{"Login", makeLogin}}, {.registerScripts = [] { RegisterTypes<Login>(); }});
    const auto login = Find<Login>("Login");
    game.Click({50, 20});
    game.Type("Ada");
    game.PressKey("Tab");
    game.Type("secret ");
    game.PressKey("Tab", "Shift_L");
    EXPECT_EQ(login->backTabs, 1) << "the toolkit's forms ask for both keys";
    game.Type(" B");
    // Both spaces so far, the one behind "secret" and the one before "B", went into the fields.
    EXPECT_EQ(login->jumps, 0);
    game.Click({50, 400});
    game.Type(" ");
    game.Click({50, 20});
    // Escape leaves the field but keeps its text, so the next space is the second jump after the
    // one that followed the press beside the fields.
    game.PressKey("Escape");
    game.Type(" ");
    EXPECT_EQ(login->jumps, 2);
    EXPECT_EQ(login->name, "Ada B");
    EXPECT_EQ(login->password, "secret ");

    game.Click({50, 20});
    // The level is loaded while the field is open. The new level has its own Login, whose count
    // starts at 0, so it is looked up again below.
    Application::LoadLevel("Login");
    game.RunFrames(3);
    game.PressKey("Tab");
    game.Type(" ");
    EXPECT_EQ(Find<Login>("Login")->jumps, 1) << "nothing was typed into in this level";
}

TEST(Window, AGamepadPluggedInMeanwhileIsAJoystick) {
    WindowedGame game({{"Sea", [](auto& scene) { AddComponent(Place(scene, "Eye"), "Camera"); }}});
    // A negative index means that SDL couldn't make the device, and the test ends there.
    const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                                SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(index, 0) << SDL_GetError();
    SDL_Joystick* pad = SDL_JoystickOpen(index);
    game.RunFrames(2);
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTX, SDL_JOYSTICK_AXIS_MAX);
    // SDL's vertical axis grows downwards, so its minimum is a stick pushed up, which scripts get
    // as +1.
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTY, SDL_JOYSTICK_AXIS_MIN);
    SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_A, SDL_PRESSED);
    game.RunFrames(3);
    EXPECT_EQ(Vector2(Input::GetAxisRaw("Horizontal"), Input::GetAxisRaw("Vertical")), Vector2(1, 1));
    EXPECT_TRUE(Input::GetKey(KeyCode::Joystick1Button14));

    for (const uint8_t state : {SDL_PRESSED, SDL_RELEASED}) { // a tap between two frames
        SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_B, state);
        // SDL notes a virtual button's state only when it updates. Without a call for each state,
        // the release would overwrite the press and there would be no tap to report.
        SDL_JoystickUpdate();
    }
    game.RunFrames(2);
    // The tap is over before the frame begins, yet scripts have to see the key down for a while.
    // Two frames later it must be up.
    EXPECT_TRUE(Input::GetKey(KeyCode::Joystick1Button13));
    game.RunFrames(2);
    EXPECT_FALSE(Input::GetKey(KeyCode::Joystick1Button13));

    // Neither the stick nor the first button is let go before this, so the game has to reset both
    // by itself.
    SDL_JoystickClose(pad);
    SDL_JoystickDetachVirtual(index);
    game.RunFrames(3);
    EXPECT_EQ(Input::GetAxisRaw("Horizontal"), 0);
    EXPECT_FALSE(Input::GetKey(KeyCode::Joystick1Button14)) << "it was unplugged with the button held";
}

TEST(Window, PlayersKeepTheirNumbersWhileAPadDropsOut) {
    WindowedGame game({{"Sea", [](auto& scene) { AddComponent(Place(scene, "Eye"), "Camera"); }}});
    const auto plugIn = [&] {
        const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                                    SDL_CONTROLLER_BUTTON_MAX, 0);
        SDL_Joystick* pad = SDL_JoystickOpen(index);
        game.RunFrames(2);
        SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_A, SDL_PRESSED);
        game.RunFrames(3);
        return pad;
    };
    // The pads are plugged in from left to right, so first becomes player one.
    SDL_Joystick *first = plugIn(), *second = plugIn();
    // With only the first pad's button held, the pair tells the two players apart.
    SDL_JoystickSetVirtualButton(second, SDL_CONTROLLER_BUTTON_A, SDL_RELEASED);
    game.RunFrames(3);
    const auto pressed = [] {
        return std::pair(Input::GetKey(KeyCode::Joystick1Button14), Input::GetKey(KeyCode::Joystick2Button14));
    };
    EXPECT_EQ(pressed(), std::pair(true, false));
    // Index 0 is the first pad. Afterwards the second moves up to index 0 in SDL's list, but in
    // the game it has to remain Joystick2.
    SDL_JoystickDetachVirtual(0);
    SDL_JoystickClose(first);
    game.RunFrames(3);
    EXPECT_EQ(pressed(), std::pair(false, false));
    SDL_JoystickSetVirtualButton(second, SDL_CONTROLLER_BUTTON_A, SDL_PRESSED);
    game.RunFrames(3);
    EXPECT_EQ(pressed(), std::pair(false, true));
    // The new pad gets the number that became free, not a third one.
    first = plugIn();
    EXPECT_EQ(pressed(), std::pair(true, true));
    for (SDL_Joystick* pad : {first, second}) {
        // The remaining pad moves up when one is removed, so it is index 0 both times.
        SDL_JoystickDetachVirtual(0);
        SDL_JoystickClose(pad);
    }
}

TEST(Window, TheGameEndsWithItsDisplay) {
    const TemporaryRoot folder;
    // In this style the child process starts the program afresh and runs the test up to the
    // statement, instead of going on from a fork of a process with threads.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto play = [] {
        WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
        game.CrashDisplay();
        constexpr int kTimeoutInSeconds = 60;
        // If the game hangs without its display, the signal ends the child. That isn't an exit
        // with code 0, so the test fails instead of waiting forever.
        alarm(kTimeoutInSeconds);
        game.RunFrames(3);
        // Leaves at once, without destructors, so that the game isn't taken down in the usual way
        // without a display.
        _exit(0);
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}

TEST(Window, TheSocialScreensLieOverTheGameUntilTheyAreClosed) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    App::LocalGameCenter service("");
    App::GameCenter::installed = &service;
    const auto social = New<SocialPlatforms::GameCenter::GameCenterPlatform>();
    service.Authenticate([](const std::string&) {});
    service.ReportAchievement({.id = "storm", .percentComplete = 40}, [](const std::string&) {});
    service.ReportScore("fish", 120, [](const std::string&) {});
    social->ShowAchievementsUI();
    // Asked for while the first screen is still open, so the two have to be closed one after the
    // other.
    social->ShowLeaderboardUI();

    const auto desk = Find<Desk>("Desk");
    const Vector2 count = {350, 40}, ok = {240, 300};
    for (int screen = 0; screen < 2; ++screen) {
        // The click is aimed at the GUI's button behind the screen and must not get through. Only
        // the next one, on OK, closes the screen.
        game.Click(count);
        EXPECT_EQ(desk->clicks, 0);
        game.Click(ok);
    }
    game.Click(count);
    EXPECT_EQ(desk->clicks, 1);
}

TEST(Window, AnInputMethodLeavesTheKeysToTheGameWhileNoFieldIsEdited) {
    WindowedGame game({{"Desk", MakeDesk}}, {.registerScripts = [] { RegisterTypes<Desk>(); }});
    const auto desk = Find<Desk>("Desk");
    const Vector2 canvasField = {100, 20}, guiField = {350, 90}, nothing = {100, 450};
    // No field is open, so this must neither reach the script nor keep the input method active.
    // The keys after it arrive as usual.
    Compose(game, "ｗ");
    EXPECT_FALSE(SDL_IsTextInputActive()) << "it would go on composing what is pressed";
    game.Type("w A");
    EXPECT_EQ(desk->typed, "w A");
    game.Click(canvasField);
    EXPECT_TRUE(SDL_IsTextInputActive());
    Compose(game, "か");
    // Leaving the field keeps the composed character and turns text input off. The immediate-mode
    // field then has to turn it on again.
    game.Click(nothing);
    EXPECT_EQ(Find<UI::InputField>("Field")->text(), "か");
    EXPECT_FALSE(SDL_IsTextInputActive());
    game.Click(guiField);
    EXPECT_TRUE(SDL_IsTextInputActive());
}
