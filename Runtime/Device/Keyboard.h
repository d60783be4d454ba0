#pragma once
#include <string>

// The on-screen keyboard, which the shell shows. Main thread only.

struct KeyboardOptions {
    int type = 0; // as in scripts: 0 default, 1 ASCII, 2 numbers and punctuation, 3 URL, 4 number pad, ...
    bool autocorrection = true, multiline = false, secure = false, alert = false;
    std::string placeholder = ""; // UTF-8, as all texts here
};

/// Implemented by the shell. While none is installed, no keyboard opens.
class IKeyboard {
public:
    virtual ~IKeyboard() {
        if (installed == this) installed = nullptr;
    }
    static inline IKeyboard* installed = nullptr;

    virtual void Show(const KeyboardOptions& options, const std::string& text) = 0;
    virtual void Hide() = 0;
    virtual void SetText(const std::string& text) = 0;
    virtual std::string GetText() = 0;
    virtual bool IsActive() = 0;
    virtual bool IsDone() = 0;
    virtual bool WasCanceled() = 0;
    virtual void UpdateInputHidden() = 0; // IsKeyboardInputHidden() has changed
};

void UlmarKeyboardShow(const KeyboardOptions& options, const std::string& text); // it opens within a frame or two
void UlmarKeyboardHide();
void UlmarKeyboardSetText(const std::string& text);
std::string UlmarKeyboardGetText();
bool UlmarKeyboardIsActive();
bool UlmarKeyboardIsDone();
bool UlmarKeyboardWasCanceled();

/// Hides the keyboard's own text field, for games that show the text themselves. Also holds for later keyboards.
void UlmarKeyboardSetInputHidden(bool hidden);
bool IsKeyboardInputHidden();
