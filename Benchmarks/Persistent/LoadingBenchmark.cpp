/*
 * Measures how long it takes to bring about 100,000 serialized objects back from disk. Both
 * benchmarks create objects in memory, write them to a temporary file, destroy the originals and
 * then load that file through a PathNamePersistentManager. The first loads a level in one go and
 * is compared with creating it by code; the second lets a thread load assets while the main thread
 * integrates them in short slices. The Transfer templates decide which fields travel through the
 * file.
 */
#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Time.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Persistent/PathNamePersistentManager.h"
#include "Runtime/Transfer/Transfer.h"
#include <thread>

namespace {
constexpr int kObjects = 100'000;

class Prop : public Behaviour {
    ENGINE_CLASS(Prop, Behaviour, 1000)
public:
    Vector3f m_Direction;
    float m_Weight = 0;
    int m_Kind = 0;
    PPtr<Transform> m_Target;
};
// The base class transfers its fields first, then these follow in a fixed order under their own
// names. The same template serves whatever Kind of transfer is passed in.
template <class Kind> void Prop::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Direction, "m_Direction");
    transfer.Transfer(m_Weight, "m_Weight");
    transfer.Transfer(m_Kind, "m_Kind");
    transfer.Transfer(m_Target, "m_Target");
}
IMPLEMENT_TRANSFER(Prop)

class Asset : public NamedObject {
    ENGINE_CLASS(Asset, NamedObject, 1001)
public:
    std::vector<int> m_Numbers{1, 2, 3};
};
template <class Kind> void Asset::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Numbers, "m_Numbers");
}
IMPLEMENT_TRANSFER(Asset)

/// Creates game objects with a transform and a component each; nine out of ten are children of another one.
void MakeLevel() {
    // The null is never used as a parent, since i = 0 takes the else branch below and sets it.
    Transform* parent = nullptr;
    for (int i = 0; i < kObjects / 3; ++i) {
        GameObject* made = GameObject::Create("prop");
        Transform* transform = made->GetTransform();
        transform->SetLocalPosition({float(i), 0, 1});
        // Objects 0, 10, 20 and so on become roots, and the nine after each are its children: 11
        // to 19 hang below 10.
        if (i % 10)
            transform->SetParent(parent, SetParentMode::KeepLocalPose);
        else
            parent = transform;
        Prop* prop = made->AddComponent<Prop>();
        prop->m_Direction = {1, 2, 3};
        prop->m_Weight = 5;
        prop->m_Kind = i;
        // For a root this is its own transform, for a child that of its parent, so the file holds
        // a reference between objects for each component.
        prop->m_Target = parent;
    }
}

void DestroyLevel() {
    DestroySceneObjects();
    FreeDestroyedObjects();
}

struct StoredFile {
    // The path has its value by now, because members are initialised before the constructor's body
    // runs. It is a fixed path, so two of these must not live at once.
    explicit StoredFile(const SerializedBytes& bytes) { WriteBytesToFile(bytes.data(), bytes.size(), path); }
    ~StoredFile() { DeleteFileOrDirectory(path); }
    const std::string path = "/tmp/ulmar-loading-benchmark";
};
} // namespace

/// Reads, registers and wakes a level; the baseline creates the same objects.
static void LoadLevel(benchmark::State& state) {
    EngineForBenchmark engine({RegisterObjects, ClassRegistry::AddClass<Prop>});
    MakeLevel();
    std::vector<Object*> objects;
    for (ClassID id : {GameObject::kClassID, Component::kClassID})
        for (Object* object : FindObjectsOfClass(id, true)) objects.push_back(object);
    // The objects must still exist here, as the file is written from the pointers; the level is
    // destroyed afterwards so that loading starts without it.
    StoredFile file(WriteSerializedFile(objects));
    DestroyLevel();
    PathNamePersistentManager files;
    std::vector<int32_t> localIDs;
    {
        AutoLock lock(files);
        localIDs = files.OpenFileForPath(file.path)->GetAllFileIDs();
    }
    CompareWith(
        state,
        [&] {
            // The queue carries the objects through three stages: reading fills it, RegisterAll
            // registers them, and only then are they woken.
            LoadedObjectQueue queue;
            LoadProgress progress;
            files.ReadLevelObjectsThreaded(file.path, localIDs, queue, progress);
            queue.RegisterAll();
            files.AwakeQueuedObjects(queue);
        },
        MakeLevel, DestroyLevel);
}
BENCHMARK(LoadLevel)->UseManualTime()->Unit(benchmark::kMillisecond);

/// A thread loads kObjects assets while frames go on. Each frame spends 2 ms on waking loaded assets, and loads one
/// object of the file itself. "longest" is the longest time that this took in a frame, in milliseconds, in the best
/// run.
static void LoadInBackground(benchmark::State& state) {
    EngineForBenchmark engine({RegisterObjects, ClassRegistry::AddClass<Asset>});
    std::vector<Object*> objects;
    for (int i = 0; i < kObjects; ++i) objects.push_back(CreateObject<Asset>());
    StoredFile file(WriteSerializedFile(objects));
    for (Object* object : objects) DeleteObjectUnlocked(*object);
    FreeDestroyedObjects();
    double best = 1e9;
    for (auto _ : state) {
        double longest = 0;
        PathNamePersistentManager files;
        std::atomic<bool> isDone = false;
        std::thread thread([&] {
            LoadProgress progress;
            files.ReadFileObjectsThreaded(file.path, progress);
            // The flag is set after this wait, so the main thread keeps integrating for as long as
            // the loader depends on it. Leaving the loop sooner could block the loader here.
            files.WaitForIntegration();
            isDone = true;
        });
        // Counting down from kObjects makes each frame ask for a different object, from the far
        // end of the ID range.
        for (int i = kObjects; !isDone; --i) {
            const uint64_t start = GetTicks();
            files.IntegrateLoadedObjects(0.002);
            PPtrToObject(files.InstanceIDForLocal(file.path, i));
            // The sleep comes after this, so it doesn't count towards the frame's time.
            longest = std::max(longest, TicksToSeconds(GetTicks() - start));
            SleepSeconds(0.001);
        }
        // The thread refers to the manager and the flag, both local to this iteration, so it has
        // to end before they do.
        thread.join();
        best = std::min(best, longest);
        // Assets are removed outside the measured time, and the next run starts without those of
        // this one.
        state.PauseTiming();
        for (Object* object : FindObjectsOfClass(Asset::kClassID)) DeleteObjectUnlocked(*object);
        FreeDestroyedObjects();
        state.ResumeTiming();
    }
    state.counters["longest"] = best * 1000;
}
BENCHMARK(LoadInBackground)->UseRealTime()->Unit(benchmark::kMillisecond);
