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
/// Game objects and components refer to each other by pointer, so they are read as a whole hierarchy. Other code can't
/// find the objects until the main thread enters them into the instance-ID map, repairs their links and wakes them.
class PersistentManager : public ObjectLoader, public Labeled<MemLabel::Serialization> {
public:
    PersistentManager();
    ~PersistentManager() override; // must run before the object model ends

    /// Makes several calls one atomic step. A thread that reads many objects releases the lock between two of them.
    void Lock() { m_Mutex.Lock(); }
    void Unlock() { m_Mutex.Unlock(); }

    // ---- files. Each opens when one of its objects is needed. The index of a path never changes.

    virtual int FileIndexForPath(std::string_view path, bool create) = 0; // -1 for an unknown one; needs Lock
    virtual const std::string& PathForFileIndex(int index) const = 0;     // needs Lock; the text stays valid
    /// Sets where on disk a path lies, if not in the data folder; an empty text removes that. Not while anything loads.
    void SetPathRedirect(std::string_view path, std::string_view redirected);
    std::string RedirectPath(std::string_view path) const;

    /// Null if it is missing or can't be read. Needs Lock; the file may be closed after Unlock.
    SerializedFile* OpenFileForPath(std::string_view path);
    /// The blocks are those of SerializedFile::OpenMemory, and the caller keeps them until the file is unloaded. Like
    /// the base offset, the length counts from the start of the first block, so that it is the file's end.
    bool LoadFileFromMemory(std::string_view path, const uint8_t* const* blocks, uint64_t baseOffset, uint64_t length);
    bool IsFileOpen(std::string_view path);
    bool IsReading(); // an object is being read, perhaps further up the stack: its file must stay open
    bool IsMemoryFile(std::string_view path);
    void UnloadFile(std::string_view path); // loaded objects stay
    void UnloadUnusedFiles() override;      // except files in memory, which can't be opened again

    // ---- objects of a file

    InstanceID InstanceIDForLocal(std::string_view path, int32_t localID); // even if there is no such object
    ClassID ClassIDForLocal(std::string_view path, int32_t localID);       // -1 if there is no such object
    std::vector<StoredObject> ListObjects(const char* path) override;      // only those that can be loaded
    std::vector<InstanceID> CollectLoadedObjectsOfFile(std::string_view path);
    std::vector<InstanceID> GetInstanceIDsOfFile(std::string_view path); // IDs in use, loaded or not
    void ForgetFileInstanceIDs(std::string_view path);                   // later references to its objects get new IDs
    void ReserveInstanceIDRanges() override;

    // ---- one object

    Object* Load(InstanceID id) override;
    bool CanLoad(InstanceID id) override;
    std::string GetPathOfObject(InstanceID id) override;
    void Forget(InstanceID id) override { DetachObjectFromFile(id, true); }
    void Detach(InstanceID id) override { DetachObjectFromFile(id, false); }
    bool ReloadFromDisk(Object& object); // for instance a texture that has freed its pixels

    // ---- many objects, on a loading thread. For the progress, an object that can't be read counts as done.

    void ReadListedObjectsThreaded(std::span<const InstanceID> ids, LoadProgress& progress);
    /// Reads every object of a file of assets, and adds their number to the total of the progress. False if the file
    /// can't be opened.
    bool ReadFileObjectsThreaded(std::string_view path, LoadProgress& progress);
    /// Passes the assets read so far to the main thread, and waits until they are awake.
    void WaitForIntegration();
    /// Reads objects of a level into the queue, ready for RegisterAll and AwakeQueuedObjects on the main thread. Unlike
    /// assets, they are not read again once they are destroyed.
    bool ReadLevelObjectsThreaded(std::string_view path, std::span<const int32_t> localIDs, LoadedObjectQueue& queue,
                                  LoadProgress& progress);

    // ---- the main thread's part

    /// Called every frame: wakes assets that a loading thread waits for, until so many seconds have passed, but at
    /// least one asset or hierarchy.
    void IntegrateLoadedObjects(double timeLimit);
    bool HasThreadLoadedObjects() const { return m_IsIntegrationAllowed && m_PendingSetCount; }
    static void AwakeQueuedObjects(LoadedObjectQueue& queue) { queue.AwakeAllByInstanceID(kAwakeFromFileThreaded); }

protected:
    int AddFile(); // returns its index

private:
    /// Objects that were read together, and are woken together.
    struct PendingSet {
        int file; // index of the first object's file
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
    PersistentFile* OpenFileIndex(int index); // null if it is missing or can't be read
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

    SteppedMutex m_Mutex; // lock order: before the instance-ID map's. Guards all but the atomic members.
    std::vector<std::unique_ptr<PersistentFile>> m_Files;
    std::map<std::string, std::string> m_Redirects; // keys are paths in lower case
    FileObjectIDMap m_IDs;

    int m_ReadDepth = 0;              // above 1 while an object loads another as it is read
    bool m_IsReadingThreaded = false; // whether the outermost read is on a loading thread
    PendingSet* m_ReadSet = nullptr;
    PendingSets m_Pending; // in the order in which they were read
    MapByID<PendingIntegration> m_PendingIndex;
    LoadedObjectQueue* m_LevelQueue = nullptr;
    MapByID<Object*> m_LevelObjects;                  // those in m_LevelQueue
    std::atomic<int> m_PendingSetCount = 0;           // sets that aren't awake yet
    int m_WakingSetCount = 0;                         // sets that are being woken, since calls may be nested
    std::atomic<bool> m_IsIntegrationAllowed = false; // while false, read sets stay with the loading thread
};

PersistentManager& GetPersistentManager(); // the latest one
/// The player creates its manager with this, before any file is read. Tests create their own.
void CreatePathNamePersistentManager();
void DeletePersistentManager();
