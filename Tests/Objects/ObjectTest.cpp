#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Tests/Objects/World.h"
#include <atomic>
#include <thread>

namespace World {
TEST_F(ObjectModelTest, ADestroyedObjectIsGoneAtOnceButStaysInMemoryUntilTheFrameEnds) {
    Picture* picture = CreateObject<Picture>();
    PPtr<Picture> reference = picture;
    bool isFreed = false;
    picture->m_OnDestructor = [&] { isFreed = true; };
    picture->m_OnRelease = [&] { DestroyObjectChecked(picture); }; // a second call does nothing
    DestroyObjectChecked(picture);
    EXPECT_EQ(reference.Deref(), nullptr);
    EXPECT_TRUE(picture->IsDestroyed());
    EXPECT_FALSE(isFreed);
    FreeDestroyedObjects();
    EXPECT_TRUE(isFreed);
    DestroyObjectChecked(nullptr);
    DeleteSingleObject(nullptr);
}

TEST_F(ObjectModelTest, SomeDestructionIsRefused) {
    GameObject* g = Make("g");
    {
        const ImmediateDestroyBan ban;
        DestroyObjectChecked(g);
    }
    EXPECT_FALSE(g->IsDestroyed());
    DestroyObjectChecked(g->GetTransform());
    EXPECT_FALSE(g->GetTransform()->IsDestroyed());
    EXPECT_THAT(TakeReports(),
                ElementsAre(HasSubstr("'g' can't be destroyed at once"), HasSubstr("every game object")));
}

static void ListenOnce(void* name, Object& object, ObjectEvent event) {
    Log(static_cast<const char*>(name) + std::to_string(int(event)));
    object.RemoveEventListener(ListenOnce, name);
}

TEST_F(ObjectModelTest, EventListenersComeAndGoWhileTheyAreTold) {
    Picture* picture = CreateObject<Picture>();
    TakeLog();
    char a[] = "a", b[] = "b";
    picture->AddEventListener(ListenOnce, a);
    picture->AddEventListener(ListenOnce, b);
    picture->AddEventListener(ListenOnce, b);
    picture->InvokeEventListeners(ObjectEvent::BecameVisible);
    EXPECT_THAT(TakeLog(), ElementsAre("a0", "b0", "b0"));
    EXPECT_FALSE(picture->HasEventListener(ListenOnce, b));
    picture->AddEventListener(ListenOnce, b);
    EXPECT_TRUE(picture->HasEventListener(ListenOnce, b));
    DestroyObjectChecked(picture);
    EXPECT_THAT(TakeLog(), ElementsAre("b2"));
}

TEST_F(ObjectModelTest, ReferencesLoadOnFirstUse) {
    FakeFile file;
    file.Store<Picture>(10, "stone");
    file.Store<Picture>(12, "wood");
    PPtr<Picture> stone(InstanceID(10));
    EXPECT_EQ(InstanceIDMap::Find(10), nullptr);
    EXPECT_TRUE(CanResolveInstanceID(10));
    EXPECT_FALSE(CanResolveInstanceID(14));
    EXPECT_STREQ(stone->GetName(), "stone");
    EXPECT_EQ(PPtr<Transform>(InstanceID(12)).Deref(), nullptr); // the object is of another class
    EXPECT_THAT(TakeLog(), ElementsAre("awake 1 stone", "awake 1 wood"));
    EXPECT_EQ(PPtr<Picture>(InstanceID(14)).Deref(), nullptr);
    EXPECT_EQ(PPtr<Picture>(InstanceID(-4000)).Deref(), nullptr);

    DeleteObjectUnlocked(*stone); // unloads it
    EXPECT_NE(stone.Deref(), nullptr);
    {
        InstanceIDMap::Lock destruction; // destructors run under this lock
        DeleteSingleObject(stone);       // for ever
        UnloadObjectByInstanceID(12);
    }
    EXPECT_EQ(stone.Deref(), nullptr);
    EXPECT_FALSE(CanResolveInstanceID(12));
    EXPECT_THAT(file.m_Forgotten, ElementsAre(10));
}

TEST_F(ObjectModelTest, ObjectsAreFoundByClass) {
    Picture *one = CreateObject<Picture>(), *two = CreateObject<Picture>();
    MakeListener("x");
    EXPECT_THAT(FindObjectsOfClass<Picture>(true), ElementsAre(two, one)); // run-time IDs count down
    EXPECT_EQ(FindInstanceIDsOfClass(Component::kClassID).size(), 2u);
    InstanceID ids[] = {one->GetInstanceID(), 77, 0};
    InstanceIDMap::DropLoadedInstanceIDs(ids);
    EXPECT_THAT(ids, ElementsAre(0, 77, 0));
    InstanceIDMap::ReserveRunTimeInstanceIDs();
    EXPECT_EQ(CreateObject<Picture>()->GetInstanceID(), -10002);
}

TEST_F(ObjectModelTest, WorkersUseWhatTheyFindWhileTheyHoldTheLock) {
    std::atomic<InstanceID> last = 0;
    std::atomic<bool> stop = false;
    std::atomic<size_t> seen = 0;
    std::vector<std::thread> workers;
    for (int i = 0; i < 3; ++i)
        workers.emplace_back([&] {
            while (!stop) {
                InstanceIDMap::Lock lock;
                if (auto* picture = DynamicCast<Picture>(InstanceIDMap::Find(last))) seen += *picture->GetName();
            }
        });
    for (int i = 0; i < 5000; ++i) {
        Picture* picture = CreateObject<Picture>();
        last = picture->GetInstanceID();
        DestroyObjectChecked(picture);
        FreeDestroyedObjects();
    }
    stop = true;
    for (std::thread& worker : workers) worker.join();
}

TEST_F(ObjectModelTest, ADestructorMayWaitForAThreadThatNeedsTheMap) {
    Picture *outer = CreateObject<Picture>(), *inner = CreateObject<Picture>();
    inner->m_OnDestructor = [] {
        InstanceIDMap::Unlock open; // this thread holds the lock twice
        std::thread([] { InstanceIDMap::Lock lock; }).join();
    };
    outer->m_OnDestructor = [&] {
        DestroyObjectChecked(inner);
        FreeDestroyedObjects();
    };
    DestroyObjectChecked(outer);
    FreeDestroyedObjects();
}
} // namespace World
