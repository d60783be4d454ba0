/*
 * Translates SDL's modifier bits into the flags of a DeskEvent, and passes events to the delegate,
 * or drops them while there is none.
 */
#include "Platform/App/Desktop/DeskEvents.h"
#include "Platform/App/Application.h"
#include <SDL_keyboard.h>

namespace App {
DeskEvent MakeDeskEvent(DeskEvent::Kind kind) { return MakeDeskEvent(kind, SDL_GetModState()); }

DeskEvent MakeDeskEvent(DeskEvent::Kind kind, int modifiers) {
    // The masks for shift, control, alt and command each cover the left and the right key, so
    // either sets the flag.
    return {.kind = kind,
            .shift = bool(modifiers & KMOD_SHIFT),
            .control = bool(modifiers & KMOD_CTRL),
            .alt = bool(modifiers & KMOD_ALT),
            .command = bool(modifiers & KMOD_GUI),
            .capsLock = bool(modifiers & KMOD_CAPS)};
}

void SendDeskEvent(const DeskEvent& event) {
    if (GetDelegate()) GetDelegate()->DidReceiveDeskEvent(event);
}
} // namespace App
