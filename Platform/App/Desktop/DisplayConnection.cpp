/*
 * Notices when the connection to the X server breaks, without letting Xlib end the process, and
 * reads the typed character from an X11 key press. Watch must have found an X11 window before
 * IsLost can return true.
 */
#include "Platform/App/Desktop/DisplayConnection.h"
#include <SDL_syswm.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <poll.h>

namespace App {
static bool s_HasFailed; // outlives the object: the driver may use the connection until the process ends

void DisplayConnection::Watch(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
    Display* display = info.info.x11.display;
    m_Socket = ConnectionNumber(display);
    s_HasFailed = false;
    XSetIOErrorHandler([](Display*) { return 0; }); // the default handler ends the process
    // Xlib calls this after the handler above. As it returns instead of exiting, the program runs
    // on and learns of the failure from IsLost.
    XSetIOErrorExitHandler(
        display, [](Display*, void*) { s_HasFailed = true; }, nullptr);
}

bool DisplayConnection::IsLost() {
    // Asks only whether the other side has hung up, so waiting data doesn't count, and the timeout
    // of 0 returns at once.
    pollfd socket = {m_Socket, POLLRDHUP, 0};
    return m_Socket >= 0 && (s_HasFailed || poll(&socket, 1, 0) > 0);
}

std::optional<std::string> ReadKeyPress(const SDL_SysWMmsg& message) {
    if (message.subsystem != SDL_SYSWM_X11 || message.msg.x11.event.type != KeyPress) return {};
    XKeyEvent key = message.msg.x11.event.xkey;
    char latin1 = 0;
    // An empty string means a key press without a printable character; no value means that the
    // message was no X11 key press.
    if (XLookupString(&key, &latin1, 1, nullptr, nullptr) != 1) return "";
    const auto character = uint8_t(latin1);
    if (character < ' ' || (character >= 0x7F && character < 0xA0)) return "";
    if (character < 0x80) return std::string(1, latin1);
    // Latin-1 from 0xA0 up takes two bytes in UTF-8: 0xE9, "é", becomes C3 A9.
    return std::string{char(0xC0 | character >> 6), char(0x80 | (character & 0x3F))};
}
} // namespace App
