// One packed game, played by a server and two clients, each in a process of its own.
#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/Transform.h"
#include "Tests/Network/Remote.h"
#include "Tests/Support/ChildProcess.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/TemporaryFolder.h"
#include <iostream>
#include <poll.h>

namespace {
using Scene = const Script::Ref<UlmarEngine::Transform>&;

// The world that each of the three processes builds for itself, so that all of them hold the same
// buoy and the same prefab before any connection exists.
struct Regatta {
    Regatta()
        : game({{"Sea", [](Scene scene) {
                     const auto boat = MakePrefab("Boat"), buoy = Place(scene, "Buoy");
                     AddComponent(boat, "NetworkView", {{"m_Observed", boat}});
                     AddResource("Boat", boat);
                     AddComponent(buoy, "NetworkView",
                                  {{"m_Observed", AddComponent(buoy, "Rigidbody", {{"m_UseGravity", false}})},
                                   {"m_StateSynchronization", NetworkView::kUnreliable}});
                 }}}) {}

    void LaunchBoat(float x) {
        // Each object named exactly "Boat" is instantiated and the last copy is kept, so nothing
        // else may bear that name.
        for (Object* each : FindObjectsOfClass(GameObject::kClassID, true))
            if (each->GetName() == std::string_view("Boat"))
                mine = static_cast<GameObject*>(GetNetworkManager().Instantiate(*each, {x, 0, 0}, {}));
    }
    /// Where the buoy and all boats are along x, sorted.
    static std::string Look() {
        // A multiset sorts by number and keeps objects that share a place. Rounding hides small
        // deviations: a buoy at 1 and boats at 10 and 20.8 give "sees 1 10 21".
        std::multiset<int> places;
        for (NetworkView* view : FindObjectsOfClass<NetworkView>())
            if (view->IsActive())
                places.insert(int(std::lround(view->GetGameObject()->GetTransform()->GetPosition().x)));
        std::string text = "sees";
        for (int x : places) text += " " + std::to_string(x);
        return text;
    }

    PackedGame game;
    // Null until LaunchBoat has run, so the orders "sail" and "sink" must come after "launch".
    GameObject* mine = nullptr;
};

// Runs this same executable again with a filter that picks the disabled test below, and steers it
// by lines of text. The server must already be listening, since its port goes into the first line.
struct ClientProcess : ChildProcess {
    ClientProcess()
        : ChildProcess(
              {"/proc/self/exe", "--gtest_filter=*AClientThatObeysItsInput", "--gtest_also_run_disabled_tests"}) {
        WriteLine("join " + std::to_string(GetNetworkManager().GetOwnPort()));
    }
    // Reads what has arrived and compares only the latest "sees" line, so states passed through on
    // the way don't matter and other output of the test runner is skipped.
    bool Sees(const std::string& places) {
        while (HasOutput()) {
            const std::string line = ReadLine();
            if (line.starts_with("sees")) seen = line;
            if (line.empty()) break;
        }
        return seen == "sees " + places;
    }
    // Kept between calls because the client writes only when its view changes.
    std::string seen;
};
} // namespace

TEST(ThreeProcesses, DISABLED_AClientThatObeysItsInput) {
    Regatta regatta;
    std::string seen, order;
    // With buffering, one read could take several orders out of the pipe, and poll would then
    // report nothing while they wait in the buffer.
    std::cin.rdbuf()->pubsetbuf(nullptr, 0);
    setvbuf(stdin, nullptr, _IONBF, 0);
    // The frames run in the loop's increment, so that "continue" still advances the game.
    for (pollfd input = {STDIN_FILENO, POLLIN, 0};; regatta.game.RunFrames()) {
        if (const std::string now = Regatta::Look(); now != seen) {
            std::cout << now << std::endl;
            seen = now;
        }
        // Later orders stay in the pipe until the connection stands; otherwise "launch" could run
        // before this process is a client.
        const bool isJoining = order == "join" && !GetNetworkManager().IsClient();
        if (poll(&input, 1, 2) <= 0 || isJoining) continue;
        int number;
        // Closed input also wakes poll; the read then fails and ends the process's test.
        if (!(std::cin >> order >> number)) return;
        // Takes the newline away. Left in the pipe, it would wake poll again, and the next read
        // would block the frames until another order came.
        std::cin.ignore();
        if (order == "join") GetNetworkManager().Connect("localhost", uint16_t(number));
        if (order == "launch") regatta.LaunchBoat(float(number));
        if (order == "sail") regatta.mine->GetTransform()->SetLocalPosition({float(number), 0, 0});
        if (order == "sink") GetNetworkManager().Destroy(regatta.mine->FindComponent<NetworkView>()->GetViewID());
    }
}

TEST(ThreeProcesses, ConvergeAlsoWhenOneComesLateAndOneIsKilled) {
    const TemporaryRoot folder; // takes along what the killed processes leave
    Regatta regatta;
    NetworkManager& server = GetNetworkManager();
    server.GetPeer().SetTimeout(3000);
    ASSERT_EQ(server.InitializeServer(2, 0), 0);
    // The server's frames have to go on during each wait, as the clients get their news through
    // it.
    const auto play = [&](auto isReached) { return RunUntil([&] { regatta.game.RunFrames(); }, isReached); };
    regatta.LaunchBoat(10);

    std::optional<ClientProcess> early(std::in_place);
    early->WriteLine("launch 20");
    early->WriteLine("sail 21");
    GameObjectFindByPath("Buoy")->SetLocalPosition({1, 0, 0});
    ASSERT_TRUE(play([&] { return early->Sees("1 10 21") && Regatta::Look() == "sees 1 10 21"; })) << early->seen;

    // Moved before the late client joins, which must therefore learn of 11 and not of the launch
    // position 10.
    regatta.mine->GetTransform()->SetLocalPosition({11, 0, 0});
    ClientProcess late;
    late.WriteLine("launch 30");
    ASSERT_TRUE(play([&] { return early->Sees("1 11 21 30") && late.Sees("1 11 21 30"); })) << late.seen;

    // Ends the process without a goodbye, so the player count drops only after the timeout set
    // above. Its boat at 21 stays.
    early.reset();
    ASSERT_TRUE(play([&] { return server.GetPlayerCount() == 1; }));
    TakeReports(); // of a state that was sent just after the connection had timed out
    // The 0 is unused, but the client reads a number with every order.
    late.WriteLine("sink 0");
    EXPECT_TRUE(play([&] { return late.Sees("1 11 21") && Regatta::Look() == "sees 1 11 21"; })) << late.seen;
}
