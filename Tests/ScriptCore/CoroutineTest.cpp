/*
 * Steps coroutines by hand with MoveNext, in the engine's place, and checks what each yield asks
 * for and when local objects are destroyed. The routines are members of Runner and write to its
 * log, so a test reads the order of events from one string. Closer adds a "c" when a routine's
 * locals go, whether by finishing, by an exception or by dropping the last handle.
 */
#include "ScriptCore/Coroutine.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/Waitable.h"
#include <gtest/gtest.h>

using namespace Script;

namespace {
struct Closer {
    std::string& log;
    ~Closer() { log += "c"; }
};
class Operation : public Waitable {
public:
    Answer WhenDone(std::function<void()> resume) override {
        // Kept so that the test can decide when the operation completes, by calling it.
        whenDone = std::move(resume);
        return Later;
    }
    std::function<void()> whenDone;
};
class Runner : public ScriptObject {
public:
    // Declared before own and so destroyed after it: a routine that own drops at the end can still
    // write its "c" here.
    std::string log;
    Coroutine own;
    // The suffix is taken by value because the routine's frame outlives the call; a reference to
    // the caller's temporary would dangle by the last step.
    Coroutine Count(int steps, String suffix) {
        Closer closer{log};
        for (int i = 0; i < steps; ++i) {
            log += char('0' + i);
            co_yield WaitForSeconds(0.5f);
        }
        log += suffix.Utf8();
    }
    Coroutine DropsItself() {
        Closer closer{log};
        // This may drop the last handle to the running routine, yet its frame must last until the
        // next yield, hence "d" before "c".
        own = nullptr;
        log += "d";
        co_yield nullptr;
        log += "never";
    }
    Coroutine ResumesItself() {
        log += own.MoveNext() ? "resumed" : "refused";
        co_yield nullptr;
    }
    Coroutine Fails() {
        Closer closer{log};
        co_yield WaitForEndOfFrame();
        throw ArgumentException("in routine");
    }
    Coroutine WaitsFor(Coroutine other) { co_yield other; }
    Coroutine Loads(Ref<Operation> operation) { co_yield operation; }
};
} // namespace

TEST(Coroutine, StepsFromYieldToYield) {
    Runner runner;
    Coroutine routine = runner.Count(2, "!"), copy = routine;
    EXPECT_EQ(runner.log, ""); // the engine runs the first step when it starts the coroutine
    EXPECT_TRUE(routine.MoveNext());
    EXPECT_EQ(routine->yielded.until, Yield::Seconds);
    EXPECT_EQ(routine->yielded.seconds, 0.5f);
    // Both handles drive one routine: this is its second step, and the third call runs the suffix
    // and the cleanup.
    EXPECT_TRUE(copy.MoveNext());
    EXPECT_FALSE(routine.MoveNext());
    EXPECT_EQ(runner.log, "01!c");
    EXPECT_TRUE(copy.IsDone() && !copy.MoveNext());
    EXPECT_TRUE(Coroutine().IsDone());
}

TEST(Coroutine, CleansUpWhenDroppedBetweenSteps) {
    Runner runner;
    Coroutine routine = runner.Count(3, "");
    routine.MoveNext();
    routine = nullptr;
    EXPECT_EQ(runner.log, "0c");
    runner.Count(3, ""); // never started: nothing to clean up
    EXPECT_EQ(runner.log, "0c");
}

TEST(Coroutine, CanDropItselfWhileItRuns) {
    Runner runner;
    runner.own = runner.DropsItself();
    runner.own.MoveNext();
    EXPECT_EQ(runner.log, "dc");
}

TEST(Coroutine, CannotResumeItself) {
    Runner runner;
    runner.own = runner.ResumesItself();
    // The inner MoveNext is refused, but the outer step goes on to the yield and so returns true.
    EXPECT_TRUE(runner.own.MoveNext());
    EXPECT_EQ(runner.log, "refused");
}

TEST(Coroutine, ExceptionsReachTheCallerOfMoveNext) {
    Runner runner;
    Coroutine routine = runner.Fails(), waiting = runner.WaitsFor(routine);
    // Stepping the waiting routine just hands out the other one; it doesn't advance it, so its
    // first step is still to come.
    EXPECT_TRUE(waiting.MoveNext());
    EXPECT_EQ(waiting->yielded.routine, routine);
    EXPECT_TRUE(routine.MoveNext());
    EXPECT_THROW(routine.MoveNext(), ArgumentException);
    EXPECT_TRUE(routine.IsDone());
    EXPECT_EQ(runner.log, "c");
}

TEST(Coroutine, YieldsTheOperationThatItWaitsFor) {
    Runner runner;
    auto operation = New<Operation>();
    Coroutine routine = runner.Loads(operation);
    EXPECT_TRUE(routine.MoveNext());
    EXPECT_EQ(routine->yielded.until, Yield::Operation);
    bool isDone = false;
    EXPECT_EQ(routine->yielded.operation->WhenDone([&] { isDone = true; }), Waitable::Later);
    operation->whenDone();
    EXPECT_TRUE(isDone);
}
