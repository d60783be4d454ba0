#pragma once
#include <memory>
#include <vector>

struct _SDL_GameController;

namespace App {
struct GameController;

/// The game pads that are plugged in, as the machine's controllers. One that is lost while later ones are there leaves
/// its place, at rest, to the next that is plugged in: the other players keep their numbers.
class WindowPads {
public:
    void Add(int index);
    void Read(); // their sticks and buttons
    void Press(int device, int button);
    void Close() { m_Pads.clear(); }

private:
    struct Closer {
        void operator()(_SDL_GameController* device) const;
    };
    struct Pad {
        std::unique_ptr<_SDL_GameController, Closer> device;
        GameController* controller;
        double pressTimes[32] = {}; // by SDL's numbers of the buttons
        bool IsLost() const;
    };
    std::vector<Pad> m_Pads;
};
} // namespace App
