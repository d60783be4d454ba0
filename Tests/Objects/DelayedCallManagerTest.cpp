/*
 * Checks the order, repetition, cancelling and clean-up of delayed calls. Tests queue calls that
 * log their text, then move a clock by hand and run one pass at a time, so no real time goes by. A
 * hook that runs inside a call lets them change the queue in the middle of a pass.
 */
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Tests/Objects/World.h"

namespace World {
struct DelayedCalls : ObjectModelTest {
    static void Call(Object* object, void* text) {
        Log(static_cast<const char*>(text));
        if (s_Then) s_Then();
        // Without a hook, no call may reach an object that has been destroyed.
        EXPECT_FALSE(object->IsDestroyed() && !s_Then);
    }
    static void Clean(void* text) { Log(std::string("clean ") + static_cast<const char*>(text)); }
    void Queue(const char* text, unsigned modes, double delay, double repeatRate = 0) {
        calls.QueueDelayedCall(Call, *object, const_cast<char*>(text), Clean, modes, delay, repeatRate);
    }
    void Run(double now, int frame, unsigned modes = kRunInUpdate) {
        calls.SetTime(now, frame);
        calls.Update(modes);
    }
    DelayedCalls() {
        // The hook is static and may capture the previous test, so it must not survive into this
        // one.
        s_Then = nullptr;
        TakeLog();
    }
    static inline std::function<void()> s_Then;
    DelayedCallManager& calls = GetDelayedCallManager();
    Picture* object = CreateObject<Picture>();
};

TEST_F(DelayedCalls, RunInTheirOrderInThePassesMeantForThem) {
    Queue("2", kRunInUpdate, 2);
    Queue("1", kRunInUpdate, 1);
    Queue("fixed", kRunInFixedUpdate, 0);
    Queue("next frame", kRunInUpdate | kWaitForNextFrame, 0);
    // "next frame" is due but still in the frame it was queued in, and "fixed" waits for another
    // kind of pass.
    Run(0, 0);
    EXPECT_THAT(TakeLog(), IsEmpty());
    Run(3, 1);
    EXPECT_THAT(TakeLog(), ElementsAre("next frame", "clean next frame", "1", "clean 1", "2", "clean 2"));
    Run(3, 1, kRunInFixedUpdate);
    EXPECT_THAT(TakeLog(), ElementsAre("fixed", "clean fixed"));
}

TEST_F(DelayedCalls, ANaNDelayCountsAsNone) {
    Queue("other", kRunInUpdate, 1);
    // NaN compares as neither smaller nor greater and so has no place in an order by time; taken
    // as 0, it runs before the call due at 1.
    Queue("nan", kRunInUpdate, std::nan(""));
    Run(2, 1);
    EXPECT_THAT(TakeLog(), ElementsAre("nan", "clean nan", "other", "clean other"));
}

TEST_F(DelayedCalls, RepetitionsCatchUpAfterALongFrame) {
    Queue("beat", kRunInUpdate, 1, 0.5);
    Run(0.9, 1);
    // Only the call due at 1 runs. No clean-up is logged, since the call stays queued for its
    // repetitions.
    Run(1.2, 2);
    EXPECT_THAT(TakeLog(), ElementsAre("beat"));
    Run(2.6, 3); // due at 1.5, 2.0 and 2.5
    EXPECT_THAT(TakeLog(), ElementsAre("beat", "beat", "beat"));
    // Many repetitions are due by 9, but the first cancels the rest, so one beat and one clean-up
    // are logged.
    s_Then = [&] { calls.CancelMatchingCalls(*object, Call); };
    Run(9, 4);
    EXPECT_THAT(TakeLog(), ElementsAre("beat", "clean beat"));
    s_Then = nullptr;
    Queue("soon", kRunInUpdate, 0, 1);
    Run(9, 4);
    // Queued at 9 and repeated every 1, "soon" is next due at 10, so this pass adds nothing.
    Run(9.5, 5);
    EXPECT_THAT(TakeLog(), ElementsAre("soon"));
}

TEST_F(DelayedCalls, CallsQueuedMeanwhileWaitForTheNextPass) {
    Queue("first", kRunInUpdate, 0);
    s_Then = [&] {
        s_Then = nullptr;
        Queue("second", kRunInUpdate, 0);
    };
    Run(1, 1);
    EXPECT_THAT(TakeLog(), ElementsAre("first", "clean first"));
    // Time and frame are unchanged: it is the new pass that lets "second" run.
    Run(1, 1);
    EXPECT_THAT(TakeLog(), ElementsAre("second", "clean second"));
}

TEST_F(DelayedCalls, CallsCancelEachOther) {
    for (const char* text : {"a", "b", "c"}) Queue(text, kRunInUpdate, 1);
    // "a" cancels "b", whose clean-up is logged at once and thus before that of "a". When "c" runs
    // the hook again, nothing matches.
    s_Then = [&] {
        calls.CancelMatchingCalls(
            *object, Call, [](void* text, void* wanted) { return !strcmp((char*)text, (char*)wanted); }, (void*)"b");
    };
    Run(2, 1);
    EXPECT_THAT(TakeLog(), ElementsAre("a", "clean b", "clean a", "c", "clean c"));
}

TEST_F(DelayedCalls, CallsOfObjectsThatAreGoneAreDropped) {
    Queue("lost", kRunInUpdate, 1);
    // The destruction is carried out by the pass at 0.6, before "lost" is due at 1; that call is
    // then only cleaned up.
    ScheduleObjectDestroy(*object, 0.5f);
    Run(0.6, 1);
    EXPECT_TRUE(object->IsDestroyed());
    Run(2, 2);
    EXPECT_THAT(TakeLog(), ElementsAre("clean lost"));
    object = CreateObject<Picture>();
    Queue("unfinished", kRunInUpdate, 100);
    // Ending the model cleans up calls that never came due.
    m_Model.reset();
    EXPECT_THAT(TakeLog(), testing::Contains("clean unfinished"));
}
} // namespace World
