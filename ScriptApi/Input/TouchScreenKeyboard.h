#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

enum class TouchScreenKeyboardType {
    Default,
    ASCIICapable,
    NumbersAndPunctuation,
    URL,
    NumberPad,
    PhonePad,
    NamePhonePad,
    EmailAddress
};

struct TouchScreenKeyboard_InternalConstructorHelperArguments {
    uint32_t keyboardType = 0, autocorrection = 0, multiline = 0, secure = 0, alert = 0;
};

/// The keyboard of the device. It is open from its making on; ask it every frame how it fares.
///     Ref<TouchScreenKeyboard> keyboard = TouchScreenKeyboard::Open(name);
///     ...
///     if (keyboard->done() && !keyboard->wasCanceled()) name = keyboard->text();
class TouchScreenKeyboard : public ScriptObject {
public:
    static void Describe(Description<TouchScreenKeyboard>& type);
    TouchScreenKeyboard(const String& text, TouchScreenKeyboardType keyboardType, bool autocorrection, bool multiline,
                        bool secure, bool alert, const String& textPlaceholder);
    TouchScreenKeyboard(const TouchScreenKeyboard&) = delete;
    ~TouchScreenKeyboard() override;

    static bool isSupported(); ///< not at a desk, where one that is opened is a line to type into
    static Ref<TouchScreenKeyboard> Open(const String& text,
                                         TouchScreenKeyboardType keyboardType = TouchScreenKeyboardType::Default,
                                         bool autocorrection = true, bool multiline = false, bool secure = false,
                                         bool alert = false, const String& textPlaceholder = "");
    static void SetHideInput(bool hide); ///< the game shows itself what is typed

    void Destroy(); ///< lets go of the engine's side: from now on it answers as a keyboard that isn't there
    String text() const;
    void SetText(const String& text);
    bool active() const;
    void SetActive(bool active);
    bool done() const;
    bool wasCanceled() const;

    void* m_Ptr = nullptr; ///< the engine's side, for Runtime/Scripting alone
};

} // namespace UlmarEngine
