#pragma once

#include <optional>
#include <string>

struct SDL_SysWMmsg;
struct SDL_Window;

namespace App {
/// A window's connection to the X server, which may end at any time: with the server, or because somebody kills the
/// window. Xlib would then end the process, and a software driver never return from a swap.
class DisplayConnection {
public:
    void Watch(SDL_Window* window); // call once; does nothing without X11
    /// Once true, it stays true, and the window must not be used any more.
    bool IsLost();

private:
    int m_Socket = -1;
};

/// What a key types by itself, which is nothing for a dead key. Null for messages that aren't key presses of X11.
std::optional<std::string> ReadKeyPress(const SDL_SysWMmsg& message);
} // namespace App
