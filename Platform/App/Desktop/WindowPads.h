#pragma once
#include <memory>
#include <vector>

struct _SDL_GameController;

namespace App {
struct GameController;

/// The game pads that are plugged in, as the machine's controllers.
class WindowPads {
public:
    void Add(int index);
    void Read(); // their sticks and buttons; forgets those that were unplugged
    void PressStart(int device) const;
    void Close() { m_Pads.clear(); }

private:
    struct Closer {
        void operator()(_SDL_GameController* device) const;
    };
    struct Pad {
        std::unique_ptr<_SDL_GameController, Closer> device;
        GameController* controller;
    };
    std::vector<Pad> m_Pads;
};
} // namespace App
