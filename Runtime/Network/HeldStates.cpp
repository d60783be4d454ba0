#include "Runtime/Network/HeldStates.h"

static size_t s_HeldBytes; // of all views

static size_t GetSize(const HeldStates::State& state) { return sizeof state + state.stream.GetBytes().size(); }

HeldStates::State::State(const BitStream& message, const NetworkMessageInfo& messageInfo, uint8_t id)
    : stream(message),
      info(messageInfo),
      messageID(id) {
    s_HeldBytes += GetSize(*this);
}

HeldStates::State::~State() { s_HeldBytes -= GetSize(*this); }

bool HeldStates::Add(const BitStream& stream, const NetworkMessageInfo& info, uint8_t messageID) {
    constexpr size_t kMostStates = 300; // at the usual send rate, those of 20 seconds
    constexpr size_t kMostBytes = 16 << 20;
    if (m_States.size() >= kMostStates || s_HeldBytes >= kMostBytes) return false;
    m_States.emplace_back(stream, info, messageID);
    return true;
}
