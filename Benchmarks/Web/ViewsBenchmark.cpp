// What network views cost a server while nothing moves. Tests/Network checks that they send nothing then.
#include "Tests/Support/NetworkWorld.h"
#include "Tests/Support/RunUntil.h"
#include <benchmark/benchmark.h>

// Connects one real player first, so that the server has somebody to send to while its frames are
// measured.
static void UnchangedViews(benchmark::State& state) {
    NetworkWorld world;
    NetKit::Peer player;
    world.manager.InitializeServer(1, 0);
    const PeerAddress server = PeerAddress::FromText("localhost", world.manager.GetOwnPort());
    player.Startup(0, 1);
    player.Connect(server);
    // Nothing has to run between the checks here, unlike below, where the server's frames handle
    // the request.
    RunUntil([] {}, [&] { return player.IsConnected(server); });
    player.Send(NetKit::MakeMessage(NetworkMessageID::ClientInitRequest, 1), NetKit::Reliability::ReliableOrdered,
                server);
    RunUntil([&] { world.RunFrame(); }, [&] { return world.manager.GetPlayerCount() == 1; });

    const int64_t views = state.range(0);
    // Counts each boat as two views, so 1000 views take 500 boats.
    for (int64_t i = 0; i < views / 2; ++i) world.manager.Instantiate(*world.boat, {}, {});
    // Keeps the first frame after the instantiation out of the measurement.
    world.RunFrame();
    for (auto _ : state) world.RunFrame();
    state.SetItemsProcessed(state.iterations() * views);
}
BENCHMARK(UnchangedViews)->Arg(1000)->Unit(benchmark::kMicrosecond);
