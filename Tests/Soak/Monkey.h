#pragma once
#include "Platform/App/SteppedMachine.h"
#include <random>

/// Sends random taps, drags, keys and wheel steps, as a window of the desktop does. The same seed gives the same input.
/// If the machine has a mouse, it also hovers.
class Monkey {
public:
    Monkey(App::SteppedMachine& machine, unsigned seed) : m_Machine(machine), m_Random(seed) {}

    void Act(); // before each frame

private:
    struct Finger {
        int number;
        App::Point place, velocity; // in points, and in points per frame
        int framesLeft;
    };

    // The standard's distributions differ between libraries; these don't.
    int Below(size_t count) { return int(m_Random() % count); }
    bool OneIn(size_t count) { return Below(count) == 0; }
    double Between(double low, double high) { return low + (high - low) * m_Random() / m_Random.max(); }
    App::Point ChoosePlace();

    void PressFinger();
    void MoveFingers();
    void PressKey();
    void SetKey(const std::string& key, bool isPressed, const char* text = "");

    App::SteppedMachine& m_Machine;
    std::mt19937 m_Random;
    std::vector<Finger> m_Fingers;
    std::vector<std::string> m_HeldKeys;
    App::Point m_LastPlace;
};
