/*
 * Checks text fields, the on-screen keyboard that types into them, and the TextEditor.
 * ScreenKeyboard plays the device's keyboard: a tap on a field opens it, the test changes its
 * text, and the next frames carry that text into the field. The lambdas that edit a string store
 * the result back into it, so what one event returns is what the next one shows. The last two
 * tests use a TextEditor directly and run no frames.
 */
#include "ScriptApi/IMGUI/TextEditor.h"
#include "ScriptApi/Input/TouchScreenKeyboard.h"
#include "Tests/IMGUI/GUIWorld.h"
#include "Tests/Support/ScreenKeyboard.h"

using enum GUIEventType;
using Controls = GUIWorld;

TEST_F(Controls, ATextFieldIsCutBetweenCharacters) {
    // The emoji takes two UTF-16 units, so the text has 5 and the limit of 4 falls inside the
    // emoji. It must go as a whole, because half of it would be no valid character.
    String name = "Ada\U0001F600";
    Add([&] { name = GUILayout::DoTextField(name, 4, false, GUI::skin()->textField()); });
    game.RunFrames();
    EXPECT_EQ(name, "Ada");
}

TEST_F(Controls, AKeyboardThatTheNextPageOpensOutlivesTheTextField) {
    ScreenKeyboard keyboard;
    Ref<TouchScreenKeyboard> next;
    bool isOpen = true;
    Add([&] {
        // Once the page has changed, nothing is drawn. The text field is gone, but that must not
        // close the keyboard which the button has opened.
        if (!isOpen) return;
        GUILayout::TextField("", GUI::skin()->textField(), {GUILayout::Width(200), GUILayout::Height(40)});
        if (!GUI::Button({0, 50, 100, 40}, "Next")) return;
        isOpen = false;
        // Kept outside the lambda, so the keyboard object outlives the event that opened it.
        next = TouchScreenKeyboard::Open("next");
    });
    // The first click taps the field and brings up its keyboard; the second, at y 70, hits the
    // button, whose own keyboard has to replace it.
    Click({50, 20});
    Click({50, 70});
    EXPECT_TRUE(keyboard.isActive);
    EXPECT_EQ(keyboard.text, "next");
}

TEST_F(Controls, TheOnScreenKeyboardStaysWithTheFieldThatWasTapped) {
    ScreenKeyboard keyboard;
    String name = "", password = "";
    Add([&] {
        for (String* text : {&name, &password})
            *text = GUILayout::TextField(*text, GUI::skin()->textField(), {GUILayout::Width(200)});
    });
    Click({50, 10});
    // Tab would hand the focus to the password, but what is typed on the screen keyboard still
    // belongs to the field that was tapped.
    Queue(GUIEventType::KeyDown, {}, {}, '\t');
    game.RunFrames(2);
    keyboard.text = "Ada";
    game.RunFrames();
    // Joining the two strings checks both at once: the name got the text and the password got
    // nothing.
    EXPECT_EQ(name + "," + password, "Ada,");
}

TEST_F(Controls, TheKeyboardClosesWithItsField) {
    ScreenKeyboard keyboard;
    String name = "", chat = "";
    bool isOpen = true;
    Add([&] {
        chat = GUILayout::TextField(chat, GUI::skin()->textField(), {GUILayout::Width(200)});
        if (isOpen) name = GUILayout::TextField(name, GUI::skin()->textField(), {GUILayout::Width(200)});
    });
    // At y 35 the click lands on the second field, the one that disappears below. The chat field
    // stays, so the keyboard can't simply wait until no field is left.
    Click({50, 35});
    EXPECT_TRUE(keyboard.isActive);
    isOpen = false;
    game.RunFrames();
    EXPECT_FALSE(keyboard.isActive) << "in a window, the hero would get no keys";
}

TEST_F(Controls, TheKeyboardStaysWithTheFieldOfAWindowThatComesToTheFront) {
    ScreenKeyboard keyboard;
    String texts[2] = {"", ""};
    // The window's ID is also the index of its text, so only 0 and 1 may be used.
    const GUI::WindowFunction fill = [&](int32_t window) {
        texts[window] = GUILayout::TextField(texts[window], GUI::skin()->textField(), {GUILayout::Height(40)});
    };
    Add([&] {
        for (int32_t window : {0, 1}) GUI::Window(window, {float(window * 200), 0, 190, 100}, fill, "");
    });
    // A click brings its window to the front and so changes the order in which the windows are
    // handled. Going back to window 0 checks that the keyboard follows the field and not its place
    // in that order.
    for (int32_t window : {0, 1, 0}) {
        Click({float(window * 200 + 50), 40});
        // Adds to what the keyboard already shows, which has to be the text of the tapped field.
        // The third round starts from "a" and makes "aa"; with a stale or empty text the result
        // would differ.
        keyboard.text += "a";
        game.RunFrames(2);
    }
    EXPECT_EQ((texts[0] + "," + texts[1]).Utf8(), "aa,a");
}

TEST_F(Controls, ALoginMayClearAWrongPasswordWhileItIsEdited) {
    ScreenKeyboard keyboard;
    String password = "";
    Add([&] {
        // DoTextField puts the edited text into the content, from where it is read back
        // afterwards.
        const Ref<GUIContent>& content = GUIContent::Temp(password);
        GUI::DoTextField({0, 0, 100, 40}, GUIUtility::GetControlID(FocusType::Keyboard), content, false, 6,
                         GUI::skin()->textField(), password, u'*');
        password = content->text();
    });
    Click({50, 20});
    // Seven characters against a limit of 6, so the "!" is cut off.
    keyboard.text = "sesame!";
    game.RunFrames();
    EXPECT_EQ(password, "sesame");
    // The script changes the text while the keyboard is open. The keyboard has to take over the
    // empty string; otherwise its old text would come back in the next frame.
    password = "";
    game.RunFrames();
    EXPECT_EQ(password.Utf8() + keyboard.text, "");
}

TEST_F(Controls, APasswordIsHiddenAlsoWhereThePageBeforeHadAPlainField) {
    ScreenKeyboard keyboard;
    String texts[2] = {"", ""};
    bool isPassword = false;
    Add([&] {
        const Ref<GUIContent>& content = GUIContent::Temp(texts[isPassword]);
        // Both pages use this one call, so the field stays the same control when the page changes.
        // The null string makes it a plain field, any other string a password.
        GUI::DoTextField({0, 0, 100, 40}, GUIUtility::GetControlID(FocusType::Keyboard), content, false, -1,
                         GUI::skin()->textField(), isPassword ? texts[1] : String(nullptr), u'*');
        texts[isPassword] = content->text();
    });
    Click({50, 20});
    for (const char* typed : {"Ada", "sesame", "Ada L."}) {
        keyboard.text = typed;
        game.RunFrames();
        EXPECT_EQ(texts[isPassword], typed);
        // Turns the page while the keyboard stays open. After "Ada" it must become secure and
        // empty, after "sesame" plain with "Ada" again, and after "Ada L." secure with "sesame".
        isPassword = !isPassword;
        game.RunFrames();
        EXPECT_EQ(keyboard.isSecure, isPassword);
        EXPECT_EQ(texts[isPassword], keyboard.text);
    }
}

TEST_F(Controls, WhatIsShownAroundATextFieldMayDependOnItsText) {
    ScreenKeyboard keyboard;
    String name = "";
    Add([&] {
        // The number of controls depends on the text: below three letters a label comes before the
        // field, and with "Ada" one comes after it. If the text changed between the layout event
        // and the events that use the layout, the two would not match.
        if (name.Length() < 3) GUILayout::Label("Three letters, please");
        name = GUILayout::TextField(name, GUI::skin()->textField(), {GUILayout::Height(100)});
        if (name == "Ada") GUILayout::Label("Hello, Ada!");
    });
    Click({50, 60});
    for (const char* typed : {"Ada", "Ad"}) {
        keyboard.text = typed;
        game.RunFrames(2); // a layout that doesn't fit is reported
        EXPECT_EQ(name, typed);
    }
}

TEST_F(Controls, TheTextEditorCopiesAndPastes) {
    TextEditor source, target;
    source.content->SetText("abcdefg");
    // The selection runs from 2 to 5, which is "cde", with the cursor at its end. Deleting it
    // leaves "abfg".
    source.pos = 5, source.selectPos = 2;
    source.Copy();
    EXPECT_TRUE(source.DeleteSelection());
    EXPECT_EQ(source.content->text(), "abfg");
    // A password must not reach the clipboard. The copy below changes nothing, so the paste still
    // gets "cde".
    source.isPasswordField = true;
    source.OnFocus();
    source.Copy();
    EXPECT_TRUE(target.Paste());
    EXPECT_EQ(target.content->text(), "cde");
    // With an empty clipboard there is nothing to paste, and Paste says so by returning false.
    GUIUtility::SetSystemCopyBuffer("");
    EXPECT_FALSE(target.Paste());
}

TEST_F(Controls, TheTextEditorScrollsNoFurtherThanItsCursorNeeds) {
    TextEditor editor;
    const Ref<GUIStyle> style = editor.style = New<GUIStyle>();
    style->padding()->SetLeft(3);
    style->padding()->SetRight(5);
    style->padding()->SetTop(2);
    style->padding()->SetBottom(4);
    // With the padding taken off, the text area of the 100 by 50 field goes from 3 to 95 across
    // and from 2 to 46 down, so it is 44 high.
    editor.position = {50, 60, 100, 50};
    // Each call starts from the offset that the last one left, so the order of the calls below
    // matters.
    const auto scrollTo = [&](int pos) {
        editor.pos = pos;
        editor.UpdateScrollOffset();
        const Vector2 cursor = editor.graphicalCursorPos - editor.scrollOffset; // relative to the field
        EXPECT_TRUE(cursor.x >= 3 && cursor.x <= 95) << cursor.x;
        EXPECT_TRUE(cursor.y >= 2 && cursor.y + style->lineHeight() <= 46) << cursor.y;
        return editor.scrollOffset;
    };
    editor.content->SetText("a short one");
    EXPECT_EQ(scrollTo(11), Vector2());
    editor.content->SetText("a line that is much wider than the field in which it is edited");
    // 62 is the length of the text, so the cursor is behind its last letter.
    const Vector2 end = scrollTo(62);
    EXPECT_TRUE(end.x > 100 && end.y == 0);
    // Two letters back the cursor is still in view, so nothing may move. At 20 it is out of view,
    // and the text scrolls back.
    EXPECT_EQ(scrollTo(60), end);
    EXPECT_LT(scrollTo(20).x, end.x);
    EXPECT_EQ(scrollTo(0), Vector2());

    editor.content->SetText("1\n2\n3\n4\n5\n6\n7\n8");
    const float bottom = scrollTo(15).y;
    // The eight lines end exactly at the bottom of the area, which shows 44 pixels of them.
    EXPECT_EQ(bottom, 8 * style->lineHeight() - 44);
    // Position 13 is on the seventh line, which is already in view.
    EXPECT_EQ(scrollTo(13).y, bottom);
    editor.content->SetText("1\n2\n3\n4\n5\n6");
    // Two lines fewer, so the offset shrinks by two lines and leaves no gap below the text.
    EXPECT_EQ(scrollTo(11).y, bottom - 2 * style->lineHeight());
    EXPECT_EQ(scrollTo(0), Vector2());
}
