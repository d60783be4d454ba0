#pragma once
#include "Tests/Support/NetworkWorld.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/RunUntil.h"
#include <gmock/gmock.h>
#include <list>

using namespace NetKit;
using namespace NetworkMessageID;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Another peer, on the loopback. Messages go to its inbox or, if it is set, to the function `serve`.
struct Remote : Peer, Plugin {
    Remote() {
        Startup(0, 8, 8);
        AttachPlugin(*this);
    }
    PeerAddress GetAddress() const { return PeerAddress::FromText("localhost", GetOwnAddress().port); }
    void Tell(const BitStream& message, PeerAddress target) {
        EXPECT_TRUE(Send(message, Reliability::ReliableOrdered, target));
    }
    void OnMessage(Peer&, const Packet& packet) override { serve ? serve(packet) : inbox.push_back(packet); }
    void Poll() {
        while (auto packet = Receive()) OnMessage(*this, *packet);
    }

    std::function<void(const Packet&)> serve;
    std::list<Packet> inbox;
};

struct NetworkTest : testing::Test, NetworkWorld {
    Remote& AddRemote() { return remotes.emplace_back(); }
    PeerAddress GetEngineAddress() const { return PeerAddress::FromText("localhost", manager.GetOwnPort()); }

    bool Play(auto isReached) {
        const auto step = [&] {
            RunFrame();
            for (Remote& remote : remotes) remote.Poll();
        };
        return RunUntil(step, isReached, 60);
    }
    /// Waits for a message of that kind, and takes it from the inbox.
    Packet Await(Remote& remote, uint8_t id) {
        const auto find = [&] {
            return std::ranges::find(remote.inbox, id, [](auto& each) { return GetMessageID(each.data); });
        };
        if (!Play([&] { return find() != remote.inbox.end(); }))
            throw std::runtime_error("no message " + std::to_string(id));
        const Packet packet = *find();
        remote.inbox.erase(find());
        return packet;
    }
    bool Hears(const std::string& message) {
        return Play([&] { return std::erase(heard, message) > 0; });
    }
    std::vector<std::string> AwaitReports() {
        std::vector<std::string> reports;
        Play([&] { return !(reports = TakeReports()).empty(); });
        return reports;
    }

    Remote& Connect() {
        Remote& remote = AddRemote();
        remote.Connect(GetEngineAddress());
        Await(remote, kConnectionAccepted);
        return remote;
    }
    Remote& Join() {
        Remote& player = Connect();
        player.Tell(MakeMessage(ClientInitRequest, int32_t(1)), GetEngineAddress());
        Await(player, ClientInitialization);
        return player;
    }
    /// Makes the engine, which has begun to connect, player 3 with batches 4 and 5. Returns its address.
    PeerAddress Accept(Remote& server, uint8_t request = ClientInitRequest) {
        const PeerAddress client = Await(server, request).sender;
        server.Tell(MakeMessage(ClientInitialization, 1, 0, 3, 50, INT32_MAX, 4, 5), client);
        EXPECT_TRUE(Hears("OnConnectedToServer"));
        return client;
    }

    std::list<Remote> remotes;
};
