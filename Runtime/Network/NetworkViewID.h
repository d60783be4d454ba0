#pragma once
#include "Runtime/Network/NetworkMessageID.h"

/// Names one networked object on all peers. All zero is no object's.
struct NetworkViewID {
    static constexpr const char* kTypeName = "NetworkViewID";
    static constexpr uint32_t kMostAllocatedID = (1 << 29) - 1;

    uint32_t m_LevelPrefix = 0; // of a scene ID
    uint32_t m_ID = 0;
    uint32_t m_IsSceneID = 0; // stored in a level; else allocated while the game runs

    /// In 16 or 32 bits. False, and nothing is written, when it is too large for both.
    [[nodiscard]] bool Write(BitStream& stream) const;
    [[nodiscard]] bool Read(BitStream& stream);
    std::string ToString() const;
    bool operator==(const NetworkViewID&) const = default;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(m_LevelPrefix, "m_LevelPrefix");
        transfer.Transfer(m_ID, "m_ID");
        transfer.Transfer(m_IsSceneID, "m_IsSceneID");
    }
};

/// What a script is told of a message beside its content.
struct NetworkMessageInfo {
    double timestamp = -1; // seconds of the sender's clock
    int32_t sender = -1;   // a player ID
    NetworkViewID viewID;
};
