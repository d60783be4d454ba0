/*
 * Checks when an asynchronous operation runs its completion callback and its clean-up, and on
 * which thread it is deleted. The fixture creates an operation with both callbacks set, and these
 * and the destructor write to a shared log that the tests take and compare. The operation starts
 * with one reference that the fixture doesn't release, so each test has to see to that, be it
 * directly, on a thread or through an authorization reply.
 */
#include "Runtime/Objects/Loading/AsyncOperation.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Player/UserAuthorization.h"
#include "Runtime/Threads/Thread.h"
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
// Outlives the single test, so each test must leave it empty for the next one.
std::vector<std::string> s_Log;

struct Operation : AsyncOperation {
    bool IsDone() override { return false; }
    float GetProgress() override { return 0; }
    ~Operation() override { s_Log.push_back(IsMainThread() ? "deleted" : "deleted on a thread"); }
    // With the fixture's target, completion logs "target!" and clean-up logs "clean!"; the "!" is
    // the data handed to both.
    void NoteCallbacks(Object* target) {
        SetCompletionCallback([](Object* target, void* data) { s_Log.push_back(target->GetName() + ToText(data)); },
                              target, const_cast<char*>("!"),
                              [](void* data) { s_Log.push_back("clean" + ToText(data)); });
    }
    static std::string ToText(void* data) { return static_cast<const char*>(data); }
};

struct AsyncOperationTest : testing::Test {
    // Declared first, so that the object model exists before the target is created and is
    // destroyed after the other members.
    ObjectModel m_Objects{{RegisterObjects}};
    Operation* m_Operation = new Operation;
    GameObject* m_Target = GameObject::Create("target");
    AsyncOperationTest() { m_Operation->NoteCallbacks(m_Target); }
    static std::vector<std::string> TakeLog() { return std::exchange(s_Log, {}); }
};
} // namespace

TEST_F(AsyncOperationTest, CallsBackOnce) {
    m_Operation->InvokeCompletionCallbacks();
    EXPECT_THAT(TakeLog(), ElementsAre("target!", "clean!"));
    // The first invocation used up both callbacks, so neither this nor the clean-up adds to the
    // log.
    m_Operation->InvokeCompletionCallbacks();
    m_Operation->CleanupCompletionCallback();
    m_Operation->Release();
    EXPECT_THAT(TakeLog(), ElementsAre("deleted"));
}

TEST_F(AsyncOperationTest, OnlyCleansUpWhenDroppedOrWithoutItsTarget) {
    m_Operation->CleanupCompletionCallback();
    m_Operation->InvokeCompletionCallbacks();
    EXPECT_THAT(TakeLog(), ElementsAre("clean!"));

    // Callbacks can be set again once the earlier ones are cleaned up. With the target destroyed,
    // only the clean-up runs.
    m_Operation->NoteCallbacks(m_Target);
    DestroyObjectChecked(m_Target);
    m_Operation->InvokeCompletionCallbacks();
    EXPECT_THAT(TakeLog(), ElementsAre("clean!"));
    m_Operation->Release();
    // Discards the "deleted" that the release has just logged.
    TakeLog();
}

TEST_F(AsyncOperationTest, IsDeletedWithItsLastReferenceOnAnyThread) {
    // Two references, then one: nothing is logged until the thread releases the last.
    m_Operation->Retain();
    m_Operation->Release();
    Thread thread;
    thread.Run(
        [](void* operation) -> void* {
            static_cast<Operation*>(operation)->Release();
            return nullptr;
        },
        m_Operation);
    // The log has no lock, so the thread must have ended before it is read.
    thread.WaitForExit(false);
    EXPECT_THAT(TakeLog(), ElementsAre("deleted on a thread"));
}

TEST_F(AsyncOperationTest, AnswersToAuthorizationRequests) {
    UserAuthorizationState& engine = GetUserAuthorizationState();
    ReplyToUserAuthorizationRequest(engine, true, false);
    EXPECT_EQ(engine.granted, 3);
    EXPECT_EQ(engine.requested, 0);
    EXPECT_EQ(GetUserAuthorizationDialog(engine), nullptr);

    UserAuthorizationState state = {.granted = 1, .requested = 2, .pendingOperation = m_Operation};
    EXPECT_EQ(GetUserAuthorizationDialog(state), nullptr);
    // Granting adds the requested 2 to the granted 1, which makes 3. The reply also completes the
    // pending operation and releases it, so the test must not.
    ReplyToUserAuthorizationRequest(state, true, true);
    EXPECT_EQ(state.granted, 3);
    EXPECT_EQ(state.requested, 0);
    EXPECT_EQ(state.pendingOperation, nullptr);
    EXPECT_THAT(TakeLog(), ElementsAre("target!", "clean!", "deleted"));
}
