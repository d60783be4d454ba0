#pragma once
#include "Platform/Net/NatTypeDetectionClient.h"
#include "Runtime/Network/NetworkMessageID.h"

/// Asks an outside service whether this host can be reached, or what kind of address translator it is behind. It has a
/// peer of its own; to show that the host can be reached, the service connects to the network manager's.
class ConnectionTester {
public:
    enum Mode { kFinished, kNATTypeTest, kReachabilityTest };
    enum Status : int32_t {
        kError = -2,
        kUndetermined = -1,
        kReachable = 2,
        kUnreachable = 3,
        kPortRestrictedNAT = 5,
        kSymmetricNAT = 6,
        kFullConeNAT = 7,
        kAddressRestrictedNAT = 8,
    };

    ConnectionTester(PeerAddress tester, Mode mode, uint16_t hostPort);
    Status Update(); // call it once a frame
    void ProcessPacket(const Packet& packet);
    void Finish(Status status);

private:
    void StartTest();
    void TakeNATType(NetKit::NATType type);

    Status m_Status = kUndetermined;
    Mode m_Mode;
    const PeerAddress m_TesterAddress;
    const uint16_t m_HostPort;
    const double m_StartTime;
    NetKit::NatTypeDetectionClient m_NATTypeDetection;
    NetKit::Peer m_Peer;
};
