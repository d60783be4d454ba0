#pragma once
#include "Platform/App/Input/DeskEvent.h"
#include <optional>
#include <string>

struct SDL_KeyboardEvent;
struct SDL_Keysym;

namespace App {
/// The keys of a window, the text that they type, and the input method that composes it.
class WindowKeyboard {
public:
    void TakePlainText(const std::string& text) { m_PlainText = text; } // call it before the key press that types it
    void TakeKey(const SDL_KeyboardEvent& key);
    void TakeText(const std::string& text);
    void TakeComposition(const char* text);
    void SendPendingKey(); // call it before any event but typed text
    void EndComposition(); // call it before a press

    void StartOrStopTextInput(); // call it when the focused text input changes
    void SetShowsComposition(bool shows);
    void PlaceCandidates(const Rect& text);

private:
    bool IsComposing() const;
    void TypeComposition();
    void NoteHeldKey(const SDL_KeyboardEvent& key);
    void TypeIntoField(const SDL_Keysym& key, const std::string& plainText);

    std::optional<DeskEvent> m_PendingKey; // a key press that waits for the text that it may type
    Rect m_CandidatesPlace = {};
    std::string m_PlainText;       // of a key press that may still go to the input method
    std::string m_Composed;        // what the input method hasn't committed yet
    std::string m_SettledText;     // composed text that was typed or dropped: the input method may still commit it
    int m_GameKey = 0;             // SDL's scancode of the last key press, or 0 if it was typed into a field
    bool m_RepeatsGameKey = false; // the text that comes next isn't meant for the field that has opened meanwhile
    bool m_ShowsComposition = false;
    bool m_MethodTakesKeys = false; // an input method is at work, and would compose what is pressed outside fields
};
} // namespace App
