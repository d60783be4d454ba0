#pragma once
#include "Runtime/Network/HeldStates.h"
#include "Runtime/Objects/Behaviour.h"

struct NetworkPlayerRecord;

/// Keeps one component in step across the peers of a game. Its owner sends the state to the server, and the server to
/// every other player in scope: first whole, and from then on, in the delta mode, only what has changed.
class NetworkView : public Behaviour {
    ENGINE_CLASS(NetworkView, Behaviour, 148)
public:
    enum Synchronization : uint32_t { kOff, kReliableDeltaCompressed, kUnreliable };

    const NetworkViewID& GetViewID() const { return m_ViewID; }
    void SetViewID(const NetworkViewID& id);
    PeerAddress GetOwnerAddress() const { return m_OwnerAddress; } // its IP is 0 when this peer doesn't know it
    uint32_t GetGroup() const { return m_Group; }
    void SetGroup(uint32_t group) { m_Group = group; }
    void SetObserved(Component* observed, Synchronization mode);
    bool IsSynchronized() const { return IsEnabled() && m_StateSynchronization != kOff; }

    /// Sends the state to the player with that address or, as a broadcast, to all others. A client always sends to its
    /// server.
    void SendState(PeerAddress address, bool broadcast);
    void SendStateToAll() { SendState(m_OwnerAddress, true); }
    /// Applies a state. The stream has been read up to the end of the view's ID.
    void ReceiveState(BitStream& stream, const NetworkMessageInfo& info, uint8_t messageID);
    void ReceiveHeldStates();

    // The index is NetworkPlayerRecord::scopeIndex. A player is in scope until SetScope says otherwise.
    bool IsInScope(size_t scopeIndex);
    void SetScope(size_t scopeIndex, bool inScope);
    void SetInitialStateSent(size_t scopeIndex, bool sent);
    void ClearInitialState(); // forgets the owner, and who has had the initial state

    void AwakeAfterLoad(AwakeMode mode) override;
    void WillBeDestroyed() override;
    ~NetworkView() override { Unregister(); }

private:
    using Receivers = TempVector<NetworkPlayerRecord>;
    bool IsDeltaCompressed() const { return m_StateSynchronization == kReliableDeltaCompressed; }
    void ApplyHeldStates();
    void ApplyState(BitStream& stream, const NetworkMessageInfo& info, uint8_t messageID);
    bool PackState(BitStream& stream, std::span<const uint8_t> reference, uint8_t messageID);
    void SendTo(const Receivers& receivers, uint8_t messageID, bool broadcast);
    void Register();
    void Unregister();

    NetworkViewID m_ViewID;
    PPtr<Component> m_Observed;
    uint32_t m_Group = 0; // 0 to 31
    uint32_t m_StateSynchronization = kReliableDeltaCompressed;

    PeerAddress m_OwnerAddress = {0, 0};
    // What deltas build on. m_NewState is the one that a packer is filling.
    StatePacker::Record m_LastSentState, m_LastReceivedState, m_NewState;
    HeldStates m_HeldStates;
    std::vector<bool> m_InitialStateSent, m_Scope;
    bool m_HasReceivedInitialState = false, m_IsRegistered = false;
};
