// Texts and input fields on a canvas.
#include "Platform/App/Input/DeskEvent.h"
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Player/EngineInterface.h"
#include "ScriptApi/IMGUI/GUIUtility.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/UI/Mask.h"
#include "ScriptApi/UI/Text/InputField.h"
#include "Tests/Support/CanvasWorld.h"
#include "Tests/Support/ScreenKeyboard.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using namespace UlmarEngine::UI;
using testing::ElementsAre;
using ContentType = InputField::ContentType;

// Gives the label a font because a text without one draws nothing, as the last test shows.
static Ref<Text> AddText(CanvasWorld& world, const Rect& rect, const String& text, const Ref<Component>& parent = {}) {
    const Ref<Text> label = world.Add<Text>(rect, parent);
    label->SetFont(Resources::GetBuiltinResource<Font>("Arial.ttf"));
    label->SetText(text);
    return label;
}

// Samples every second pixel in both directions, row by row: a rect of 40 by 30 gives 20 * 15 =
// 300 colours. Two results can be compared only if they come from the same rect.
static std::vector<uint32_t> GetColors(CanvasWorld& world, const Rect& rect) {
    std::vector<uint32_t> colors;
    for (float y = rect.y; y < rect.yMax(); y += 2)
        for (float x = rect.x; x < rect.xMax(); x += 2) colors.push_back(world.GetColorAt({x, y}));
    return colors;
}

TEST(Text, LooksTheSameAfterAnotherTextRebuiltTheFont) {
    CanvasWorld world;
    const Rect rect{10, 10, 40, 30};
    AddText(world, rect, "<color=red>Hi</color>")->SetFontSize(24);
    world.RunFrames(2);
    const std::vector<uint32_t> before = GetColors(world, rect);
    // Guards the later comparison: without it, two equally empty pictures would pass.
    EXPECT_THAT(before, testing::Contains(CanvasWorld::kRed));

    // Twelve large letters make the font rebuild its texture, which moves the glyphs that the
    // first text uses. The new text starts at x 100, clear of the sampled rect, so a difference
    // there can only come from the first text. It gets a single frame to catch up.
    AddText(world, {100, 0, 300, 300}, "ABCDEFGHIJKL")->SetFontSize(150);
    world.RunFrames();
    EXPECT_EQ(GetColors(world, rect), before);
}

TEST(Text, FadesWithItsColouredWords) {
    CanvasWorld world;
    const Ref<Text> text = AddText(world, {0, 0, 90, 30}, "<color=#FF000080>1</color>");
    text->SetColor(Color(1, 1, 1, 0.5f));
    world.RunFrames();
    // The characters of a tag keep their places in the vertex list, four vertices each.
    // "<color=#FF000080>" has 17 of them, so the digit starts at vertex 4 * 17 = 68. Its alpha is
    // the tag's 0x80 = 128 times the text's 0.5, which is 64.
    EXPECT_EQ(GetVertices(text)[4 * 17].color.a, 64) << "the first character behind the tag";
}

TEST(Text, MeasuresInUnitsAndIsRasterisedInPixels) {
    CanvasWorld world;
    const Ref<Text> text = AddText(world, {0, 0, 50, 100}, "one two three");
    // At a width of 50 the words wrap into two lines, so this height is twice that of the single
    // line checked below.
    const float width = text->preferredWidth(), wrappedHeight = text->preferredHeight();
    text->rectTransform()->SetSizeDelta({width, 100});
    EXPECT_EQ(text->preferredHeight(), wrappedHeight / 2) << "the text should fit into one line at its preferred width";

    // Layout sizes stay in canvas units whatever the scale, apart from small differences in glyph
    // widths, hence the tolerance of 5. The generator works in pixels: the font size of 14 becomes
    // 14 * 2 = 28.
    world.canvas->SetScaleFactor(2);
    world.RunFrames();
    EXPECT_NEAR(text->preferredWidth(), width, 5);
    EXPECT_EQ(text->cachedTextGenerator()->fontSizeUsedForBestFit(), 28);
}

TEST(Text, AChangeRegeneratesOnlyThatText) {
    CanvasWorld world;
    const Ref<Text> changed = AddText(world, {0, 0, 90, 30}, "12"), other = AddText(world, {0, 50, 90, 30}, "21");
    world.RunFrames(2);
    other->cachedTextGenerator()->Dispose(); // throws if it is used again
    // The new text uses only digits that the font already holds, so the font has no cause to
    // rebuild and drag the other text along.
    changed->SetText("221");
    world.RunFrames();
    // Three characters give four quads, because the generator adds one more quad than there are
    // characters.
    EXPECT_EQ(GetVertices(changed).Count(), 4 * 4);
}

TEST(Text, IsStoredWithItsSizesInRange) {
    // The callback fills the canvas before the world is stored and loaded, so the text has to be
    // looked up by name afterwards; the one made here is not the one that is checked.
    CanvasWorld world({.pack = [](const Ref<RectTransform>& canvas) {
        const auto text = PlaceRect(canvas, "Title")->gameObject()->AddComponent<Text>();
        text->SetText("Stored");
        text->SetFontSize(500);
        text->SetResizeTextMinSize(-4);
    }});
    const auto text = GameObject::Find("Title")->GetComponent<Text>();
    EXPECT_EQ(text->text(), "Stored");
    EXPECT_EQ(std::pair(text->fontSize(), text->resizeTextMinSize()), std::pair(300, 0));
}

// ---- Input fields

/// A window that asks for something at once.
class Question : public ScriptBehaviour {
public:
    // Registers OnEnable by name, which is how the engine can call it although it is private.
    static void Describe(Description<Question>& type) {
        type.Class<ScriptBehaviour>("Test.Question");
        type.Method("OnEnable", &Question::OnEnable);
    }
    Ref<InputField> answer;

private:
    void OnEnable() {
        // The test assigns answer only after it has added this component, so the first OnEnable
        // finds it empty and must do nothing.
        if (answer) answer->ActivateInputField();
    }
};

// Fixture with one focusable field on a black image. Tests send desk events or fingers to the
// world, let frames run, and then compare the stored text with the shown one, which can differ
// through masking, scrolling or composing.
class Editing : public testing::Test {
protected:
    explicit Editing(bool atDesk = true) : world({.atDesk = atDesk}) {}

    Ref<InputField> AddField(const Rect& rect) {
        const Ref<Image> back = world.AddImage(rect, Color::black());
        const Ref<InputField> added = back->gameObject()->AddComponent<InputField>();
        added->SetTextComponent(AddText(world, {0, 0, rect.width, rect.height}, "", back));
        // A caret that does not blink lets tests read its pixels after any number of frames.
        added->SetCaretBlinkRate(0);
        // Every field made here reports into the same counter and the same list, so a test with
        // two fields sees the edits of both.
        added->onValueChange()->AddListener([this](const String&) { ++changes; });
        added->onEndEdit()->AddListener([this](const String& text) { endings.push_back(text.Utf8()); });
        return added;
    }
    // Ends a running edit before it sets the text, so that the new text is what the next edit
    // starts from and what a cancel brings back. Activation selects the whole text, so typing
    // straight after this replaces it unless the caret is moved first.
    void Focus(const String& text) {
        field->DeactivateInputField();
        field->SetText(text);
        field->ActivateInputField();
        world.RunFrames(2);
    }
    // Sends one event per byte, so it suits ASCII only; an emoji would arrive in pieces and has to
    // go out as a single event. All events are queued before the one frame that follows.
    void Type(std::string_view text) {
        for (char character : text) EngineReceiveDeskEvent({.kind = App::DeskEvent::KeyDown, .text = {character}});
        world.RunFrames();
    }
    // Bit flags, so they can be joined: kControl | kShift is 3. The result is an int, which is why
    // Press takes an int.
    enum Held { kNothing = 0, kShift = 1, kControl = 2 };
    void Press(const char* key, int held = kNothing) {
        EngineReceiveDeskEvent({.kind = App::DeskEvent::KeyDown,
                                .key = key,
                                .shift = bool(held & kShift),
                                .control = bool(held & kControl)});
        world.RunFrames();
    }
    std::string GetText() const { return field->text().Utf8(); }
    std::string GetShown() const { return field->textComponent()->text().Utf8(); }

    // The order of these members matters. The field is built last because AddField needs the world
    // and its listeners write to changes and endings; in reverse, both outlive the field and the
    // world, so a late report still has somewhere to go.
    int changes = 0;
    std::vector<std::string> endings;
    CanvasWorld world;
    Ref<InputField> field = AddField({100, 100, 100, 36});
};

TEST_F(Editing, AcceptsWhatItsContentTypeAllows) {
    // Each row types into a given text at a given caret. A sign is accepted only at the front, and
    // no digit before it. Names get a capital after a space and small letters elsewhere, one
    // apostrophe, and no space beside another: "E " after "Ann" adds just "e". Addresses take one
    // @ and no two dots in a row, whichever side the neighbour is on.
    const struct {
        ContentType type;
        const char* before;
        int caret;
        const char *typed, *after;
    } cases[] = {{ContentType::IntegerNumber, "", 0, "-1-2.", "-12"},
                 {ContentType::IntegerNumber, "-12", 0, "5", "-12"},
                 {ContentType::DecimalNumber, "3", 1, ".1.4", "3.14"},
                 {ContentType::Alphanumeric, "", 0, "a-Z 9", "aZ9"},
                 {ContentType::Name, "", 0, "jOHN  o'neil'", "John O'neil"},
                 {ContentType::Name, "Ann Lee", 3, "E ", "Anne Lee"},
                 {ContentType::Name, "Ann Lee", 4, "m", "Ann MLee"},
                 {ContentType::EmailAddress, "", 0, "a..b@@c d", "a.b@cd"},
                 {ContentType::EmailAddress, "ab.c", 1, ".", "a.b.c"},
                 {ContentType::EmailAddress, "ab.c", 2, ".", "ab.c"}};
    for (const auto& [type, before, caret, typed, after] : cases) {
        field->SetContentType(type);
        Focus(before);
        field->SetCaretPosition(caret);
        Type(typed);
        EXPECT_EQ(GetText(), after);
    }
    // Changing one part of a preset content type by hand turns the type into Custom.
    field->SetLineType(InputField::LineType::MultiLineNewline);
    EXPECT_EQ(field->contentType(), ContentType::Custom);
}

TEST_F(Editing, EditsByKeysAndTheClipboard) {
    Focus("foo bar.baz");
    Press("end");
    // A dot ends a word as a space does, so the caret goes from 11 to 8, the start of "baz". The
    // next jump selects "bar.", which the cut removes and keeps on the clipboard.
    Press("left", kControl);
    EXPECT_EQ(field->caretPosition(), 8);
    Press("left", kControl | kShift);
    Press("x", kControl);
    EXPECT_EQ(GetText(), "foo baz");
    Press("home");
    changes = 0;
    Press("backspace");
    EXPECT_EQ(changes, 0);
    Press("delete");
    // The text is now "oo baz" with 6 characters, so a limit of 9 leaves room for 3 of the 4 on
    // the clipboard: "bar" goes in and the dot is lost.
    field->SetCharacterLimit(9);
    Press("v", kControl);
    EXPECT_EQ(GetText(), "baroo baz");
    // Escape cancels the edit, so the listener hears the text from before it.
    Press("escape");
    EXPECT_THAT(endings, ElementsAre("foo bar.baz"));
    EXPECT_FALSE(field->isFocused());
}

TEST_F(Editing, BeginsAsAWindowOpensWhoseScriptWakesFirst) {
    const Ref<Question> question = world.AddImage({0, 0, 100, 100})->gameObject()->AddComponent<Question>();
    question->answer = AddField({0, 0, 90, 30});
    question->answer->transform()->SetParent(question->transform());
    question->gameObject()->SetActive(false);
    // The parent's script wakes before the field beneath it, so it asks for focus while the field
    // is not yet enabled; the request has to survive until it is.
    question->gameObject()->SetActive(true);
    world.RunFrames(2);
    Type("Ada");
    EXPECT_EQ(question->answer->text(), "Ada");
}

TEST_F(Editing, NeverHalvesAnEmoji) {
    const char *smile = "\U0001F600", *between = "a\U0001F600b";
    Focus(between);
    Press("home");
    // The emoji takes two UTF-16 units, so the caret goes from 1 to 3 in one step and never stops
    // at 2.
    for (int position : {1, 3, 4}) {
        Press("right");
        EXPECT_EQ(field->caretPosition(), position);
    }
    Press("left");
    Press("backspace");
    EXPECT_EQ(GetText(), "ab");
    EngineReceiveDeskEvent({.kind = App::DeskEvent::KeyDown, .text = smile});
    world.RunFrames();
    EXPECT_EQ(GetText(), between);
    // Puts the caret between the two halves on purpose; deleting there must still take the whole
    // emoji.
    field->SetCaretPosition(2);
    Press("delete");
    EXPECT_EQ(GetText(), "ab");

    // "ab" leaves one free unit, but the emoji needs two, so nothing is inserted.
    field->SetCharacterLimit(3);
    EngineReceiveDeskEvent({.kind = App::DeskEvent::KeyDown, .text = smile});
    world.RunFrames();
    EXPECT_EQ(GetText(), "ab") << "there is no room for both halves";
}

TEST_F(Editing, APasswordIsNeitherShownNorCopied) {
    GUIUtility::SetSystemCopyBuffer("kept");
    field->SetContentType(ContentType::Password);
    Focus("secret");
    EXPECT_EQ(GetShown(), "******");
    field->SetContentType(ContentType::Standard);
    EXPECT_EQ(GetShown(), "secret");
    field->SetInputType(InputField::InputType::Password);
    EXPECT_EQ(GetShown(), "******");
    // Focus selected the whole text, so both keys would have something to copy if the field were
    // not a password.
    Press("c", kControl);
    Press("x", kControl);
    EXPECT_EQ(GUIUtility::systemCopyBuffer(), "kept");
}

TEST_F(Editing, ShowsATextThatWasSetBeforeTheLabel) {
    const auto other = world.Add<InputField>({0, 0, 100, 36});
    const Ref<Text> label = AddText(world, {0, 0, 100, 36}, "", other), hint = AddText(world, {}, "Your name", other);
    // This field has no label yet, since it was not made by AddField. The text must wait in the
    // field and appear, with the hint hidden, as soon as both are assigned.
    other->SetText("Ada");
    other->SetTextComponent(label);
    other->SetPlaceholder(hint);
    EXPECT_EQ(label->text(), "Ada");
    EXPECT_FALSE(hint->enabled());
}

TEST_F(Editing, TheLabelScrollsWithTheCaret) {
    Focus("");
    Type("abcdefghijklmnopqrstuvwxyz");
    EXPECT_THAT(GetShown(), testing::AllOf(testing::EndsWith("xyz"), testing::Not(testing::StartsWith("a"))));
    Press("home");
    EXPECT_THAT(GetShown(), testing::StartsWith("abc"));
    // No frame runs before the check, so setting the caret must scroll the label by itself.
    field->SetCaretPosition(26);
    EXPECT_THAT(GetShown(), testing::EndsWith("xyz"));
    world.Tap({300, 10});
    EXPECT_THAT(GetShown(), testing::StartsWith("abc")) << "the field was left";
    Focus(field->text());
    Press("end");
    // The caret and the scrolled start both lie far beyond the end of the new text of 3
    // characters, so they have to be pulled back before the next key.
    field->SetText("abc");
    field->SetCaretPosition(2);
    Type("x");
    EXPECT_EQ(GetShown(), "abxc");
    field->SetText(nullptr);
    world.RunFrames();
    EXPECT_EQ(GetShown(), "");
}

TEST_F(Editing, MovesAndScrollsByLines) {
    field->SetText("one line and another");
    EXPECT_NE(GetShown(), "one line and another");
    field->SetLineType(InputField::LineType::MultiLineNewline);
    EXPECT_EQ(GetShown(), "one line and another");
    Focus("");
    for (const char* line : {"111", "2", "333"}) {
        Type(line);
        if (*line != '3') Press("return");
    }
    // The label has room for two lines, so with the caret in the third the first is scrolled away.
    EXPECT_EQ(GetShown(), "2\n333");
    Press("up");
    // From the end of "333" the caret lands at the end of the shorter "2", position 5. The next
    // step up keeps that column of 1 and not the earlier one of 3, which gives position 1.
    EXPECT_EQ(field->caretPosition(), 5);
    Press("up");
    EXPECT_EQ(field->caretPosition(), 1);
    EXPECT_EQ(GetShown(), "111\n2\n");
    Press("down");
    EXPECT_EQ(field->caretPosition(), 5);
    Press("a", kControl);
    Press("x", kControl);
    // A copy with no selection must leave the clipboard alone, or the paste below could not bring
    // the cut text back.
    Press("c", kControl); // nothing is selected
    Press("v", kControl);
    EXPECT_EQ(GetText(), "111\n2\n333");
}

TEST_F(Editing, ADragBeyondTheLabelSelectsAndScrollsOnUntilItReturnsOrEnds) {
    Focus("0123456789abcdefghijklmnopqrstuvwxyz");
    const int finger = world.PressFinger({150, 118});
    const int anchor = field->selectionAnchorPosition();
    world.MoveFinger(finger, {170, 118});
    world.MoveFinger(finger, {300, 118});
    const int edge = field->selectionFocusPosition();
    world.RunFrames(10);
    // Ten frames of 0.02 s make 0.2 s, and 0.2 / 0.05 = 4 characters; the tolerance covers where
    // in the interval the drag began.
    EXPECT_NEAR(field->selectionFocusPosition(), edge + 4, 1)
        << "the selection should grow by one character every 0.05 s";
    world.RunFrames(150);
    EXPECT_EQ(field->selectionFocusPosition(), 36);
    EXPECT_THAT(GetShown(), testing::EndsWith("xyz"));

    // Twenty frames scroll back only part of the way, so a scroll that went on after the finger is
    // lifted would show as a changed focus.
    world.MoveFinger(finger, {20, 118});
    world.RunFrames(20);
    world.LiftFinger(finger);
    const int end = field->selectionFocusPosition();
    EXPECT_GT(end, 10);
    world.RunFrames(20);
    EXPECT_EQ(field->selectionFocusPosition(), end);
    EXPECT_EQ(field->selectionAnchorPosition(), anchor);

    field->SetLineType(InputField::LineType::MultiLineNewline);
    Focus("1\n2\n3\n4\n5");
    Press("home", kControl);
    const int second = world.PressFinger({101, 130});
    // The first move stays in the field and starts the drag; y grows upwards, so 50 lies below the
    // field and scrolls towards the last line, and 250 later lies above it.
    for (float y : {110, 50}) world.MoveFinger(second, {101, y});
    world.RunFrames(60);
    EXPECT_THAT(GetShown(), testing::EndsWith("5"));
    world.MoveFinger(second, {101, 250});
    world.RunFrames(60);
    EXPECT_EQ(field->selectionFocusPosition(), 0);
    EXPECT_THAT(GetShown(), testing::StartsWith("1"));
}

TEST_F(Editing, APressThatGivesNoFocusLeavesNoTraceOfOne) {
    Focus("abc");
    Press("return"); // the field stays selected
    const int finger = world.PressFinger({150, 118});
    // The drag leaves the field before the finger lifts, so neither a focus nor a pressed tint may
    // remain. The last check reads the tint of the renderer, which is white at rest even though
    // the image is black.
    world.MoveFinger(finger, {150, 250});
    world.LiftFinger(finger);
    EXPECT_FALSE(field->isFocused());
    world.Tap({300, 250});
    world.RunFrames(10);
    EXPECT_EQ(field->targetGraphic()->canvasRenderer()->GetColor(), Color::white());
}

TEST_F(Editing, APadLeavesTheFieldButHeldLettersDoNot) {
    App::GameController& controller = world.GetMachine().ConnectController();
    const Ref<InputField> below = AddField({100, 50, 100, 36});
    Focus("abc");
    world.SetKey(KeyCode::S, true); // also moves the axis "Vertical" down
    world.RunFrames(10);
    EXPECT_TRUE(field->isFocused());
    world.SetKey(KeyCode::S, false);
    // Unlike the letter, the stick does navigate: the edit ends with its text and the focus goes
    // to the field below.
    controller.leftStick = {0, -1};
    world.RunFrames(3);
    EXPECT_THAT(endings, ElementsAre("abc"));
    EXPECT_TRUE(below->isFocused());
}

TEST_F(Editing, TheCaretAndTheHighlightLieAtTheirCharactersAtAnyScale) {
    world.canvas->SetScaleFactor(2);
    field->SetSelectionColor(Color::red());
    // Spaces draw no glyphs, so the pixels show only the highlight, the caret or the black image.
    // At scale 2 the field spans y 200 to 272 and its line lies at the top: 260 is in it, 230 is
    // beneath it.
    Focus("    ");
    EXPECT_EQ(world.GetColorAt({210, 260}), CanvasWorld::kRed);
    EXPECT_EQ(world.GetColorAt({210, 230}), CanvasWorld::kBlack);
    Press("home");
    EXPECT_EQ(world.GetColorAt({200, 260}), CanvasWorld::kWhite);
    EXPECT_EQ(world.GetColorAt({210, 260}), CanvasWorld::kBlack);

    // Two spaces end near x 216, so a tap at 217 puts the caret at 2. Disabling the field must
    // then clear the caret drawn there.
    world.Tap({217, 260});
    EXPECT_EQ(field->caretPosition(), 2);
    field->SetEnabled(false);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({216, 260}), CanvasWorld::kBlack);
}

TEST_F(Editing, TheCaretShowsInASmallWindowToo) {
    // At this scale the field covers x 40 to 80 and a caret one unit wide would be 0.4 pixels,
    // which could fall between pixel centres. Exactly one lit pixel is expected at each position.
    world.canvas->SetScaleFactor(0.4f);
    Focus("        ");
    for (int position = 0; position <= 8; ++position) {
        field->SetCaretPosition(position);
        world.RunFrames();
        int lit = 0;
        for (int x = 40; x < 80; ++x) lit += world.GetColorAt({float(x), 50}) == CanvasWorld::kWhite;
        EXPECT_EQ(lit, 1) << position;
    }
}

TEST_F(Editing, MasksClipTheHighlight) {
    const Ref<Image> mask = world.AddImage({100, 100, 8, 36});
    mask->gameObject()->AddComponent<Mask>();
    // Keeps the field where it is on screen. The mask ends at x 108 while the highlight of four
    // spaces reaches further, so 106 stays red and 110 must be clipped.
    field->transform()->SetParent(mask->transform(), true);
    field->SetSelectionColor(Color::red());
    Focus("    ");
    EXPECT_EQ(world.GetColorAt({106, 130}), CanvasWorld::kRed);
    EXPECT_EQ(world.GetColorAt({110, 130}), CanvasWorld::kBlack);
}

TEST_F(Editing, ShowsWhatAnInputMethodComposes) {
    Focus("ab");
    field->SetCaretPosition(1);
    // The composed letters appear at the caret but do not belong to the text until they are typed;
    // the empty event below withdraws them.
    EngineReceiveDeskEvent({.kind = App::DeskEvent::Composition, .text = "xy"});
    world.RunFrames();
    EXPECT_EQ(std::pair(GetText(), GetShown()), std::pair(std::string("ab"), std::string("axyb")));
    EngineReceiveDeskEvent({.kind = App::DeskEvent::Composition});
    Type("Z");
    EXPECT_EQ(GetShown(), "aZb");
}

// ---- With an on-screen keyboard

class EditingOnAPhone : public Editing {
protected:
    // Without a desk the field edits through the on-screen keyboard, which the member below plays;
    // tests change its text or hide it and let a frame pass for the field to follow.
    EditingOnAPhone() : Editing(false) {}
    ScreenKeyboard keyboard;
};

TEST_F(EditingOnAPhone, MirrorsItsOwnKeyboardOnly) {
    const Ref<InputField> other = AddField({0, 0, 50, 20});
    field->SetContentType(ContentType::IntegerNumber);
    world.RunFrames();
    world.Tap({150, 110});
    ASSERT_TRUE(keyboard.isActive);
    // The field filters what the keyboard holds and writes the result back, so "1x2" becomes "12"
    // in both. Setting the other field's text must not reach this keyboard.
    keyboard.text = "1x2";
    world.RunFrames();
    other->SetText("other");
    EXPECT_EQ(keyboard.text, "12");

    // Text and closing arrive within the same frame, and the last text must still be taken. The
    // cancelled edit further down instead goes back to the "7" it began with.
    keyboard.text = "123";
    keyboard.Hide();
    world.RunFrames();
    Focus("7");
    keyboard.text = "78";
    world.RunFrames();
    keyboard.isCanceled = true;
    keyboard.Hide();
    world.RunFrames();
    EXPECT_THAT(endings, ElementsAre("123", "7"));

    keyboard.isCanceled = false;
    field->SetContentType(ContentType::Standard);
    field->SetCharacterLimit(3);
    Focus("");
    // This makes 4 UTF-16 units for a limit of 3. Cutting after the third would leave half an
    // emoji, so the field drops it whole.
    keyboard.text = "hi\U0001F600";
    world.RunFrames();
    EXPECT_EQ(GetText(), "hi") << "the limit split an emoji";
}

TEST_F(EditingOnAPhone, AFieldThatWasLockedStillClosesItsKeyboard) {
    Focus("7");
    ASSERT_TRUE(keyboard.isActive);
    // Being locked must not keep the field from closing the keyboard it opened earlier; its
    // destruction does so at once and reports no ending.
    field->SetInteractable(false);
    Object::DestroyImmediate(field->gameObject());
    EXPECT_FALSE(keyboard.isActive);
    EXPECT_THAT(endings, ElementsAre());
}

TEST(Text, DrawsNothingOnceItHasLostItsFont) {
    CanvasWorld world;
    const Ref<Text> text = AddText(world, {0, 0, 90, 30}, "Gone");
    world.RunFrames();
    // The mesh drawn earlier has to be emptied, not merely left unrefreshed.
    text->SetFont(nullptr);
    world.RunFrames();
    EXPECT_EQ(GetVertices(text).Count(), 0);
}
