/*
 * Checks how delegates hold, compare and call a list of targets, which may be methods of objects,
 * free functions or lambdas. Bell is the usual target: its methods write to a log, so the text
 * shows which calls ran and in what order. Hum is left out of Describe to show a call without a
 * described method.
 */
#include "ScriptCore/Delegate.h"
#include "ScriptCore/Exception.h"
#include <gtest/gtest.h>

using namespace Script;

namespace {
class Bell : public ScriptObject {
public:
    static void Describe(Description<Bell>& type) {
        type.Class<ScriptObject>("Bell");
        type.Method("Ring", &Bell::Ring);
        type.Method("Say", &Bell::Say);
        type.Method("Count", &Bell::Count);
    }
    void Ring() { log += "r"; }
    void Hum() { log += "h"; }
    void Say(const String& text) { log += text.Utf8(); }
    int Count() const { return int(log.size()); }
    std::string log;
};
int s_FreeCalls;
void Free() { ++s_FreeCalls; }
using Action = Delegate<void()>;
const Type& s_Bell = TypeOf<Bell>();
} // namespace

TEST(Delegate, CallsInOrderAndComparesByTargetAndMethod) {
    auto a = New<Bell>(), b = New<Bell>();
    Action none, both = nullptr;
    EXPECT_TRUE(both == nullptr && both == none);
    EXPECT_THROW(both(), NullReferenceException);
    both += Action(&*a, &Bell::Ring);
    both += Action(&*b, &Bell::Hum);
    both += &Free;
    both();
    EXPECT_EQ(a->log + b->log, "rh");
    EXPECT_EQ(s_FreeCalls, 1);

    both -= &Free;
    both -= Action(&*b, &Bell::Ring); // not among its calls
    // Ring of a and Hum of b remain; Target and GetMethod tell of the last call in the list.
    EXPECT_EQ(both.Target(), b);
    EXPECT_EQ(both.GetMethod(), nullptr); // Hum is not described
    both -= Action(&*b, &Bell::Hum);
    EXPECT_TRUE(both == Action(&*a, &Bell::Ring) && !(both == Action(&*b, &Bell::Ring)));
    EXPECT_EQ(both.GetMethod(), s_Bell.FindMethod("Ring"));
    // The list being removed is also the one being changed, and it must end up equal to null.
    both -= both;
    EXPECT_EQ(both, nullptr);
}

TEST(Delegate, FunctionsAndLambdas) {
    Action free = &Free, lambda = [] {}, copy = lambda, other = [] {};
    // Copies of one lambda are equal, while two lambdas written separately differ even if their
    // bodies match.
    EXPECT_TRUE(free == Action(&Free) && lambda == copy && !(lambda == other) && !(free == lambda));
    EXPECT_EQ(free.Target(), nullptr);
    Delegate<int(int)> chain = [](int x) { return x; };
    chain += [](int x) { return x * 2; };
    // Each function gets the same 4, and the result of the last one is returned: 8, not 4.
    EXPECT_EQ(chain(4), 8);
}

TEST(Delegate, ChangesWhileItRunsShowInTheNextCall) {
    int calls = 0;
    Action self;
    self = [&] {
        ++calls;
        self += [&] { calls += 10; };
    };
    self();
    EXPECT_EQ(calls, 1);
    // Adds 1 for self and 10 for the lambda appended by the first call: 1 + 11 = 12. The one
    // appended now doesn't run yet.
    self();
    EXPECT_EQ(calls, 12);
    self = [&] {
        self = nullptr; // the running lambda lives until it returns
        ++calls;
    };
    self();
    EXPECT_EQ(calls, 13);
}

TEST(Delegate, PassesOverObjectsThatAreGone) {
    auto a = New<Bell>();
    auto* b = new Bell;
    Action both(b, &Bell::Ring);
    both += Action(&*a, &Bell::Ring);
    delete b;
    both();
    EXPECT_EQ(a->log, "r");
    Delegate<int()> count(&*a, &Bell::Count);
    EXPECT_EQ(count(), 1);
}

TEST(Delegate, BoundByName) {
    auto bell = New<Bell>();
    // The delegate argument is there just to deduce the signature S.
    auto bind = [&]<class S>(Delegate<S>, const char* method) {
        return Delegate<S>::Bind(bell, *s_Bell.FindMethod(method));
    };
    EXPECT_TRUE(bind(Action(), "Ring") == Action(&*bell, &Bell::Ring));
    auto say = bind(Delegate<void(String)>(), "Say"); // Say takes const String&
    say("hello");
    EXPECT_EQ(bell->log, "hello");
    EXPECT_EQ(say.GetMethod()->name, "Say");
    EXPECT_EQ(bind(Delegate<void(int)>(), "Say"), nullptr);
    // Count returns an int, which doesn't fit void(), so binding gives null instead of dropping
    // the result.
    EXPECT_EQ(bind(Action(), "Count"), nullptr);
    EXPECT_EQ(bind(Delegate<int()>(), "Count")(), 5);
}
