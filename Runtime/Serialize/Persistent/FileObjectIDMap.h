#pragma once
#include "Runtime/Objects/ClassRegistry.h"
#include <map>
#include <unordered_map>

/// Where an object is stored: the file's index in the persistent manager, and the object's local ID in that file.
struct FileObjectKey {
    int32_t serializedFileIndex = -1, localID = 0;
    bool operator==(const FileObjectKey&) const = default;
};

/// Maps stored objects to instance IDs and back. An object gets its ID when a reference to it is read, long before it
/// is loaded. The IDs are even: 2, 4, 6, ... Not thread-safe: the persistent manager locks.
class FileObjectIDMap {
public:
    bool InstanceIDToFileAndLocal(InstanceID id, FileObjectKey& key) const; // false for an unknown one
    InstanceID FileAndLocalToInstanceID(FileObjectKey key);                 // a new key gets a new ID

    std::vector<InstanceID> GetInstanceIDs(int32_t file) const; // of objects that have one, by ascending local ID
    void RemoveFile(int32_t file);
    void RemoveInstanceID(InstanceID id);

    void Reserve(int32_t file, size_t count); // memory for that many objects
    void SkipTo(InstanceID last);             // the next new ID is above this one

    /// For a level, while it is read: gives its objects consecutive IDs in the order of their local IDs, without an
    /// entry for each. CancelBlock forgets them, since a level's objects are never read again. False if that would take
    /// too many IDs.
    bool ReserveBlock(int32_t file, int32_t highestLocalID);
    bool IsInBlock(InstanceID id) const { return id > m_Block.base && id <= m_Block.last; }
    int CancelBlock(); // returns how many references led out of the block, and became null

private:
    template <class Pair> using Allocator = LabelAllocator<Pair, MemLabel::Serialization>;
    using IDsOfFile = std::unordered_map<int32_t, InstanceID, std::hash<int32_t>, std::equal_to<int32_t>,
                                         Allocator<std::pair<const int32_t, InstanceID>>>;
    Vector<IDsOfFile, MemLabel::Serialization> m_IDs; // indexed by file, then by local ID
    std::map<InstanceID, FileObjectKey, std::less<InstanceID>, Allocator<std::pair<const InstanceID, FileObjectKey>>>
        m_Keys;
    InstanceID m_LastID = 0;
    struct Block {
        int32_t file = -1;
        InstanceID base = 0, last = 0; // local ID n has the instance ID base + 2 * n
        int outside = 0;
    } m_Block;
};
