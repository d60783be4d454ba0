#pragma once
#include "Runtime/Network/NetworkViewID.h"
#include <functional>
#include <span>

/// A remote call that the server repeats to players who join later.
struct BufferedRPC {
    std::string name;
    NetworkViewID viewID;
    int32_t playerID;
    uint32_t group;
    BitStream parameters;
    std::vector<NetworkViewID> madeViews; // those of the call's object that still exist
};

/// The buffered calls of a session, in their order. Any player can add some, so their memory is limited.
class RPCBuffer {
public:
    std::span<const BufferedRPC> GetCalls() const { return m_Calls; }
    bool Add(BufferedRPC call); // false if there is no room
    /// Removes those for which the function returns true. It may take views from a call that stays.
    size_t Remove(const std::function<bool(BufferedRPC&)>& shouldRemove);
    void Clear();

private:
    std::vector<BufferedRPC> m_Calls;
    size_t m_Bytes = 0;
};
