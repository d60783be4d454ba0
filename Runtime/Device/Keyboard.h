#pragma once
#include <string>

// The on-screen keyboard, which the shell shows. Main thread.

struct KeyboardOptions {
    int type = 0; // as scripts number them: 0 default, 1 ASCII, 2 numbers and punctuation, 3 URL, 4 number pad, ...
    bool autocorrection = true, multiline = false, secure = false, alert = false;
    std::string placeholder = ""; // UTF-8, as all texts here
};

/// What the shell does for it. While there is none, no keyboard ever opens.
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
    virtual void UpdateInputHidden() = 0; // the wish below is new
};

void UlmarKeyboardShow(const KeyboardOptions& options, const std::string& text); // by the next frame or so
void UlmarKeyboardHide();
void UlmarKeyboardSetText(const std::string& text);
std::string UlmarKeyboardGetText();
bool UlmarKeyboardIsActive();
bool UlmarKeyboardIsDone();
bool UlmarKeyboardWasCanceled();

/// Games that show themselves what is typed don't want the keyboard's own field. The wish stays for later keyboards.
void UlmarKeyboardSetInputHidden(bool hidden);
bool IsKeyboardInputHidden();
