#pragma once
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Objects/Loading/ObjectLoader.h"
#include "Runtime/Serialize/Persistent/FileObjectIDMap.h"
#include "Runtime/Serialize/Persistent/LoadProgress.h"
#include "Runtime/Serialize/Persistent/SteppedMutex.h"
#include <list>
#include <map>
#include <memory>
#include <string>

class PersistentFile;
class SerializedFile;

/// Owns the game's files, and knows the instance ID of every object in them. References load their objects through it
/// (PPtr.h); a loading thread has it read many at once.
///
/// Game objects and components refer to each other by pointer, so they are read as a whole hierarchy. No one sees what
/// was read until the main thread enters it into the instance-ID map, repairs its links and wakes it.
class PersistentManager : public ObjectLoader, public Labeled<MemLabel::Serialization> {
public:
    PersistentManager();
    ~PersistentManager() override; // before the object model ends

    /// For several calls as one step. A thread that reads many objects lets others in between two of them.
    void Lock() { m_Mutex.Lock(); }
    void Unlock() { m_Mutex.Unlock(); }

    // ---- files. Each opens when one of its objects is needed. A path keeps its index for good.

    virtual int FileIndexForPath(std::string_view path, bool create) = 0; // -1 for an unknown one; under the lock
    virtual const std::string& PathForFileIndex(int index) const = 0;     // under the lock; it lasts
    /// Where on disk a path lies when that isn't the data folder; empty takes it back. While nothing loads.
    void SetPathRedirect(std::string_view path, std::string_view redirected);
    std::string RedirectPath(std::string_view path) const;

    /// Null when it is missing or can't be read. Under the lock, and good for as long as that is held.
    SerializedFile* OpenFileForPath(std::string_view path);
    /// The blocks are those of SerializedFile::OpenMemory, and stay until the file is unloaded. Like the base offset,
    /// the length counts from the first one, so that it is the file's end.
    bool LoadFileFromMemory(std::string_view path, const uint8_t* const* blocks, uint64_t baseOffset, uint64_t length);
    bool IsFileOpen(std::string_view path);
    bool IsReading(); // one of them, further up the stack: it must stay open
    bool IsMemoryFile(std::string_view path);
    void UnloadFile(std::string_view path); // its objects stay
    void UnloadUnusedFiles() override;      // all but those in memory, which could not be opened again

    // ---- what is in them

    InstanceID InstanceIDForLocal(std::string_view path, int32_t localID); // whether the object is there or not
    ClassID ClassIDForLocal(std::string_view path, int32_t localID);       // -1 when it isn't
    std::vector<StoredObject> ListObjects(const char* path) override;      // that can be loaded
    std::vector<InstanceID> CollectLoadedObjectsOfFile(std::string_view path);
    std::vector<InstanceID> GetInstanceIDsOfFile(std::string_view path); // that were given out, loaded or not
    void ForgetFileInstanceIDs(std::string_view path); // whoever refers to its objects from now on gets new ones
    void ReserveInstanceIDRanges() override;

    // ---- one object

    Object* Load(InstanceID id) override;
    bool CanLoad(InstanceID id) override;
    std::string GetPathOfObject(InstanceID id) override;
    void Forget(InstanceID id) override { DetachObjectFromFile(id, true); }
    void Detach(InstanceID id) override { DetachObjectFromFile(id, false); }
    bool ReloadFromDisk(Object& object); // its stored fields, once more: for a texture that gave its pixels away

    // ---- many objects, on a loading thread. One that can't be read counts as done.

    void ReadListedObjectsThreaded(std::span<const InstanceID> ids, LoadProgress& progress);
    /// Every object of a file of assets; the total of the progress grows by their number. False when it doesn't open.
    bool ReadFileObjectsThreaded(std::string_view path, LoadProgress& progress);
    /// Lets the main thread have the assets read so far, and waits until they are awake.
    void WaitForIntegration();
    /// Objects of a level, ready for RegisterAll and AwakeQueuedObjects on the main thread. They are no assets: they
    /// are not read again once they are destroyed.
    bool ReadLevelObjectsThreaded(std::string_view path, std::span<const int32_t> localIDs, LoadedObjectQueue& queue,
                                  LoadProgress& progress);

    // ---- the main thread's part

    /// Every frame: wakes assets that a loading thread waits for, until so many seconds have passed. One of them, or
    /// one hierarchy, always gets done.
    void IntegrateLoadedObjects(double timeLimit);
    bool HasThreadLoadedObjects() const { return m_IsIntegrationAllowed && m_PendingSetCount; }
    static void AwakeQueuedObjects(LoadedObjectQueue& queue) { queue.AwakeAllByInstanceID(kAwakeFromFileThreaded); }

protected:
    int AddFile(); // its index

private:
    /// Objects that were read together integrate together.
    struct PendingSet {
        int file; // of the first one
        Vector<Object*, MemLabel::Serialization> objects;
    };
    using PendingSets = std::list<PendingSet, LabelAllocator<PendingSet, MemLabel::Serialization>>;
    struct PendingIntegration {
        Object* object;
        PendingSets::iterator set;
    };
    template <class Value> using MapByID =
        std::unordered_map<InstanceID, Value, std::hash<InstanceID>, std::equal_to<InstanceID>,
                           LabelAllocator<std::pair<const InstanceID, Value>, MemLabel::Serialization>>;
    struct Reading;

    PersistentFile* FindFile(std::string_view path);
    PersistentFile* OpenFileIndex(int index); // null when it is missing or can't be read
    void DetachObjectFromFile(InstanceID id, bool isDestroyed);

    Object* ReadObjectForInstanceID(InstanceID id);
    Object* ReadObjectOnLoadingThread(InstanceID id);
    Object* FindThreadLoadedObject(InstanceID id) const;
    Object* ReadLinkedObjects(InstanceID id);
    Object* ReadObject(InstanceID id);
    void AddPending(Object& object, int file);
    void ExtractThreadLoadedObjects(PendingSets::iterator set, LoadedObjectQueue& queue);
    void AwakeTakenObjects(LoadedObjectQueue& queue, AwakeMode mode);
    void FinishWaking(int setCount);

    SteppedMutex m_Mutex; // taken before the instance-ID map's lock. It guards all but the atomic members.
    std::vector<std::unique_ptr<PersistentFile>> m_Files;
    std::map<std::string, std::string> m_Redirects; // by path in lower case
    FileObjectIDMap m_IDs;

    int m_ReadDepth = 0;              // an object may need another one while it is read
    bool m_IsReadingThreaded = false; // the rest of its way is that of a loading thread
    PendingSet* m_ReadSet = nullptr;
    PendingSets m_Pending; // in the order in which they were read
    MapByID<PendingIntegration> m_PendingIndex;
    LoadedObjectQueue* m_LevelQueue = nullptr;
    MapByID<Object*> m_LevelObjects;                  // in that queue, while the level is read
    std::atomic<int> m_PendingSetCount = 0;           // until they are awake
    int m_WakingSetCount = 0;                         // of these, on the main thread; one may wake inside another
    std::atomic<bool> m_IsIntegrationAllowed = false; // until then what it got belongs to the loading thread
};

PersistentManager& GetPersistentManager(); // the one that was made last
/// The player's, made before any file is read. Tests have their own.
void CreatePathNamePersistentManager();
void DeletePersistentManager();
