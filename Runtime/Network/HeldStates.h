#pragma once
#include "Runtime/Network/StatePacker.h"
#include <list>
#include <utility>

/// States of one network view that wait until its script is shown, in their order. Any player can send them, so a view
/// holds a limited number, and all views together a limited amount of memory.
class HeldStates {
public:
    struct State {
        State(const BitStream& message, const NetworkMessageInfo& messageInfo, uint8_t id);
        ~State();
        State(const State&) = delete;

        BitStream stream;
        NetworkMessageInfo info;
        uint8_t messageID;
    };

    bool IsEmpty() const { return m_States.empty(); }
    bool Add(const BitStream& stream, const NetworkMessageInfo& info, uint8_t messageID); // false if there is no room
    std::list<State> TakeAll() { return std::exchange(m_States, {}); }
    void Clear() { m_States.clear(); }

private:
    std::list<State> m_States;
};
