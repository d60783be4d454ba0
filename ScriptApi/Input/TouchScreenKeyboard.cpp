#include "ScriptApi/Input/TouchScreenKeyboard.h"

namespace UlmarEngine {
namespace {
using Self = TouchScreenKeyboard;
using Arguments = TouchScreenKeyboard_InternalConstructorHelperArguments;
Native<void(Self*, const Arguments&, const String&, const String&)> constructorHelper{
    "UlmarEngine.TouchScreenKeyboard::TouchScreenKeyboard_InternalConstructorHelper"};
Native<void(Self*)> destroy{"UlmarEngine.TouchScreenKeyboard::Destroy"};
Native<String(const Self*)> getText{"UlmarEngine.TouchScreenKeyboard::get_text"};
Native<void(Self*, const String&)> setText{"UlmarEngine.TouchScreenKeyboard::set_text"};
Native<bool()> getIsSupported{"UlmarEngine.TouchScreenKeyboard::get_isSupported"};
Native<void(bool)> setHideInput{"UlmarEngine.TouchScreenKeyboard::set_hideInput"};
Native<bool(const Self*)> getActive{"UlmarEngine.TouchScreenKeyboard::get_active"};
Native<void(Self*, bool)> setActive{"UlmarEngine.TouchScreenKeyboard::set_active"};
Native<bool(const Self*)> getDone{"UlmarEngine.TouchScreenKeyboard::get_done"};
Native<bool(const Self*)> getWasCanceled{"UlmarEngine.TouchScreenKeyboard::get_wasCanceled"};
} // namespace

void TouchScreenKeyboard::Describe(Description<TouchScreenKeyboard>& type) {
    type.Class<ScriptObject>("UlmarEngine.TouchScreenKeyboard");
    type.ResetStatics([] { s_Latest = nullptr; });
}

TouchScreenKeyboard::TouchScreenKeyboard(const String& text, TouchScreenKeyboardType keyboardType, bool autocorrection,
                                         bool multiline, bool secure, bool alert, const String& textPlaceholder) {
    BecomeLatest();
    constructorHelper(this, {uint32_t(keyboardType), autocorrection, multiline, secure, alert}, text, textPlaceholder);
}
TouchScreenKeyboard::~TouchScreenKeyboard() {
    if (IsLatest()) s_Latest = nullptr;
    Destroy();
}
void TouchScreenKeyboard::BecomeLatest() {
    if (s_Latest && !IsLatest()) {
        s_Latest->m_LastText = s_Latest->text();
        s_Latest->m_WasCanceled = s_Latest->wasCanceled();
    }
    s_Latest = this;
}
void TouchScreenKeyboard::Destroy() {
    if (m_Ptr) destroy(this);
}

Ref<TouchScreenKeyboard> TouchScreenKeyboard::Open(const String& text, TouchScreenKeyboardType keyboardType,
                                                   bool autocorrection, bool multiline, bool secure, bool alert,
                                                   const String& textPlaceholder) {
    return New<TouchScreenKeyboard>(text, keyboardType, autocorrection, multiline, secure, alert, textPlaceholder);
}
bool TouchScreenKeyboard::isSupported() { return !getIsSupported || getIsSupported(); }
void TouchScreenKeyboard::SetHideInput(bool hide) { setHideInput(hide); }

String TouchScreenKeyboard::text() const { return IsLatest() ? getText(this) : m_LastText; }
void TouchScreenKeyboard::SetText(const String& text) {
    if (IsLatest()) setText(this, text);
}
bool TouchScreenKeyboard::active() const { return IsLatest() && getActive(this); }
void TouchScreenKeyboard::SetActive(bool active) {
    if (active) BecomeLatest();
    if (IsLatest()) setActive(this, active);
}
bool TouchScreenKeyboard::done() const { return !IsLatest() || getDone(this); }
bool TouchScreenKeyboard::wasCanceled() const { return IsLatest() ? getWasCanceled(this) : m_WasCanceled; }

} // namespace UlmarEngine
