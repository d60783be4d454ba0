/*
 * Loads small levels and runs noted operations through the preload manager, and checks when things
 * are loaded, woken, activated or dropped. StoreLevel or Store provides the files, LoadLevel
 * queues an operation, and a test then either runs frames until a condition holds or waits for
 * everything at once. Some tests replace the callback that integrates a level, to see the state
 * just before its objects join the scene; such a callback has to call AddToScene itself. IDs count
 * from 1 in the order in which objects are stored.
 */
#include "Runtime/Core/Report.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/Serialize/Load/PreloadData.h"
#include "Runtime/Serialize/Load/PreloadLevelOperation.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Load/World.h"
#include "Tests/Support/TemporaryFolder.h"
#include <fstream>
#include <sys/resource.h>
#include <unistd.h>

namespace {
// Operations are counted by reference, so an owner gives up its reference instead of deleting what
// the manager may still use.
struct ReleaseOperation {
    void operator()(AsyncOperation* operation) const { operation->Release(); }
};
template <class T> using Owned = std::unique_ptr<T, ReleaseOperation>;

Owned<PreloadLevelOperation> LoadLevel(const char* level, const char* assets, LevelLoadMode mode = {},
                                       bool isSynchronous = false) {
    // The level index is always 3, which is the number that the integration callback gets.
    return Owned<PreloadLevelOperation>(&CreateLevelLoadOperation(level, assets, 3, mode, isSynchronous));
}

/// Logs its name when it runs, and whether it was done or dropped.
struct NotedOperation final : PreloadManagerOperation {
    // Log must outlive the operation, which still writes to it at its end. The second callback
    // runs whether or not the operation ever did, and isDone tells the cases apart: one that runs
    // gives "a" and later " done a", one that doesn't gives " dropped a".
    NotedOperation(std::string& log, char name, int priority = 0) : log(log), name(name), priority(priority) {
        SetCompletionCallback([](Object*, void*) {}, nullptr, this,
                              [](void* self) {
                                  auto& operation = *static_cast<NotedOperation*>(self);
                                  operation.log +=
                                      std::string(operation.isDone ? " done " : " dropped ") + operation.name;
                              });
        GetPreloadManager().AddOperation(*this);
        // Has to follow AddOperation, or the last reference would be gone too early. From here on
        // the manager owns the operation, so callers can ignore the result of new.
        Release(); // the manager holds its own reference
    }
    bool IsDone() override { return isDone; }
    float GetProgress() override { return isDone; }
    int GetPriority() override { return priority; }
    // Writes to the log from the loading thread, so a test should read it only after waiting for
    // the operations.
    void RunOnLoadingThread() override {
        log += name;
        isDone = true;
    }
    std::string& log;
    const char name;
    const int priority;
    bool isDone = false;
};

struct LevelManager : LevelGameManager {
    ENGINE_CLASS(LevelManager, LevelGameManager, 1020)
};
// Unlike LevelManager, this one is loaded with a level in each mode, Additive included.
struct LightmapSettings : LevelGameManager {
    ENGINE_CLASS(LightmapSettings, LevelGameManager, 157)
};
struct GlobalManager : GlobalGameManager {
    ENGINE_CLASS(GlobalManager, GlobalGameManager, 1021)
};
/// Locks preloading when it wakes, as a script does that unloads a bundle.
struct Restless : NamedObject {
    ENGINE_CLASS(Restless, NamedObject, 1024)
public:
    // Takes the lock from inside the load that is waking this object, so locking must not wait for
    // that load to finish.
    void AwakeAfterLoad(AwakeMode) override {
        GetPreloadManager().LockPreloading();
        GetPreloadManager().UnlockPreloading();
    }
};
template <class Kind> void Restless::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Restless)
/// Reading it needs another asset.
struct Needy : Item {
    ENGINE_CLASS(Needy, Item, 1022)
    void CheckConsistency() override { m_Next.Deref(); }
};
template <class Kind> void Needy::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Needy)
template <class Kind> void LevelManager::Transfer(Kind& transfer) { Super::Transfer(transfer); }
template <class Kind> void LightmapSettings::Transfer(Kind& transfer) { Super::Transfer(transfer); }
template <class Kind> void GlobalManager::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(LevelManager)
IMPLEMENT_TRANSFER(LightmapSettings)
IMPLEMENT_TRANSFER(GlobalManager)

struct PreloadManagerTest : LoadTest {
    PreloadManagerTest()
        : LoadTest({ClassRegistry::AddClass<LevelManager>, ClassRegistry::AddClass<LightmapSettings>,
                    ClassRegistry::AddClass<GlobalManager>, ClassRegistry::AddClass<Restless>,
                    ClassRegistry::AddClass<Needy>}) {}

    /// Stores a level, its shared assets, and an asset in another file that its PreloadData lists.
    void StoreLevel(const std::vector<Object*>& more = {}) {
        Item *shared = Make("shared"), *far = Make("far");
        PreloadData* preload = Make<PreloadData>("preload");
        // Lists far but not shared, which a load without a level would therefore leave out.
        preload->m_Assets = {far};
        Item* user = Make("user");
        user->m_Next = shared;
        GameObject* lamp = GameObject::Create("lamp");
        std::vector<Object*> level = {user, lamp, lamp->GetTransform()};
        level.insert(level.end(), more.begin(), more.end());
        // In the shared file the preload data has ID 1 and shared ID 2. The level is stored last,
        // which a test of damaged levels relies on.
        Store({{"other", {far}}, {"sharedassets0.assets", {preload, shared}}, {"level0", level}});
    }
};
} // namespace

TEST_F(PreloadManagerTest, ALevelWaitsForItsActivation) {
    StoreLevel();
    // Static so that the callback can reach it without a capture. It is cleared because it would
    // keep its text if the test were repeated.
    static std::string log;
    log.clear();
    gLoadingCallbacks.integrateLoadedLevel = [](int index, const std::string& path, LoadedObjectQueue& queue) {
        log = std::to_string(index) + path;
        for (auto& entry : queue.GetBucket(LoadedObjectQueue::kAssets))
            log += std::string(" ") + static_cast<Item*>(entry.object)->m_Next->GetName();
        LoadingCallbacks::AddToScene(queue);
    };
    auto operation = LoadLevel("level0", "sharedassets0.assets");
    EXPECT_EQ(operation->GetProgress(), 0);
    operation->SetActivationAllowed(false);
    // A level that is held back stops at 0.9; the rest is left for its activation.
    RunFramesUntil([&] { return operation->GetProgress() >= 0.9f; });
    for (int i = 0; i < 3; ++i) GetPreloadManager().UpdateEveryFrame();
    EXPECT_FALSE(operation->IsDone());
    EXPECT_TRUE(GetPreloadManager().IsLoadingOrQueued());
    EXPECT_STREQ(FindLoaded("other", 1)->GetName(), "far");
    // The assets are already awake at this point, while the level's game object isn't in the scene
    // yet.
    EXPECT_EQ(FindLoaded("sharedassets0.assets", 2)->m_Log, "threaded awake3 ");
    EXPECT_THAT(FindObjectsOfClass<GameObject>(), IsEmpty());
    GetPreloadManager().LockPreloading(); // not blocked by an operation that waits for its activation
    GetPreloadManager().UnlockPreloading();

    operation->SetActivationAllowed(true);
    RunFramesUntil([&] { return operation->IsDone(); });
    // Index 3, the path "level0", and the name of the one asset that the level's item refers to.
    EXPECT_EQ(log, "3level0 shared");
    EXPECT_EQ(operation->GetProgress(), 1);
    EXPECT_EQ(FindObjectsOfClass<GameObject>().size(), 1u);
    RunFramesUntil([] { return !GetPreloadManager().IsLoadingOrQueued(); });
}

TEST_F(PreloadManagerTest, AssetsNeededByALevelAreAwakeBeforeIt) {
    Item *needed = Make("needed"), *user = Make<Needy>("user");
    user->m_Next = needed;
    Store({{"other", {needed}}, {"sharedassets0.assets", {Make("shared")}}, {"level0", {user}}});
    static Object* s_Found;
    s_Found = nullptr;
    gLoadingCallbacks.integrateLoadedLevel = [](int, const std::string&, LoadedObjectQueue& queue) {
        const auto* loaded = static_cast<Item*>(queue.GetBucket(LoadedObjectQueue::kAssets)[0].object);
        // Looks the object up by its ID, because following the reference would load a missing
        // asset and hide the mistake.
        s_Found = InstanceIDMap::Find(loaded->m_Next.GetInstanceID());
        LoadingCallbacks::AddToScene(queue);
    };
    LoadLevel("level0", "sharedassets0.assets");
    GetPreloadManager().WaitForAllOperations();
    ASSERT_NE(s_Found, nullptr);
    EXPECT_EQ(static_cast<Item*>(s_Found)->m_Log, "threaded awake3 ");
}

TEST_F(PreloadManagerTest, WaitingForAllActivatesWhatWasHeldBack) {
    StoreLevel();
    auto held = LoadLevel("level0", "sharedassets0.assets");
    held->SetActivationAllowed(false);
    GetPreloadManager().UpdateEveryFrame();
    // A synchronous load has to wait for what was queued before it, so the held level is activated
    // without permission.
    auto synchronous = LoadLevel("level0", "sharedassets0.assets", LevelLoadMode::Additive, true);
    GetPreloadManager().UpdateEveryFrame();
    EXPECT_TRUE(held->IsDone());
    EXPECT_TRUE(synchronous->IsDone());
    // One lamp from each load, since the additive one keeps what is there.
    EXPECT_EQ(FindObjectsOfClass<GameObject>().size(), 2u);
}

TEST_F(PreloadManagerTest, ModesLoadDifferentManagers) {
    StoreLevel({CreateObject<LevelManager>(), CreateObject<LightmapSettings>(), CreateObject<GlobalManager>()});
    const struct {
        LevelLoadMode mode;
        // A total over the loads so far: Additive brings no level manager, Single brings the first
        // and MainData the second. The lightmap settings grow by one each time, to 3, and the
        // global manager is never loaded from a level.
        size_t levelManagers;
    } kCases[] = {{LevelLoadMode::Additive, 0}, {LevelLoadMode::Single, 1}, {LevelLoadMode::MainData, 2}};
    size_t lightmaps = 0;
    for (auto [mode, levelManagers] : kCases) {
        LoadLevel("level0", "sharedassets0.assets", mode);
        GetPreloadManager().WaitForAllOperations();
        EXPECT_EQ(FindObjectsOfClass(LevelManager::kClassID).size(), levelManagers);
        EXPECT_EQ(FindObjectsOfClass(LightmapSettings::kClassID).size(), ++lightmaps);
        EXPECT_EQ(FindObjectsOfClass(GlobalManager::kClassID).size(), 0u);
    }
}

TEST_F(PreloadManagerTest, AnAssetMayStopLoadingWhenItWakes) {
    Store({{"sharedassets0.assets", {Make<PreloadData>("preload"), Make<Restless>("a"), Make<Restless>("b")}},
           {"level0", {Make("user")}}});
    auto operation = LoadLevel("level0", "sharedassets0.assets");
    RunFramesUntil([&] { return operation->IsDone(); });
    // Both must arrive: the lock taken by the first to wake may not lose the other.
    EXPECT_EQ(FindObjectsOfClass(Restless::kClassID).size(), 2u);
}

TEST_F(PreloadManagerTest, AssetsLoadWithoutALevel) {
    StoreLevel();
    auto operation = LoadLevel("", "sharedassets0.assets");
    RunFramesUntil([&] { return operation->IsDone(); });
    EXPECT_EQ(operation->GetProgress(), 1);
    EXPECT_NE(FindLoaded("other", 1), nullptr);
    EXPECT_EQ(FindLoaded("sharedassets0.assets", 2), nullptr); // PreloadData doesn't list it
}

TEST_F(PreloadManagerTest, PriorityComesBeforeOrder) {
    std::string log;
    for (auto [name, priority] : {std::pair('a', 0), {'b', 1}, {'c', 0}, {'d', 1}})
        new NotedOperation(log, name, priority);
    GetPreloadManager().WaitForAllOperations();
    GetPreloadManager().UpdateEveryFrame(); // runs the completion callbacks
    // Each operation writes one letter when it runs and seven characters when it ends, which makes
    // 4 + 4 * 7 = 32.
    EXPECT_EQ(log.size(), 4u + 4 * strlen(" done a"));
    std::erase_if(log, [](char each) { return each == ' '; });
    EXPECT_THAT(log, testing::StartsWith("b"));
    std::string order;
    for (char each : log)
        if (order.find(each) == order.npos && strchr("abcd", each)) order += each;
    // The two with priority 1 come first, b before d as they were added, then a and c with
    // priority 0.
    EXPECT_EQ(order, "bdac");
}

TEST_F(PreloadManagerTest, StoppingFinishesWhatRunsAndDropsTheRest) {
    StoreLevel();
    std::string log;
    auto level = LoadLevel("level0", "sharedassets0.assets");
    level->SetActivationAllowed(false);
    RunFramesUntil([&] { return level->GetProgress() >= 0.9f; });
    // Queued behind a level that is held back, so it hasn't run when the manager stops.
    new NotedOperation(log, 'a');
    GetPreloadManager().Stop();
    EXPECT_TRUE(level->IsDone());
    // There is no "a" in front, so the operation was dropped without running, while the level was
    // finished although its activation wasn't allowed.
    EXPECT_EQ(log, " dropped a");
    EXPECT_FALSE(GetPreloadManager().IsLoadingOrQueued());
    new NotedOperation(log, 'b'); // the manager starts again
    GetPreloadManager().WaitForAllOperations();
    GetPreloadManager().UpdateEveryFrame();
    EXPECT_EQ(log, " dropped ab done b");
}

TEST_F(PreloadManagerTest, AGameWithoutAThreadToLoadWithEnds) {
    // In this style the child process starts the test program anew instead of going on from a
    // fork, which matters when threads exist.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto loadWithoutThreads = [] {
        SetReportObserver(nullptr);
        // The expected text is matched against the error stream, so what is printed to standard
        // output is sent there too.
        dup2(STDERR_FILENO, STDOUT_FILENO);
        constexpr rlimit kNone = {};
        constexpr uid_t kNobody = 65534;
        setrlimit(RLIMIT_NPROC, &kNone);
        // Returning counts as a failed death test, so a root user who can't be changed doesn't
        // pass by accident.
        if (getuid() == 0 && setuid(kNobody) != 0) return; // the limit isn't for root
        std::string log;
        new NotedOperation(log, 'a');
        GetPreloadManager().WaitForAllOperations();
    };
    EXPECT_EXIT(loadWithoutThreads(), testing::ExitedWithCode(1), "Nothing can be loaded without a thread for it");
}

TEST_F(PreloadManagerTest, ADamagedLevelIsReportedOnceByName) {
    StoreLevel();
    const TemporaryFolder folder;
    // The last file stored is the level.
    const SerializedBytes& good = files->contents.back().bytes;
    const struct {
        const char* name;
        SerializedBytes bytes;
    } kCases[] = {{"cut", {good.begin(), good.end() - 1}}, {"short", {good.begin(), good.begin() + 5}}, {"bad", good}};
    for (auto& [name, bytes] : kCases) {
        std::string content(bytes.begin(), bytes.end());
        // Of the three, only "bad" still has the full length, so it alone gets the wrong number.
        // "cut" lacks one byte and "short" keeps five.
        if (bytes.size() == good.size()) content.replace(36, 4, "\xff\xff\xff\xff"); // the number of objects
        const std::string path = folder / name;
        std::ofstream(path, std::ios::binary) << content;
        auto level = LoadLevel(path.c_str(), "sharedassets0.assets");
        GetPreloadManager().WaitForAllOperations();
        // A level that can't be read still ends as done, so whoever waits for it isn't stuck.
        EXPECT_TRUE(level->IsDone());
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("'" + path + "'")));
    }
    LoadLevel("missing", "missing too");
    GetPreloadManager().WaitForAllOperations();
    // One report for the level is enough, although its assets file is missing as well.
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("The level 'missing' is empty")));
}
