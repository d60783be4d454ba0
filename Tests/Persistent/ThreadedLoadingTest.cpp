// Objects that a loading thread reads and the main thread wakes.
#include "Runtime/Core/Time.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Tests/Persistent/World.h"
#include <thread>

namespace {
/// Files of assets, and the progress of a thread that reads them.
struct ThreadedLoading : PersistentTest {
    std::atomic<float> done = 0;
    LoadProgress progress{&done};
    void Store(const char* path, int count) {
        std::vector<Object*> objects;
        for (int i = 0; i < count; ++i) objects.push_back(Make<Needy>(std::to_string(i).c_str()));
        files->Add(path, WriteAndDestroy(objects));
    }
    bool IsLoaded(const char* path, int32_t localID) { return InstanceIDMap::Find(files->IDOf(path, localID)); }
};
} // namespace

TEST_F(ThreadedLoading, AssetsAreIntegratedWithinTheTimeLimit) {
    Store("assets", 4);
    Item* third = Load("assets", 3);
    std::thread thread([&] {
        EXPECT_TRUE(manager.ReadFileObjectsThreaded("assets", progress));
        EXPECT_FALSE(manager.HasThreadLoadedObjects());
        manager.WaitForIntegration();
        EXPECT_FALSE(manager.HasThreadLoadedObjects());
    });
    while (!manager.HasThreadLoadedObjects()) SleepSeconds(0.001);
    EXPECT_EQ(done, 1);
    EXPECT_FALSE(IsLoaded("assets", 1));
    manager.IntegrateLoadedObjects(0);
    EXPECT_TRUE(IsLoaded("assets", 1));
    EXPECT_FALSE(IsLoaded("assets", 2));
    EXPECT_EQ(Load("assets", 4)->m_Log, "threaded awake3 "); // at once, since it is needed
    EXPECT_FALSE(IsLoaded("assets", 2));
    manager.IntegrateLoadedObjects(10);
    EXPECT_TRUE(IsLoaded("assets", 2));
    thread.join();
    EXPECT_EQ(Load("assets", 3), third);
    EXPECT_EQ(third->m_Log, "awake1 ");
}

TEST_F(ThreadedLoading, TheMainThreadWaitsForOneObjectOnly) {
    Store("many", 100);
    Store("one", 1);
    Needy::s_WhenRead = [](Needy&) { SleepSeconds(0.001); };
    std::thread thread([&] { manager.ReadFileObjectsThreaded("many", progress); });
    while (done == 0) SleepSeconds(0.001);
    EXPECT_NE(Load("one", 1), nullptr);
    EXPECT_NE(Load("many", 1), nullptr);   // read by the thread already
    EXPECT_NE(Load("many", 100), nullptr); // read here, so the thread must skip it
    manager.UnloadUnusedFiles();
    EXPECT_LT(done, 0.5);
    thread.join();
    EXPECT_EQ(done, 1);
    EXPECT_EQ(Load("many", 100)->m_Log, "awake1 ");
    EXPECT_EQ(Load("many", 99)->m_Log, "threaded awake3 ");
}

TEST_F(ThreadedLoading, ObjectsOfALevelStayInTheirQueueUntilTheyAreRegistered) {
    GameObject* gameObject = GameObject::Create("top");
    Item* item = Make("item");
    gameObject->AddComponent<Scripted>()->m_Item = item;
    Object* below = gameObject->GetComponents()[1].component;
    files->Add("level0", WriteAndDestroy({gameObject, gameObject->GetTransform(), below, item, Make("unlisted")}));
    manager.ReserveInstanceIDRanges();
    LoadedObjectQueue queue;
    std::thread([&] {
        EXPECT_FALSE(manager.ReadLevelObjectsThreaded("level1", {}, queue, progress));
        const int32_t localIDs[] = {1, 2, 3, 4};
        progress.total = 4;
        EXPECT_TRUE(manager.ReadLevelObjectsThreaded("level0", localIDs, queue, progress));
        manager.WaitForIntegration(); // returns at once, since no assets were read
    }).join();
    EXPECT_EQ(done, 1);
    ASSERT_EQ(queue.GetBucket(LoadedObjectQueue::kComponents).size(), 2u);
    EXPECT_EQ(queue.GetBucket(LoadedObjectQueue::kComponents)[0].id, 10004);
    EXPECT_EQ(InstanceIDMap::Find(10004), nullptr);
    queue.RegisterAll();
    manager.AwakeQueuedObjects(queue);
    auto* loaded = DynamicCast<GameObject>(InstanceIDMap::Find(10004));
    ASSERT_NE(loaded, nullptr);
    EXPECT_FALSE(loaded->IsPersistent());
    EXPECT_EQ(loaded->FindComponent<Scripted>()->m_Item->m_Log, "threaded awake3 ");
    EXPECT_EQ(files->IDOf("level0", 1), 10012); // the first ID after the level's block
    DestroyObjectChecked(loaded);
    EXPECT_EQ(PPtrToObject(10004), nullptr);
}

TEST_F(ThreadedLoading, ALevelBringsTheAssetsThatItsObjectsNeed) {
    SerializedFileWriter writer;
    Needy *asset = Make<Needy>("asset"), *local = Make<Needy>("local"), *user = Make<Needy>("user");
    local->m_Needed = asset;
    user->m_Needed = local;
    writer.Add("shared", *asset);
    writer.Add("level0", *user);
    writer.Add("level0", *local);
    files->Add("shared", writer.Write("shared"));
    files->Add("level0", writer.Write("level0"));
    for (Object* object : {asset, local, user}) DestroyObjectChecked(object);
    LoadedObjectQueue queue;
    std::thread([&] { files->ReadLevel("level0", queue); }).join();
    ASSERT_EQ(queue.GetBucket(LoadedObjectQueue::kAssets).size(), 2u);
    EXPECT_FALSE(IsLoaded("shared", 1));
    queue.RegisterAll();
    manager.AwakeQueuedObjects(queue);
    user = static_cast<Needy*>(queue.GetBucket(LoadedObjectQueue::kAssets)[0].object);
    EXPECT_EQ(user->m_NameOfNeeded, "local");
    EXPECT_EQ(user->m_Needed->m_NameOfNeeded, "asset");
    EXPECT_EQ(user->m_Needed->m_Needed->m_Log, "threaded awake3 ");
}

TEST_F(ThreadedLoading, ReferencesOutOfALevelBecomeNull) {
    Item *first = Make("first"), *last = Make("last");
    first->m_Next = last;
    files->Add("level0", WriteAndDestroy({first, last}));
    LoadedObjectQueue queue;
    const int32_t localIDs[] = {1};
    manager.ReadLevelObjectsThreaded("level0", localIDs, queue, progress);
    EXPECT_THAT(TakeReports(),
                ElementsAre(HasSubstr("level0' has references to objects that were not loaded with it (1)")));
    queue.RegisterAll();
    EXPECT_EQ(static_cast<Item*>(queue.GetBucket(LoadedObjectQueue::kAssets)[0].object)->m_Next.GetInstanceID(), 0);
}

TEST_F(ThreadedLoading, ObjectsThatWereNeverIntegratedAreFreed) {
    Store("assets", 3);
    std::thread([&] {
        manager.ReadFileObjectsThreaded("assets", progress);
        EXPECT_EQ(Load("assets", 2)->m_Log, "threaded ");
    }).join();
    manager.IntegrateLoadedObjects(10); // does nothing without WaitForIntegration
    EXPECT_FALSE(IsLoaded("assets", 1));
}
