// SendMessage, engine messages and Invoke.
#include "ScriptApi/Object/SetupCoroutine.h"
#include "Tests/Scripting/Recorder.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {
// Receiver whose handlers leave traces in log and health, so a test can tell which calls arrived.
// Its instance handlers are protected, so the tests reach them by the names registered in
// Describe.
class Target : public ScriptBehaviour {
public:
    static void Describe(Description<Target>& type);
    std::string log;
    float health = 100;
    // Static, so InvokeStatic finds it while InvokeMember throws MissingMethodException for it.
    static int32_t Twice(int32_t number) { return 2 * number; }

protected:
    void Hit(float damage) { health -= damage; }
    void Mix(int32_t, int32_t) {}
    void Rename(const String& name) { log += name.Utf8(); }
    void Ping() { log += "ping"; }
    // Destroys the receiver's own game object while the message is still being delivered.
    void Kill() { DestroyImmediate(gameObject()); }
};
void Target::Describe(Description<Target>& type) {
    type.Class<ScriptBehaviour>("Target");
    type.Method("Hit", &Target::Hit);
    type.Method("Mix", &Target::Mix);
    type.Method("Rename", &Target::Rename);
    type.Method("Ping", &Target::Ping);
    type.Method("Twice", &Target::Twice);
    type.Method("Kill", &Target::Kill);
}

// Registers no methods of its own, so whatever a message calls on it is inherited from Target.
class DerivedTarget : public Target {
public:
    static void Describe(Description<DerivedTarget>& type) { type.Class<Target>("DerivedTarget"); }
};
} // namespace

TEST(ScriptMessages, FindPrivateAndInheritedMethodsAndConvertNumbers) {
    ScriptWorld world;
    auto target = world.Add<DerivedTarget>();
    auto gameObject = target->gameObject();
    gameObject->SendMessage("Hit", 10); // an int is converted to the float parameter
    gameObject->SendMessage("Hit", 0.5);
    // 100 - 10 - 0.5 = 89.5, which a float holds exactly, so comparing with EXPECT_EQ works. The
    // double 0.5 was converted as well.
    EXPECT_EQ(target->health, 89.5f);
    gameObject->SendMessage("Rename", "x");
    gameObject->SendMessage("Ping", 3); // Ping takes no argument
    // No class here registers this name, and the check for reports below shows that even
    // RequireReceiver stays silent about it.
    gameObject->SendMessage("Nothing", SendMessageOptions::RequireReceiver);
    EXPECT_EQ(target->log, "xping");
    EXPECT_THAT(TakeReports(), IsEmpty());

    // Too few arguments are reported, whereas the surplus one for Ping was dropped without a
    // report.
    gameObject->SendMessage("Mix", 1);
    EXPECT_THAT(TakeReports(),
                ElementsAre(HasSubstr("Calling function Mix with 1 parameter but the function requires 2.")));
    // Text isn't converted to a number. The report names the receiver's class, not Target, where
    // Hit is declared.
    gameObject->SendMessage("Hit", "hard");
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Failed to call function Hit of class DerivedTarget")));
}

TEST(ScriptMessages, CallsByNameGiveResultsAndExceptions) {
    ScriptWorld world;
    auto target = world.Add<DerivedTarget>();
    SetupCoroutine::InvokeMember(&*target, "Hit", 10);
    // A null argument counts as no argument, so it fits Ping.
    SetupCoroutine::InvokeMember(&*target, "Ping", nullptr);
    EXPECT_TRUE(target->health == 90 && target->log == "ping");
    EXPECT_EQ(SetupCoroutine::InvokeStatic(&TypeOf<Target>(), "Twice", 4).Get<int32_t>(), 8);
    // Stricter than SendMessage: here a surplus argument makes the lookup fail.
    EXPECT_THROW(SetupCoroutine::InvokeMember(&*target, "Ping", 1), MissingMethodException);
    // Instance and static methods are looked up apart, so asking for one kind under the name of
    // the other fails both ways.
    EXPECT_THROW(SetupCoroutine::InvokeMember(&*target, "Twice", 4), MissingMethodException);
    EXPECT_THROW(SetupCoroutine::InvokeStatic(&TypeOf<Target>(), "Hit", 4), MissingMethodException);
    EXPECT_THROW(SetupCoroutine::InvokeMember(nullptr, "Ping", nullptr), NullReferenceException);
    EXPECT_THROW(SetupCoroutine::InvokeStatic(nullptr, "Twice", 4), NullReferenceException);
}

TEST(ScriptMessages, ReachActiveObjectsOnly) {
    ScriptWorld world;
    auto parent = world.Add<Target>(), child = world.Add<Target>(), grandchild = world.Add<Target>();
    child->transform()->SetParent(parent->transform());
    grandchild->transform()->SetParent(child->transform());
    child->SetEnabled(false); // disabled scripts get messages too
    parent->BroadcastMessage("Hit", 1);
    // Three scripts at 100 lose 1 each: 300 - 3 = 297.
    EXPECT_EQ(parent->health + child->health + grandchild->health, 297);
    // This silences the grandchild below it too, so the next broadcast costs just the parent 1
    // point: 297 - 1 = 296.
    child->gameObject()->SetActive(false);
    parent->BroadcastMessage("Hit", 1);
    EXPECT_EQ(parent->health + child->health + grandchild->health, 296);
}

namespace {
// Writes its label and a mark for the method called, "i" for Ping and "o" for Pong. The log is
// static, so entries outlive destroyed relays, and a test has to empty it after reading.
class Relay : public ScriptBehaviour {
public:
    static void Describe(Description<Relay>& type) {
        type.Class<ScriptBehaviour>("Relay");
        type.Method("Ping", &Relay::Ping);
        type.Method("Pong", &Relay::Pong); // has the place of Ping in the cache of method names
    }
    static inline std::string log;
    // Relays added during a message keep this default, while the test numbers the first three.
    std::string label = "new";
    std::function<void()> then;

private:
    void Ping() {
        log += label + "i ";
        if (then) then();
    }
    void Pong() { log += label + "o "; }
};
} // namespace

TEST(ScriptMessages, ReceiversMayAddAndDestroyOthers) {
    ScriptWorld world;
    auto gameObject = New<GameObject>("Relays");
    String message = "Ping";
    Ref<Relay> relays[3];
    for (int i = 0; i < 3; ++i) {
        relays[i] = gameObject->AddComponent<Relay>();
        relays[i]->label = std::to_string(i);
    }
    // Runs inside the first relay's Ping, halfway through delivery: it destroys the next receiver,
    // adds another and changes the very string that was passed to SendMessage.
    relays[0]->then = [&] {
        Object::DestroyImmediate(relays[1]);
        gameObject->AddComponent<Relay>();
        message = "Pong";
    };
    gameObject->SendMessage(message);
    // Relay 1 is gone before its turn, the new one has to wait for the next message, and relay 2
    // still gets Ping although the string now says Pong.
    EXPECT_EQ(std::exchange(Relay::log, ""), "0i 2i ");
    gameObject->SendMessage(message);
    // Pong doesn't run the callback, so the set of relays stays as the first message left it.
    EXPECT_EQ(std::exchange(Relay::log, ""), "0o 2o newo ");
}

TEST(ScriptMessages, EndWithTheGameObject) {
    ScriptWorld world;
    auto first = world.Add<Target>();
    auto second = first->gameObject()->AddComponent<Target>();
    first->gameObject()->SendMessage("Kill");
    EXPECT_FALSE(second);
    EXPECT_THAT(TakeReports(), IsEmpty()); // the second script got no message
}

TEST(ScriptMessages, Invoke) {
    ScriptWorld world;
    auto target = world.Add<Target>();
    target->Invoke("Ping", 0.05f);
    // An unknown name is reported by the call itself, before any frame runs.
    target->Invoke("Nothing", 0);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("'Nothing' can't be invoked")));
    world.RunFrame();
    // The delay of 0.05 isn't over after one frame, but it is after four.
    EXPECT_EQ(target->log, "");
    world.RunFrame(), world.RunFrame(), world.RunFrame();
    EXPECT_EQ(target->log, "ping");
    target->InvokeRepeating("Ping", 0.02f, 0.02f);
    target->InvokeRepeating("Hit", 1, 0); // a rate of 0 means a single call
    target->log = "";
    world.RunFrame(), world.RunFrame();
    // Two calls have come by now; the frame after this adds none, hence "pingping".
    target->CancelInvoke("Ping");
    world.RunFrame();
    EXPECT_EQ(target->log, "pingping");
    // A tiny rate above 0 throws, unlike the 0 accepted above.
    EXPECT_THROW(target->InvokeRepeating("Ping", 1, 0.000001f), UlmarException);
}

// Call and destruction are due after the same delay. Though Invoke is requested first, the foe
// must be gone when the call runs.
TEST(ScriptMessages, WhoIsDestroyedAfterADelayIsGoneForWhatIsInvokedThen) {
    ScriptWorld world;
    const auto foe = world.Add<Target>();
    const auto game = world.Add<Relay>();
    game->then = [&] { EXPECT_FALSE(foe) << "a wave that counts its foes now would never end"; };
    game->Invoke("Ping", 0.05f);
    Object::Destroy(foe->gameObject(), 0.05f);
    for (int frame = 0; frame < 4; ++frame) world.RunFrame();
    // Proves that the callback ran at all; without this its expectation could be skipped
    // unnoticed. It also empties the log shared with other tests.
    EXPECT_EQ(std::exchange(Relay::log, ""), "newi ");
}
