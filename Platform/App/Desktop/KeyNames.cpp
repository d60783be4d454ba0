#include "Platform/App/Desktop/KeyNames.h"
#include <SDL_keyboard.h>

namespace App {
/// A letter that the layout has on no key is where US keyboards have it, so that games are steered by the same keys
/// when the user writes Russian or Greek.
static SDL_Keycode GetKeycode(const SDL_Keysym& pressed) {
    if (pressed.scancode < SDL_SCANCODE_A || pressed.scancode > SDL_SCANCODE_Z) return pressed.sym;
    const SDL_Keycode letter = SDLK_a + (pressed.scancode - SDL_SCANCODE_A);
    return SDL_GetScancodeFromKey(letter) == SDL_SCANCODE_UNKNOWN ? letter : pressed.sym;
}

std::string GetKeyName(const SDL_Keysym& pressed) {
    const SDL_Keycode key = GetKeycode(pressed);
    switch (key) {
    case SDLK_BACKSPACE: return "backspace";
    case SDLK_TAB: return "tab";
    case SDLK_CLEAR: return "clear";
    case SDLK_RETURN: return "return";
    case SDLK_PAUSE: return "pause";
    case SDLK_ESCAPE: return "escape";
    case SDLK_SPACE: return "space";
    case SDLK_DELETE: return "delete";
    case SDLK_KP_0: return "[0]";
    case SDLK_KP_PERIOD: return "[.]";
    case SDLK_KP_DIVIDE: return "[/]";
    case SDLK_KP_MULTIPLY: return "[*]";
    case SDLK_KP_MINUS: return "[-]";
    case SDLK_KP_PLUS: return "[+]";
    case SDLK_KP_ENTER: return "enter";
    case SDLK_KP_EQUALS: return "equals";
    case SDLK_UP: return "up";
    case SDLK_DOWN: return "down";
    case SDLK_RIGHT: return "right";
    case SDLK_LEFT: return "left";
    case SDLK_INSERT: return "insert";
    case SDLK_HOME: return "home";
    case SDLK_END: return "end";
    case SDLK_PAGEUP: return "page up";
    case SDLK_PAGEDOWN: return "page down";
    case SDLK_NUMLOCKCLEAR: return "numlock";
    case SDLK_CAPSLOCK: return "caps lock";
    case SDLK_SCROLLLOCK: return "scroll lock";
    case SDLK_RSHIFT: return "right shift";
    case SDLK_LSHIFT: return "left shift";
    case SDLK_RCTRL: return "right ctrl";
    case SDLK_LCTRL: return "left ctrl";
    case SDLK_RALT: return "right alt";
    case SDLK_LALT: return "left alt";
    case SDLK_RGUI: return "right super";
    case SDLK_LGUI: return "left super";
    case SDLK_MODE: return "alt gr";
    case SDLK_APPLICATION: return "compose";
    case SDLK_HELP: return "help";
    case SDLK_PRINTSCREEN: return "print screen";
    case SDLK_SYSREQ: return "sys req";
    case SDLK_MENU: return "menu";
    case SDLK_POWER: return "power";
    case SDLK_UNDO: return "undo";
    }
    if (key >= SDLK_KP_1 && key <= SDLK_KP_9) return "[" + std::to_string(key - SDLK_KP_1 + 1) + "]";
    if (key >= SDLK_F1 && key <= SDLK_F12) return "f" + std::to_string(key - SDLK_F1 + 1);
    if (key >= SDLK_F13 && key <= SDLK_F15) return "f" + std::to_string(key - SDLK_F13 + 13);
    if (key >= 0xA0 && key <= 0xFF) return "world " + std::to_string(key - 0xA0);
    return key > ' ' && key < 0x7F ? std::string(1, char(key)) : "";
}
} // namespace App
