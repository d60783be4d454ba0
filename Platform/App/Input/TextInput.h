#pragma once
#include "Platform/App/View.h"
#include <functional>
#include <string>
#include <string_view>

namespace App {
/// A field for text, of one line or of many. While it has the focus, what is typed goes into it.
class TextInput : public View {
public:
    enum class Autocorrection : int { Default, Off };
    enum class Appearance : int { Default, Alert };
    enum class ReturnKey : int { Default = 0, Done = 9 };

    using View::View;
    ~TextInput() override;

    std::string text, placeholder; // UTF-8
    std::string composedText;      // what an input method hasn't committed yet; shown after the text
    bool multiline = false, secure = false;
    double fontSize = 18;
    int keyboardType = 0; // numbered as in scripts
    Autocorrection autocorrection = Autocorrection::Default;
    Appearance appearance = Appearance::Default;
    ReturnKey returnKey = ReturnKey::Default;
    View* accessory = nullptr;      // shown on top of the keyboard, as a part of it
    std::function<void()> onReturn; // called at Return in a single-line input

    void TakeFocus(); // also brings up the keyboard
    void GiveUpFocus();
    bool HasFocus() const;

    void Draw(Canvas& canvas) override;
    void TouchesChanged(TouchPhase phase, const TouchEvent& event) override;

private:
    Rect GetClearButton() const;
    bool m_PressesClearButton = false;
};
TextInput* GetFocusedInput();
void MoveKeyboard(); // call after the screen's size has changed

// Called by machines when the user types. Ignored while no input has the focus.
void TypeText(std::string_view text);
void ComposeText(std::string_view text); // replaces what was composed before
void TypeReturn();
void TypeBackspace();

/// The keyboard's frame on the screen, with its accessory; empty while no input has the focus. A hardware keyboard's is
/// a line at the screen's lower edge.
Rect GetKeyboardFrame();
} // namespace App
