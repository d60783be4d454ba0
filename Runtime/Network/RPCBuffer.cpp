#include "Runtime/Network/RPCBuffer.h"
#include "Runtime/Network/NetworkLog.h"

/// The memory that a call takes, which stays the same while views are removed from it.
static size_t GetSize(const BufferedRPC& call) {
    return sizeof call + call.parameters.GetBytes().size() + call.madeViews.capacity() * sizeof(NetworkViewID);
}

bool RPCBuffer::Add(BufferedRPC call) {
    constexpr size_t kMostBytes = 16 << 20;
    const size_t size = GetSize(call);
    if (m_Bytes + size > kMostBytes) return false;
    m_Bytes += size;
    m_Calls.push_back(std::move(call));
    return true;
}

size_t RPCBuffer::Remove(const std::function<bool(BufferedRPC&)>& shouldRemove) {
    return std::erase_if(m_Calls, [&](BufferedRPC& call) {
        if (!shouldRemove(call)) return false;
        NetworkInfo(nullptr, "RPC %s with %s, player ID %d and group %d, removed from RPC buffer.", call.name.c_str(),
                    call.viewID.ToString().c_str(), call.playerID, call.group);
        m_Bytes -= GetSize(call);
        return true;
    });
}

void RPCBuffer::Clear() {
    m_Calls.clear();
    m_Bytes = 0;
}
