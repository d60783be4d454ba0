#include "Runtime/Bindings/Device/BindDevice.h"
#include "Runtime/Device/Keyboard.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Input/TouchScreenKeyboard.h"

using Script::String;
using Self = UlmarEngine::TouchScreenKeyboard;
using Arguments = UlmarEngine::TouchScreenKeyboard_InternalConstructorHelperArguments;

/// The options that the script object was made with, which set_active uses again. Null once it is destroyed.
static KeyboardOptions* OptionsOf(const Self* self) { return static_cast<KeyboardOptions*>(self->m_Ptr); }

static void Create(Self* self, const Arguments& arguments, const String& text, const String& placeholder) {
    auto* options = new KeyboardOptions{.type = int(arguments.keyboardType),
                                        .autocorrection = arguments.autocorrection != 0,
                                        .multiline = arguments.multiline != 0,
                                        .secure = arguments.secure != 0,
                                        .alert = arguments.alert != 0,
                                        .placeholder = placeholder.Utf8()};
    self->m_Ptr = options;
    UlmarKeyboardShow(*options, text.Utf8());
}

static void Destroy(Self* self) {
    delete OptionsOf(self);
    self->m_Ptr = nullptr;
}

static void SetActive(Self* self, bool active) {
    const KeyboardOptions* options = OptionsOf(self);
    if (!options) return;
    active ? UlmarKeyboardShow(*options, "") : UlmarKeyboardHide();
}

void BindKeyboardNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.TouchScreenKeyboard::TouchScreenKeyboard_InternalConstructorHelper", Create);
    binder.Bind("UlmarEngine.TouchScreenKeyboard::Destroy", Destroy);
    binder.Bind("UlmarEngine.TouchScreenKeyboard::set_active", SetActive);
    binder.Bind("UlmarEngine.TouchScreenKeyboard::set_hideInput", UlmarKeyboardSetInputHidden);
    binder.Bind(
        "UlmarEngine.TouchScreenKeyboard::get_text",
        +[](const Self* self) { return String(OptionsOf(self) ? UlmarKeyboardGetText() : ""); });
    binder.Bind(
        "UlmarEngine.TouchScreenKeyboard::set_text", +[](Self* self, const String& text) {
            if (OptionsOf(self)) UlmarKeyboardSetText(text.Utf8());
        });
    binder.Bind(
        "UlmarEngine.TouchScreenKeyboard::get_active",
        +[](const Self* self) { return OptionsOf(self) && UlmarKeyboardIsActive(); });
    binder.Bind(
        "UlmarEngine.TouchScreenKeyboard::get_done",
        +[](const Self* self) { return OptionsOf(self) && UlmarKeyboardIsDone(); });
    binder.Bind(
        "UlmarEngine.TouchScreenKeyboard::get_wasCanceled",
        +[](const Self* self) { return OptionsOf(self) && UlmarKeyboardWasCanceled(); });
}
