#include "Tests/Objects/World.h"

namespace World {
TEST_F(ObjectModelTest, MessagesGoThroughTheClassTree) {
    GameObject* g = Make("g");
    g->AddComponent<Listener>();
    g->AddComponent<SubListener>();
    g->AddComponent<Script>();
    Picture* picture = CreateObject<Picture>();
    picture->SetName("stone");
    TakeLog();
    g->SendMessage(kOnPoke());
    EXPECT_THAT(TakeLog(), ElementsAre("g poked", "g poked too", "script OnPoke"));
    g->SendMessage(kOnPictureChanged(picture));
    EXPECT_THAT(TakeLog(), ElementsAre("g stone", "g stone"));
    SendMessageToObject(*picture, kOnPoke()); // its class doesn't handle it
    EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(ObjectModelTest, MessagesCanBeHeldBackFromOneClass) {
    GameObject* g = Make("g");
    g->AddComponent<Listener>();
    g->AddComponent<SubListener>();
    TakeLog();
    MessageDispatchTables::SetSupported(kOnPoke, Listener::kClassID, false);
    g->SendMessage(kOnPoke());
    EXPECT_THAT(TakeLog(), ElementsAre("g poked too"));
    EXPECT_TRUE(g->HasMessageReceiver(kOnPoke));
    MessageDispatchTables::SetSupported(kOnPoke, Listener::kClassID, true);
    g->SendMessage(kOnPoke());
    EXPECT_THAT(TakeLog(), ElementsAre("g poked", "g poked too"));
}

TEST_F(ObjectModelTest, ScriptsHearWhatTheyHaveAMethodFor) {
    GameObject* g = Make("g");
    Script* script = g->AddComponent<Script>();
    EXPECT_EQ(g->GetMessagesMask(), unsigned(kWantsOnWillRenderObject));
    EXPECT_TRUE(g->HasMessageReceiver(kOnPoke));
    EXPECT_FALSE(g->HasMessageReceiver(kOnApplicationQuit)); // no engine class handles it
    script->m_Method = "OnApplicationQuit";
    EXPECT_TRUE(g->HasMessageReceiver(kOnApplicationQuit));
    EXPECT_FALSE(g->HasMessageReceiver(kOnPictureChanged)); // not marked toScripts
    TakeLog();
    g->SendMessage(kOnApplicationQuit());
    EXPECT_THAT(TakeLog(), ElementsAre("script OnApplicationQuit"));
}

TEST_F(ObjectModelTest, AReceiverMayDestroyTheSender) {
    Listener* first = MakeListener("g");
    first->GetGameObject()->AddComponent<Listener>();
    first->m_OnPoke = [&] { DestroyObjectChecked(first->GetGameObject()); };
    TakeLog();
    first->SendMessageToGameObject(kOnPoke());
    EXPECT_THAT(TakeLog(), ElementsAre("g poked", "g leaves", "g leaves"));
    FreeDestroyedObjects();
}

TEST_F(ObjectModelTest, BroadcastsSkipObjectsThatAnEarlierReceiverDestroyed) {
    Listener *a = MakeListener("a"), *b = MakeListener("b"), *c = MakeListener("c"), *d = MakeListener("d");
    c->GetGameObject()->SetActive(false);
    for (Listener* each : {a, b, d})
        each->m_OnPoke = [=] {
            for (Listener* other : {a, b, d})
                if (other != each) DestroyObjectChecked(other->GetGameObject());
        };
    TakeLog();
    SendMessageToAllActiveGameObjects(kOnPoke());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("poked"), HasSubstr("leaves"), HasSubstr("leaves")));
}

struct SomeRecord {};
struct SomeContact {
    static constexpr int kMessageKind = kContactMessage;
};
static_assert(MessageKindOf<int>() == 100000 && MessageKindOf<bool>() == 100001 && MessageKindOf<float>() == 100002);
static_assert(MessageKindOf<Vector3f>() == 100005 && MessageKindOf<SomeRecord*>() == 100006);
static_assert(MessageKindOf<SomeContact*>() == kContactMessage && MessageKindOf<Transform*>() == 4);
} // namespace World
