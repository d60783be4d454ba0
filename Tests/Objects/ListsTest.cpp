#include "Runtime/Objects/Loading/DependencyList.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Objects/SharedNameString.h"
#include "Tests/Objects/World.h"
#include <thread>

namespace World {
TEST_F(ObjectModelTest, DependentsAreToldNewestLinkFirst) {
    Listener *a = MakeListener("a"), *b = MakeListener("b"), *c = MakeListener("c");
    DependencyList listA(a), listB(b);
    DependencyNode node(c);
    listA.LinkOneWay(node);
    DependencyList::LinkBothWays(listA, listB);
    listA.SendMessageToAll(kOnPoke());
    EXPECT_THAT(TakeLog(), ElementsAre("b poked", "c poked"));
    listB.SendMessageToAll(kOnPoke());
    EXPECT_THAT(TakeLog(), ElementsAre("a poked"));
    b->m_OnPoke = [&] { listA.Clear(); }; // unlinks others during the delivery
    listA.SendMessageToAll(kOnPoke());
    EXPECT_THAT(TakeLog(), ElementsAre("b poked"));
    EXPECT_FALSE(node.IsLinked());
    listB.LinkOneWay(node);
    {
        DependencyList brief(a);
        brief.LinkOneWay(node); // leaves listB
        DependencyList::LinkBothWays(brief, listB);
    }
    listB.SendMessageToAll(kOnPoke());
    EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(ObjectModelTest, HooksComeAndGo) {
    GlobalHookList& hooks = GetGlobalHookList(GlobalHook::LevelUnloaded);
    static auto second = [] { Log("second"); };
    auto first = [] {
        Log("first");
        GetGlobalHookList(GlobalHook::LevelUnloaded).Unregister(second);
    };
    hooks.Register(first);
    hooks.Register(second);
    hooks.InvokeAll();
    EXPECT_THAT(TakeLog(), ElementsAre("first"));
    hooks.Unregister(first);
    hooks.InvokeAll();
    EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(ObjectModelTest, EqualNamesShareOneText) {
    SharedNameString a("Cube"), b(std::string("Cu") + "be"), none;
    EXPECT_EQ(a.c_str(), b.c_str());
    EXPECT_TRUE(a == b && !(a == none));
    a.AssignText(a.View().substr(1)); // a part of itself
    EXPECT_STREQ(a.c_str(), "ube");
    EXPECT_STREQ(b.c_str(), "Cube");
    b.AssignShared(b);
    EXPECT_STREQ(b.c_str(), "Cube");
    std::vector<std::thread> threads;
    for (int t = 0; t < 3; ++t)
        threads.emplace_back([] {
            for (int i = 0; i < 20000; ++i) {
                SharedNameString name("name " + std::to_string(i % 50));
                SharedNameString copy = name;
                ASSERT_EQ(copy.View().substr(0, 5), "name ");
            }
        });
    for (std::thread& thread : threads) thread.join();
}
} // namespace World
