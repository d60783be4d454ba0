#include "Platform/App/Desktop/WindowKeyboard.h"
#include "Platform/App/Application.h"
#include "Platform/App/Desktop/DeskEvents.h"
#include "Platform/App/Desktop/KeyNames.h"
#include "Platform/App/Machine.h"
#include "Platform/App/Services/Alert.h"
#include <SDL_clipboard.h>
#include <SDL_events.h>
#include <utility>

namespace App {
namespace {
void SendComposition(const char* text) {
    ComposeText(text);
    SendDeskEvent({.kind = DeskEvent::Composition, .text = text});
}

/// What a key types by itself: a letter, a digit or a sign.
std::string GetPlainText(const SDL_Keysym& key) {
    if (key.sym < ' ' || key.sym > '~' || key.mod & (KMOD_CTRL | KMOD_ALT | KMOD_GUI)) return "";
    const bool isLetter = key.sym >= 'a' && key.sym <= 'z';
    const bool isUpper = bool(key.mod & KMOD_SHIFT) != bool(key.mod & KMOD_CAPS);
    return std::string(1, char(isLetter && isUpper ? key.sym - 'a' + 'A' : key.sym));
}

/// Whether a key types or moves the caret. An input method leaves such a key to us once it has done with its text.
bool EditsText(const SDL_Keysym& key) {
    const bool movesCaret = key.scancode >= SDL_SCANCODE_HOME && key.scancode <= SDL_SCANCODE_UP;
    return key.sym < SDLK_DELETE || key.sym == SDLK_KP_ENTER || movesCaret;
}

bool IsReturn(const SDL_Keysym& key) { return key.sym == SDLK_RETURN || key.sym == SDLK_KP_ENTER; }

/// What other programs copied, as far as the text input can hold it.
std::string GetPastedText(const TextInput& input) {
    char* copied = SDL_GetClipboardText();
    std::string text = copied;
    SDL_free(copied);
    std::erase_if(text, [&](char c) { return uint8_t(c) < ' ' && !(input.multiline && c == '\n'); });
    return text;
}

bool IsShown(const View& view) { return !view.hidden && (!view.GetParent() || IsShown(*view.GetParent())); }
} // namespace

/// A field that the game draws itself takes the keys from the shell's.
void WindowKeyboard::SetShowsComposition(bool shows) {
    if (TextInput* input = GetFocusedInput(); input && shows) input->GiveUpFocus();
    m_ShowsComposition = shows;
    StartOrStopTextInput();
}

/// Passwords and the game's keys are typed as they are.
bool WindowKeyboard::IsComposing() const {
    const TextInput* input = GetFocusedInput();
    return input ? !input->secure : m_ShowsComposition;
}

/// A hardware keyboard always types: the text goes to the game while no text field has the focus. Only an input method
/// that would compose it is left out there.
void WindowKeyboard::StartOrStopTextInput() {
    const bool isOnlyForFields = Machine::Current().inputDevices.screenKeyboard && !GetFocusedInput();
    IsComposing() || !(m_MethodTakesKeys || isOnlyForFields) ? SDL_StartTextInput() : SDL_StopTextInput();
}

void WindowKeyboard::PlaceCandidates(const Rect& text) {
    if (std::exchange(m_CandidatesPlace, text) == text) return;
    const SDL_Rect place = {int(text.x), int(text.y), int(text.width), int(text.height)};
    SDL_SetTextInputRect(&place);
}

void WindowKeyboard::TakeKey(const SDL_KeyboardEvent& key) {
    const bool pressed = key.type == SDL_KEYDOWN;
    std::string plainText = pressed ? std::exchange(m_PlainText, "") : "";
    if (plainText.empty()) plainText = GetPlainText(key.keysym);
    NoteHeldKey(key);
    if (m_RepeatsGameKey) return;
    if (pressed && IsAlertShown()) {
        if (IsReturn(key.keysym) && !key.repeat) AcceptAlert();
        return;
    }
    if (pressed && SDL_IsTextInputActive()) m_SettledText.clear();
    if (pressed && EditsText(key.keysym)) TypeComposition();

    const std::string name = GetKeyName(key.keysym);
    const bool leavesField = name == "tab" || name == "escape";
    const bool isForField = GetFocusedInput() && !leavesField;
    if (pressed && isForField) return TypeIntoField(key.keysym, plainText);
    if (!isForField) {
        m_PendingKey = MakeDeskEvent(pressed ? DeskEvent::KeyDown : DeskEvent::KeyUp, key.keysym.mod);
        m_PendingKey->key = name;
        if (pressed && m_MethodTakesKeys && !m_ShowsComposition) m_PendingKey->text = plainText;
        if (!pressed) SendPendingKey();
    }
    if (key.repeat || name.empty() || !GetDelegate()) return;
    // The text input got the press of Shift, and the game needs it to go back by Shift+Tab.
    if (pressed && leavesField && key.keysym.mod & KMOD_LSHIFT) GetDelegate()->KeyChanged("left shift", true);
    if (pressed && leavesField && key.keysym.mod & KMOD_RSHIFT) GetDelegate()->KeyChanged("right shift", true);
    GetDelegate()->KeyChanged(name.c_str(), pressed);
}

/// The hero may still run when a field opens and asks for a name.
void WindowKeyboard::NoteHeldKey(const SDL_KeyboardEvent& key) {
    const bool isEditing = GetFocusedInput() || m_ShowsComposition;
    if (key.type == SDL_KEYDOWN && !key.repeat) m_GameKey = isEditing ? 0 : key.keysym.scancode;
    m_RepeatsGameKey = isEditing && key.repeat && key.keysym.scancode == m_GameKey;
}

/// The game doesn't hear of such a press.
void WindowKeyboard::TypeIntoField(const SDL_Keysym& key, const std::string& plainText) {
    if (key.sym == SDLK_BACKSPACE) TypeBackspace();
    if (GetKeyName(key) == "v" && key.mod & KMOD_CTRL)
        TypeText(GetPastedText(*GetFocusedInput()));
    else if (!SDL_IsTextInputActive())
        TypeText(plainText);
    if (IsReturn(key)) TypeReturn();
}

void WindowKeyboard::TakeComposition(const char* text) {
    if (*text) {
        m_SettledText.clear();
        m_MethodTakesKeys = true;
    }
    if (*text && !IsComposing()) {
        if (const std::string typed = std::exchange(m_PlainText, ""); !typed.empty()) TakeText(typed);
        m_SettledText = text;
        return StartOrStopTextInput();
    }
    if (const TextInput* input = GetFocusedInput(); input && *text && IsShown(*input)) {
        const Point corner = input->ConvertToWindow({0, 0});
        PlaceCandidates({corner.x, corner.y, input->GetBounds().width, input->GetBounds().height});
    }
    if (std::exchange(m_Composed, text) != m_Composed) SendComposition(text);
}

/// A press may leave the text field, so what is being composed there is typed first.
void WindowKeyboard::EndComposition() {
    if (m_Composed.empty()) return;
    SDL_StopTextInput(); // resets the input method
    SDL_StartTextInput();
    TypeComposition();
}

/// Some input methods commit the text too, but later.
void WindowKeyboard::TypeComposition() {
    if (m_Composed.empty()) return;
    const std::string text = m_Composed;
    TakeText(text);
    m_SettledText = text;
}

void WindowKeyboard::TakeText(const std::string& text) {
    if (m_RepeatsGameKey) return;
    TakeComposition("");
    if (!text.empty() && m_SettledText.starts_with(text)) {
        m_SettledText.erase(0, text.size());
        return;
    }
    if (IsAlertShown()) return;
    if (GetFocusedInput()) return TypeText(text);
    if (!m_PendingKey) m_PendingKey = MakeDeskEvent(DeskEvent::KeyDown);
    m_PendingKey->text = text;
    SendPendingKey();
}

void WindowKeyboard::SendPendingKey() {
    if (std::optional<DeskEvent> key = std::exchange(m_PendingKey, {})) SendDeskEvent(*key);
}
} // namespace App
