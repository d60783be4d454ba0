#include "Platform/App/SteppedMachine.h"
#include "Runtime/Device/Keyboard.h"
#include "Runtime/Input/InputManager.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "Tests/ToolkitText/TextWorld.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Images/UITexture.h"
#include "Toolkit/Text/UIInput.h"

using Validation = UIInput::Validation;

namespace {
struct TestKeyboard : IKeyboard {
    TestKeyboard() { installed = this; }
    void Show(const KeyboardOptions& shownWith, const std::string& first) override {
        options = shownWith;
        text = first;
        isActive = true;
        isDone = wasCanceled = false;
    }
    void Hide() override {
        isActive = false;
        isDone = true;
    }
    void SetText(const std::string& newText) override { text = newText; }
    std::string GetText() override { return text; }
    bool IsActive() override { return isActive; }
    bool IsDone() override { return isDone; }
    bool WasCanceled() override { return wasCanceled; }
    void UpdateInputHidden() override {}

    KeyboardOptions options;
    std::string text;
    bool isActive = false, isDone = false, wasCanceled = false;
};

/// Has no on-screen keyboard, so it reads the keys itself.
struct DeskInput : UIInput {
    static void Describe(Description<DeskInput>& type) { type.Class<UIInput>("Test.DeskInput"); }
    Ref<TouchScreenKeyboard> OpenKeyboard(const String&) override { return nullptr; }
};

/// A window that asks for something at once.
struct Question : ScriptBehaviour {
    static void Describe(Description<Question>& type) {
        type.Class<ScriptBehaviour>("Test.Question");
        type.Method("OnEnable", &Question::OnEnable);
    }
    void OnEnable() {
        if (answer) answer->SetIsSelected(true);
    }
    Ref<UIInput> answer;
};

/// AddInput's label begins at x = 0 and has room for ten characters.
struct InputField : TextWorld {
    template <class T = UIInput> Ref<UIInput> AddInput(bool hidesInput = false) {
        const Ref<UILabel> label = AddLabel("Name?", 100, 20);
        label->SetRawPivot(UIWidget::Pivot::Left);
        label->SetOverflowMethod(UILabel::Overflow::ClampContent);
        label->SetMultiLine(false);
        label->SetColor(Color::grey());
        BrixTools::AddWidgetCollider(label->gameObject());
        const Ref<UIInput> input = label->gameObject()->AddComponent<T>();
        input->label = label;
        input->hideInput = hidesInput;
        EventDelegate::Add(input->onChange, [this] { log += "~" + UIInput::current->value().Utf8(); });
        EventDelegate::Add(input->onSubmit, [this] { log += "!" + UIInput::current->value().Utf8(); });
        return input;
    }
    void Edit(const Ref<UIInput>& input) {
        RunFrames(2);
        input->SetIsSelected(true);
        RunFrames(3);
    }
    void Type(const char* text) {
        (keyboard.isActive || keyboard.isDone ? keyboard.text : GetInputManager().inputString) += text;
        RunFrames(1);
    }
    TestKeyboard keyboard;
    std::string log;
};
} // namespace

TEST_F(InputField, FiltersWhatItIsGiven) {
    const std::tuple<Validation, const char*, const char*> cases[] = {
        {Validation::Integer, "-12a3-.", "-123"},          {Validation::Float, "-1.2.3e-", "-1.23"},
        {Validation::Alphanumeric, "Ab_ é9", "Ab9"},       {Validation::Username, "Ab_C9", "abc9"},
        {Validation::Name, " john  sMith3", "John Smith"}, {Validation::Name, "o'Neil' 'x", "O'Neil X"},
        {Validation::Filename, "a?:`/\\b.c", "a?b.c"},     {Validation::None, "abcdefghijklm", "abcdefghijkl"},
        {Validation::None, "abcdefghijk😀", "abcdefghijk"},
    };
    const Ref<UIInput> input = AddInput();
    input->characterLimit = 12;
    for (auto [rule, given, kept] : cases) {
        input->validation = rule;
        input->SetValue(given);
        EXPECT_EQ(input->value(), kept);
    }
    input->onValidate = [](const String& text, int, char16_t ch) { return text.Length() % 2 ? u'-' : ch; };
    EXPECT_EQ(input->Validate("abcd"), "a-c-");
}

TEST_F(InputField, ATapOpensTheKeyboardAndDoneSubmitsItsLastText) {
    const Ref<UIInput> input = AddInput();
    input->validation = Validation::Username;
    RunFrames(2);
    EXPECT_EQ(std::pair(input->label->text(), input->label->color()), std::pair(String("Name?"), Color::grey()));
    SendTouch(TouchPhase::Ended, {50, 0});
    RunFrames(2);
    EXPECT_TRUE(keyboard.isActive && UICamera::inputHasFocus());
    EXPECT_EQ(keyboard.options.placeholder, "Name?");
    EXPECT_EQ(input->label->text(), "");

    Type("A!");
    EXPECT_EQ(keyboard.text, "a");
    keyboard.Hide();
    SetKey(KeyCode::Return, true); // on a desktop, this key closes the emulated keyboard
    Type("b");
    EXPECT_EQ(log, "~a~ab!ab");
    EXPECT_FALSE(input->isSelected() || UICamera::inputHasFocus());
    EXPECT_EQ(std::pair(input->label->text(), input->label->color()), std::pair(String("ab"), Color::white()));

    Edit(input);
    keyboard.Hide();
    keyboard.wasCanceled = true;
    Type("lost");
    EXPECT_EQ(log, "~a~ab!ab");
    EXPECT_FALSE(input->isSelected());
}

TEST_F(InputField, HiddenInputWorksThroughThePlaceholder) {
    const Ref<UIInput> input = AddInput(true);
    input->SetValue("old");
    Edit(input);
    EXPECT_TRUE(IsKeyboardInputHidden());
    EXPECT_EQ(input->GetSelection(), "old");
    Type("x😀");
    EXPECT_EQ(keyboard.text, "|");
    keyboard.text = "";
    RunFrames(1);
    input->SetValue("set");
    RunFrames(2);
    input->SetCursorPosition(1);
    input->SetSelectionStart(1);
    keyboard.text = "w"; // a backspace and a letter in one frame
    RunFrames(1);
    keyboard.Hide();
    Type("h");
    EXPECT_EQ(log, "~old~x😀~x~set~et~wet~whet!whet");
}

TEST_F(InputField, AFingerPlacesTheCaretAndDragsASelection) {
    const Ref<UIInput> input = AddInput(true);
    input->SetValue("abcdefgh");
    Edit(input);
    SendTouch(TouchPhase::Began, {12, 0});
    const Ref<UITexture> caret = input->caret();
    EXPECT_EQ(caret->geometry.verts[0], (Vector3{9, -10, 0}));
    SendTouch(TouchPhase::Moved, {58, 0});
    SendTouch(TouchPhase::Ended, {58, 0});
    EXPECT_EQ(input->GetLeftText() + "|" + input->GetSelection() + "|" + input->GetRightText(), "a|bcdef|gh");
    const auto highlight = GameObject::Find("Input Highlight")->GetComponent<UITexture>();
    EXPECT_EQ(highlight->geometry.verts[2], (Vector3{60, 10, 0}));
    EXPECT_TRUE(highlight->drawCall && caret->drawCall);

    RunFrames(30);
    EXPECT_FALSE(caret->enabled());
    RunFrames(25);
    EXPECT_TRUE(caret->enabled() && caret->drawCall);
    input->RemoveFocus();
    EXPECT_FALSE(caret->enabled() || highlight->enabled() || keyboard.isActive);
}

TEST_F(InputField, ScrollsToKeepTheCaretInSight) {
    const Ref<UIInput> input = AddInput(true), other = AddInput();
    Edit(input);
    Type("abcdefghijklm");
    EXPECT_EQ(std::pair(input->label->text(), input->label->alignment()),
              std::pair(String("defghijklm"), BrixText::Alignment::Right));
    other->SetValue("another field's business");
    input->SetCursorPosition(5);
    EXPECT_EQ(input->label->text(), "defghijklm");
    input->SetCursorPosition(1);
    EXPECT_EQ(std::pair(input->label->processedText(), input->label->alignment()),
              std::pair(String("bcdefghijk"), BrixText::Alignment::Left));
    input->SetCursorPosition(99);
    EXPECT_EQ(input->cursorPosition(), 13);
    input->label->SetWidth(200); // as the device may be turned
    RunFrames(1);
    EXPECT_EQ(input->label->text(), "abcdefghijklm");
}

TEST_F(InputField, ABackspaceWithinTypedTextTakesTheCharacterBeforeIt) {
    const Ref<UIInput> input = AddInput(true);
    input->SetValue("xy");
    Edit(input);
    input->SetCursorPosition(1);
    Type("ab\b\b\bc");
    EXPECT_EQ(input->value(), "cy");
    input->characterLimit = 3;
    Type("😀"); // takes two UTF-16 units
    EXPECT_EQ(input->value(), "cy");
    input->characterLimit = 0;
    input->SetValue("a😀");
    input->SetCursorPosition(2);
    input->SetSelectionStart(2);
    Type("b");
    EXPECT_EQ(input->value(), "ab😀");
}

TEST_F(InputField, TypingALetterThatMovesAnAxisKeepsTheFocus) {
    const Ref<UIInput> input = AddInput();
    AddLabel("Elsewhere")->gameObject()->AddComponent<UIKeyNavigation>();
    Edit(input);
    SetKey(KeyCode::D, true);
    RunFrames(30);
    EXPECT_TRUE(input->isSelected());
}

TEST_F(InputField, IsSavedOnSubmitButNotOnLeaving) {
    PlayerPrefs::SetString("Captain", "Ada");
    const Ref<UIInput> input = AddInput();
    input->savedAs = "Captain";
    Edit(input);
    Type("m");
    input->RemoveFocus();
    EXPECT_EQ(input->value() + PlayerPrefs::GetString("Captain"), "AdamAda");
    input->Submit();
    EXPECT_EQ(PlayerPrefs::GetString("Captain"), "Adam");
    input->SetValue("");
    EXPECT_FALSE(PlayerPrefs::HasKey("Captain"));
}

TEST_F(InputField, APasswordIsNeitherShownNorSaved) {
    const Ref<UIInput> input = AddInput<DeskInput>();
    input->inputType = UIInput::InputType::Password;
    input->savedAs = "Secret";
    Edit(input);
    Type("ab");
    GetInputManager().compositionString = "c";
    RunFrames(1);
    EXPECT_EQ(input->label->text(), "***");
    input->Submit();
    EXPECT_FALSE(PlayerPrefs::HasKey("Secret"));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("never saved")));
}

TEST_F(InputField, ComposedTextGoesInAtTheCaret) {
    const Ref<UIInput> input = AddInput<DeskInput>();
    Edit(input);
    Type("abcd");
    input->SetCursorPosition(2);
    input->SetSelectionStart(2);
    GetInputManager().compositionString = "ni";
    RunFrames(1);
    EXPECT_EQ(input->label->text(), "abnicd");
    GetInputManager().compositionString = "";
    Type("N");
    EXPECT_EQ(input->value(), "abNcd");

    const Ref<UIInput> withHiddenKeyboard = AddInput(true);
    Edit(withHiddenKeyboard);
    GetInputManager().compositionString = "ni";
    RunFrames(1);
    EXPECT_EQ(withHiddenKeyboard->label->text(), "ni");
}

TEST_F(InputField, TakesWhatWasTypedInTheFrameInWhichItIsLeft) {
    for (bool hidesKeyboard : {false, true}) {
        const Ref<UIInput> input = AddInput(hidesKeyboard);
        Edit(input);
        keyboard.text += "ab";
        input->SetIsSelected(false);
        EXPECT_EQ(input->value(), "ab");
    }
}

TEST_F(InputField, KeepsItsTextWhenAFieldOfAnotherKindTakesTheKeyboard) {
    for (bool hidesInput : {false, true}) {
        const Ref<UIInput> input = AddInput(hidesInput);
        Edit(input);
        Type("Ada");
        log.clear();
        const Ref<TouchScreenKeyboard> other = TouchScreenKeyboard::Open("");
        RunFrames(2);
        EXPECT_EQ(input->value().Utf8(), "Ada");
        EXPECT_EQ(log, "") << "nothing was submitted";
        EXPECT_FALSE(input->isSelected());
        EXPECT_TRUE(other->active());
        EXPECT_EQ(other->text().Utf8(), "");
    }
}

TEST_F(InputField, ReturnGoesOnToTheFieldThatTheSubmitSelects) {
    const Ref<UIInput> name = AddInput(), password = AddInput();
    EventDelegate::Add(name->onSubmit, [&] { password->SetIsSelected(true); });
    Edit(name);
    Type("Ada");
    keyboard.Hide();
    RunFrames(3);
    EXPECT_TRUE(password->isSelected() && keyboard.isActive);
    Type("secret");
    EXPECT_EQ(name->value(), "Ada");
    EXPECT_EQ(password->value(), "secret");
}

TEST_F(InputField, AHardwareKeyboardsReturnSubmitsSeveralLinesOnRequest) {
    const Ref<UIInput> input = AddInput();
    input->label->SetMultiLine(true);
    input->onReturnKey = UIInput::OnReturnKey::Submit;
    for (bool isOnScreen : {true, false}) {
        GetMachine().inputDevices.screenKeyboard = isOnScreen;
        Edit(input);
        EXPECT_EQ(keyboard.options.multiline, isOnScreen);
        input->RemoveFocus();
    }
}

TEST_F(InputField, WithoutAKeyboardItReadsTheKeys) {
    const Ref<UIInput> input = AddInput<DeskInput>(), next = AddInput();
    input->label->SetMultiLine(true);
    input->selectOnTab = next->gameObject();
    input->characterLimit = 4;
    Edit(input);
    Type("a\t\uF700b");
    SetKey(KeyCode::Return, true);
    RunFrames(1);
    SetKey(KeyCode::Return, false);
    Type("cd");
    SetKey(KeyCode::LeftControl, true);
    SetKey(KeyCode::Return, true);
    RunFrames(1);
    EXPECT_THAT(log, testing::EndsWith("!ab\nc"));

    SetKey(KeyCode::Tab, true);
    RunFrames(1);
    EXPECT_FALSE(input->isSelected());
    EXPECT_TRUE(next->isSelected());
}

TEST_F(InputField, MayBeSelectedWhileItsWindowOpensAndIsLeftByEscape) {
    for (bool isFieldEnabledFirst : {true, false}) {
        Ref<UIInput> input = isFieldEnabledFirst ? AddInput(true) : nullptr;
        const Ref<Question> question = AddObject()->AddComponent<Question>();
        if (!input) input = AddInput(true);
        input->transform()->SetParent(question->transform());
        question->answer = input;
        question->gameObject()->SetActive(false);
        question->gameObject()->SetActive(true);
        RunFrames(2);
        EXPECT_TRUE(keyboard.isActive);
        ASSERT_TRUE(input->caret());
        EXPECT_EQ(input->caret()->transform()->parent(), input->label->transform());
        SetKey(KeyCode::Escape, true);
        RunFrames(1);
        SetKey(KeyCode::Escape, false);
        EXPECT_FALSE(input->isSelected() || keyboard.isActive);
    }
}

TEST_F(InputField, LetsGoOfTheKeyboardWhenItsWindowCloses) {
    const Ref<UIInput> input = AddInput();
    const Ref<GameObject> window = input->gameObject();
    Edit(input);
    window->SetActive(false);
    EXPECT_FALSE(keyboard.isActive);
    window->SetActive(true);
    RunFrames(2);
    EXPECT_FALSE(input->isSelected());
    EXPECT_EQ(input->label->text(), "Name?");
    EXPECT_EQ(log, "");

    Edit(input);
    EXPECT_TRUE(keyboard.isActive);
    input->SetEnabled(false);
    EXPECT_FALSE(keyboard.isActive);
    EXPECT_FALSE(UICamera::inputHasFocus());

    input->SetEnabled(true);
    Edit(input);
    EXPECT_TRUE(keyboard.isActive);
    LoadLevel("Empty");
    EXPECT_FALSE(keyboard.isActive);
}
