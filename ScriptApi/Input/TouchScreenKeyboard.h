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

/// The device's on-screen keyboard. It opens when the object is made; ask in every frame whether it is done.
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

    static bool isSupported(); ///< false on a desktop, where Open shows a line to type into
    static Ref<TouchScreenKeyboard> Open(const String& text,
                                         TouchScreenKeyboardType keyboardType = TouchScreenKeyboardType::Default,
                                         bool autocorrection = true, bool multiline = false, bool secure = false,
                                         bool alert = false, const String& textPlaceholder = "");
    static void SetHideInput(bool hide); ///< true if the game itself shows what is typed

    void Destroy(); ///< releases the engine's keyboard; afterwards, all members answer as if there were none
    String text() const;
    void SetText(const String& text);
    bool active() const;
    void SetActive(bool active);
    bool done() const;
    bool wasCanceled() const;
    /// Whether no other one has been opened since. There is one keyboard on the screen: an earlier one is done, and
    /// keeps its text.
    bool IsLatest() const { return s_Latest == this; }

    void* m_Ptr = nullptr; ///< the engine object behind this one, for Runtime/Scripting alone

private:
    void BecomeLatest();

    // As they were when another one was opened
    String m_LastText = "";
    bool m_WasCanceled = false;
    static inline TouchScreenKeyboard* s_Latest = nullptr;
};

} // namespace UlmarEngine
