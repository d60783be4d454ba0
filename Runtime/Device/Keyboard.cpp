#include "Runtime/Device/Keyboard.h"

static IKeyboard* Keyboard() { return IKeyboard::installed; }
static bool s_InputHidden;

void UlmarKeyboardShow(const KeyboardOptions& options, const std::string& text) {
    if (Keyboard()) Keyboard()->Show(options, text);
}
void UlmarKeyboardHide() {
    if (Keyboard()) Keyboard()->Hide();
}
void UlmarKeyboardSetText(const std::string& text) {
    if (Keyboard()) Keyboard()->SetText(text);
}
std::string UlmarKeyboardGetText() { return Keyboard() ? Keyboard()->GetText() : ""; }
bool UlmarKeyboardIsActive() { return Keyboard() && Keyboard()->IsActive(); }
bool UlmarKeyboardIsDone() { return Keyboard() && Keyboard()->IsDone(); }
bool UlmarKeyboardWasCanceled() { return Keyboard() && Keyboard()->WasCanceled(); }

bool IsKeyboardInputHidden() { return s_InputHidden; }
void UlmarKeyboardSetInputHidden(bool hidden) {
    s_InputHidden = hidden;
    if (UlmarKeyboardIsActive()) Keyboard()->UpdateInputHidden();
}
