#include "Platform/App/Desktop/DisplayConnection.h"
#include <SDL_syswm.h>
#include <X11/Xlib.h>
#include <poll.h>

namespace App {
void DisplayConnection::Watch(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
    Display* display = info.info.x11.display;
    m_Socket = ConnectionNumber(display);
    XSetIOErrorHandler([](Display*) { return 0; }); // the default one ends the process
    XSetIOErrorExitHandler(
        display, [](Display*, void* lost) { *static_cast<bool*>(lost) = true; }, &m_IsLost);
}

bool DisplayConnection::IsLost() {
    pollfd socket = {m_Socket, POLLRDHUP, 0};
    if (m_Socket >= 0 && poll(&socket, 1, 0) > 0) m_IsLost = true;
    return m_IsLost;
}
} // namespace App
