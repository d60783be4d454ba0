#pragma once
#include "Runtime/Network/NetworkMessageID.h"

/// Identifies a networked object on all peers. All zeros mean none.
struct NetworkViewID {
    static constexpr const char* kTypeName = "NetworkViewID";
    static constexpr uint32_t kMostAllocatedID = (1 << 29) - 1;

    uint32_t m_LevelPrefix = 0; // 0 for allocated IDs
    uint32_t m_ID = 0;
    uint32_t m_IsSceneID = 0; // 1 if it is stored in a level, 0 if it was allocated while the game runs

    /// Writes 16 or 32 bits. Returns false and writes nothing if the ID is too large for either.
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
