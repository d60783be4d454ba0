#include "Runtime/Network/ConnectionTester.h"
#include "Platform/App/Clock.h"
#include "Runtime/Network/NetworkLog.h"

using namespace NetKit;

ConnectionTester::ConnectionTester(PeerAddress tester, Mode mode, uint16_t hostPort)
    : m_Mode(mode),
      m_TesterAddress(tester),
      m_HostPort(hostPort),
      m_StartTime(App::GetTime()) {
    m_Peer.AttachPlugin(m_NATTypeDetection);
    if (!m_Peer.Startup(0, 1) || !m_Peer.Connect(tester)) Finish(kError);
}

void ConnectionTester::Finish(Status status) {
    constexpr int kGoodbyeTime = 200; // milliseconds
    m_Status = status;
    m_Mode = kFinished;
    m_Peer.Shutdown(kGoodbyeTime);
}

ConnectionTester::Status ConnectionTester::Update() {
    constexpr double kTimeout = 60; // seconds
    if (m_Mode != kFinished && App::GetTime() - m_StartTime > kTimeout) {
        NetworkNotice(nullptr, "Timeout during connection test");
        Finish(kError);
    }
    while (const std::optional<Packet> packet = m_Peer.Receive()) ProcessPacket(*packet);
    return m_Status;
}

void ConnectionTester::StartTest() {
    if (m_Mode == kNATTypeTest) {
        NetworkInfo(nullptr, "Starting NAT connection test.");
        m_NATTypeDetection.DetectNATType(m_Peer, m_TesterAddress);
        return;
    }
    m_Peer.Send(MakeMessage(NetworkMessageID::ConnectionTestRequest, int32_t(m_HostPort)), Reliability::Reliable,
                m_TesterAddress);
    NetworkInfo(nullptr, "Connection Tester requesting test on external IP and port %d", m_HostPort);
}

void ConnectionTester::TakeNATType(NATType type) {
    switch (type) {
    case NATType::None: return Finish(kReachable);
    case NATType::FullCone: return Finish(kFullConeNAT);
    case NATType::AddressRestricted: return Finish(kAddressRestrictedNAT);
    case NATType::PortRestricted: return Finish(kPortRestrictedNAT);
    case NATType::Symmetric: return Finish(kSymmetricNAT);
    }
    NetworkError(nullptr, "Connection Tester returned invalid NAT type.");
    Finish(kError);
}

void ConnectionTester::ProcessPacket(const Packet& packet) {
    const std::string sender = packet.sender.ToString();
    switch (packet.data[0]) {
    case kAlreadyConnected:
        NetworkInfo(nullptr, "Already connected to connection tester, attempting to trigger new test.");
        [[fallthrough]];
    case kConnectionAccepted: return StartTest();
    case kNATTypeResult: return TakeNATType(NATType(packet.data.size() > 1 ? packet.data[1] : UINT8_MAX));
    case NetworkMessageID::ConnectionTestUnreachable: return Finish(kUnreachable);

    case kConnectionAttemptFailed:
        NetworkInfo(nullptr, "Failed to connect to connection tester at %s", sender.c_str());
        break;
    case kNoFreeIncomingConnections:
        NetworkError(nullptr, "The connection tester is not accepting new connections, test finished.");
        break;
    case kDisconnected: NetworkInfo(nullptr, "Disconnected from connection tester."); break;
    case kConnectionLost: NetworkError(nullptr, "Lost connection to connection tester."); break;
    case kConnectionBanned: NetworkInfo(nullptr, "The connection tester has banned this connection."); break;
    default:
        return NetworkInfo(nullptr, "Received invalid message type %d from connection tester at %s", packet.data[0],
                           sender.c_str());
    }
    Finish(kError);
}
