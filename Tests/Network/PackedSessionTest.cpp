// The real player as a server: prefabs and views from packed files, level changes, and its end.
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Network/ObservedState.h"
#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Tests/Network/Remote.h"
#include "Tests/Support/PackedGame.h"

namespace Api = UlmarEngine;
using Scene = const Script::Ref<Api::Transform>&;

namespace {
constexpr AssetGUID kMine = {{0, 0, 0, 3}}; // from the packer, as the boat has taken the second number

struct Fuse : Api::ScriptBehaviour {
    static void Describe(Script::Description<Fuse>& type) {
        type.Class<Api::ScriptBehaviour>("Test.Fuse");
        type.Method("OnNetworkInstantiate", &Fuse::OnNetworkInstantiate);
    }
    void OnNetworkInstantiate() { DestroyObjectChecked(Unwrap<GameObject>(gameObject())); }
};

void MakeQuay(Scene scene) {
    AddComponent(Place(scene, "Ground", {0, -1, 0}), "BoxCollider", {{"m_Size", Api::Vector3(100, 1, 100)}});
    const auto buoy = Place(scene, "Buoy");
    AddComponent(buoy, "NetworkView", {{"m_Observed", buoy}});

    const auto wreck = Place(scene, "Wreck");
    AddComponent(wreck, "NetworkView", {{"m_Observed", wreck}});
    wreck->gameObject()->SetActive(false);

    const auto boat = MakePrefab("Boat"), sail = Place(boat, "Sail");
    AddComponent(boat, "BoxCollider");
    AddComponent(boat, "NetworkView", {{"m_Observed", AddComponent(boat, "Rigidbody")}});
    const PackedObject hoist = LegacyClipBuilder(AnimationWrapMode::Loop)
                                   .Position("", LinearCurve<Vector3f>({{0, {0, 0, 0}}, {1, {0, 1, 0}}}))
                                   .Build("Hoist");
    const PackedObject animation = AddComponent(sail, "Animation", {{"m_Animation", hoist}, {"m_Animations", {hoist}}});
    AddComponent(sail, "NetworkView", {{"m_Observed", animation}});

    const auto mine = MakePrefab("Mine");
    mine->gameObject()->AddComponent<Fuse>();
    mine->gameObject()->AddComponent<Fuse>();
    AddComponent(mine, "NetworkView", {{"m_Observed", mine}});
    SetFields(GetManager("NetworkManager"),
              {{"m_Sendrate", 1000},
               {"m_AssetToPrefab", {{{1, 2, 3, 4}, boat->gameObject()}, {{0, 0, 0, 2}, boat->gameObject()}}}});
}

void MakeSea(Scene scene) { AddComponent(Place(scene, "Lighthouse"), "NetworkView"); }

BitStream MakeState(uint32_t viewID, std::optional<bool> flag, const std::vector<float>& numbers) {
    BitStream message = MakeMessage(StateInitial);
    EXPECT_TRUE(NetworkViewID{.m_ID = viewID}.Write(message));
    if (flag) message.WriteBit(*flag);
    for (float number : numbers) {
        message.WriteBit(true);
        message.Write(number);
    }
    return message;
}

struct PackedSession : testing::Test {
    PackedSession() {
        game.emplace(std::vector<LevelSource>{{"Quay", MakeQuay}, {"Sea", MakeSea}},
                     PackedGame::Options{.registerScripts = Script::RegisterTypes<Fuse>});
        GetNetworkManager().InitializeServer(2, 0);
        server = PeerAddress::FromText("localhost", GetNetworkManager().GetOwnPort());
        player.Connect(server);
        EXPECT_TRUE(Gets(kConnectionAccepted));
        player.Tell(MakeMessage(ClientInitRequest, 1), server);
    }
    bool Play(auto isReached) {
        return RunUntil([&] { game ? game->RunFrames() : void(), player.Poll(); }, isReached, 20);
    }
    bool Gets(uint8_t id) {
        return Play([&] { return player.inbox.remove_if([=](auto& each) { return GetMessageID(each.data) == id; }); });
    }
    /// Sends a message, and waits until the server has handled it.
    void Tell(const BitStream& message) {
        player.Tell(message, server);
        player.Tell(MakeCall("__RPCRequestViewIDBatch"), server);
        EXPECT_TRUE(Gets(kRPC));
    }

    Remote player;
    PeerAddress server;
    std::optional<PackedGame> game;
};
} // namespace

TEST_F(PackedSession, SurvivesLevelChangesAndDisconnectsItsPlayersAtTheEnd) {
    EXPECT_TRUE(Gets(StateInitial)) << "of the level's own view";
    game->LoadLevel("Sea");
    EXPECT_TRUE(GetNetworkManager().FindNetworkView({.m_ID = 3, .m_IsSceneID = 1})) << "no two levels share an ID";
    for (const char* level : {"Sea", "Quay"}) {
        game->LoadLevel(level);
        UnloadUnusedAssets();
        EXPECT_EQ(GameObjectFindByPath("Boat(Clone)"), nullptr);
        Tell(MakeInstantiateCall({1, 2}));
        EXPECT_NE(GameObjectFindByPath("Boat(Clone)/Sail"), nullptr);
        Tell(MakeInstantiateCall({3}, 1, kMine));
        EXPECT_EQ(GameObjectFindByPath("Mine(Clone)"), nullptr) << "its first script has destroyed it";
    }
    EXPECT_TRUE(Gets(StateInitial)) << "again, since the level is new";
    EXPECT_TRUE(GetNetworkManager().FindNetworkView({.m_ID = 2, .m_IsSceneID = 1})) << "hidden until a script shows it";
    game.reset();
    EXPECT_TRUE(Gets(kDisconnected));
}

TEST_F(PackedSession, BodiesAndAnimationsFollowTheirOwnerEvenAfterExtremeValues) {
    Tell(MakeInstantiateCall({1, 2}));
    Tell(MakeState(1, {}, {20, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0}));
    Tell(MakeState(2, true, {1, 0.5f}));
    game->RunFrames(2);
    EXPECT_NEAR(GameObjectFindByPath("Boat(Clone)")->GetLocalPosition().x, 20, 0.1f);

    for (const float wild : {0.f, 1e-30f, 1e6f, 1e18f, -3e38f, 3e38f}) {
        for (const auto& [first, last] : {std::pair(0, 3), {3, 7}, {7, 10}, {10, 13}}) {
            std::vector<float> body = {0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0};
            std::fill(body.begin() + first, body.begin() + last, wild);
            Tell(MakeState(1, {}, body));
            Tell(MakeState(2, true, {wild, wild}));
            game->RunFrames(2);
        }
    }
    TakeReports(); // physics refuses some of them
    Tell(MakeState(1, {}, {-20, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0}));
    game->RunFrames(2);
    EXPECT_NEAR(GameObjectFindByPath("Boat(Clone)")->GetLocalPosition().x, -20, 0.1f);

    GameObject& boat = *GameObjectFindByPath("Boat(Clone)")->GetGameObject();
    boat.SetActive(false);
    Tell(MakeState(1, {}, {5, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0}));
    boat.SetActive(true);
    game->RunFrames(2);
    EXPECT_NEAR(boat.GetTransform()->GetLocalPosition().x, 5, 0.1f) << "its state came while it was hidden";
}

TEST_F(PackedSession, ABodyThatWasNeverShownIsSentFromWhereItWaits) {
    GameObject* cargo = NewGameObjectWithHideFlags("Cargo", false, 0, {});
    cargo->GetTransform()->SetLocalPosition({7, 0, 0});
    BitStream sent;
    StatePacker writer(sent, StatePacker::kWriting), reader(sent, StatePacker::kReading);
    EXPECT_TRUE(SerializeObserved(*cargo->AddComponent<Rigidbody>(), writer, {}));
    Vector3f position;
    reader.PackNetworkVector3(position, 0);
    EXPECT_EQ(position.x, 7);
}
