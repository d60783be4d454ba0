/*
 * Sends messages to scripts through the function that plugins use and checks when, to whom and in
 * which order they are delivered. Messages wait in a queue until a frame or a direct call sends
 * them, and Witness components write down what arrives.
 */
#include "Runtime/Player/SendMessageQueue.h"
#include "Tests/Player/Game.h"
#include "Tests/Player/Witness.h"
#include "Tests/Support/Reports.h"
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <thread>

using Script::New;
using testing::HasSubstr;
using ScriptGameObject = UlmarEngine::GameObject;

static void MakeReceivers() {
    auto receiver = New<ScriptGameObject>("receiver");
    // Two receivers on one object show that a message reaches both, in the order in which they
    // were added.
    for (const char* label : {"1", "2"}) receiver->AddComponent<Witness>()->label = label;
    auto child = New<ScriptGameObject>("child");
    child->AddComponent<Witness>()->label = "child";
    child->transform()->SetParent(receiver->transform());
    New<ScriptGameObject>("asleep")->SetActive(false);
}

// Sends the queue without running a frame, so the result holds no frame calls. What was recorded
// or printed before is dropped first.
static std::string Deliver() {
    Witness::Take();
    TakePrintedText();
    SendQueuedMessages(GetSendMessageQueue());
    return Witness::Take() + TakePrintedText();
}

TEST(MessagesForScripts, WaitForTheNextFrame) {
    PlayedGame game({MakeReceivers});
    Witness::Take();
    // The thread is joined, so the message is surely queued when the record turns out empty.
    std::thread([] { UlmarSendMessage("receiver", "Hear", "h\u00e9"); }).join();
    EXPECT_EQ(Witness::Take(), "");
    game.Frame();
    EXPECT_THAT(Witness::Take(), HasSubstr("1Hear(h\u00e9) 2Hear(h\u00e9)"));
    EXPECT_EQ(Deliver(), "");

    struct Case {
        const char *object, *method, *message, *result;
    };
    // A leading slash starts the path at a root object, so "/child" isn't found while "child" is.
    // Inactive objects aren't found either, and a null name is reported as an empty one.
    for (const Case& each : {
             Case{"/receiver/child", "Hear", "x", "childHear(x)"},
             Case{"child", "Hear", nullptr, "childHear()"},
             Case{"/child", "Hear", "x", "SendMessage: object /child not found!\n"},
             Case{"asleep", "Hear", "x", "SendMessage: object asleep not found!\n"},
             Case{nullptr, "Hear", "x", "SendMessage: object  not found!\n"},
             Case{"child", "", "x", "SendMessage: object child does not have receiver for function !\n"},
         }) {
        UlmarSendMessage(each.object, each.method, each.message);
        EXPECT_EQ(Deliver(), each.result);
    }
}

TEST(MessagesForScripts, AReceiverMaySendMore) {
    PlayedGame game({MakeReceivers});
    Witness::duringHear = [] {
        // Without this, each message heard would queue another one.
        Witness::duringHear = nullptr;
        UlmarSendMessage("child", "Hear", "third");
    };
    UlmarSendMessage("child", "Hear", "first");
    UlmarSendMessage("child", "Hear", "second");
    // A message queued during delivery still goes out in the same call, after those that were
    // waiting.
    EXPECT_EQ(Deliver(), "childHear(first) childHear(second) childHear(third)");
}

// The lookup works only while the function is exported under its plain C name.
TEST(PluginMessages, PluginsFindTheFunctionByName) { EXPECT_NE(dlsym(RTLD_DEFAULT, "UlmarSendMessage"), nullptr); }
