#pragma once
#include "Runtime/Serialize/Persistent/PathNamePersistentManager.h"
#include "Runtime/Transfer/MemoryCache.h"
#include <deque>

/// A persistent manager whose files are in memory:
///     FilesInMemory files;
///     files.Add("level0", WriteSerializedFile(objects));
///     files.ReadLevel("level0", queue);
struct FilesInMemory {
    bool Add(const std::string& path, SerializedBytes bytes); // whether it could be read
    void ReadLevel(const std::string& path, LoadedObjectQueue& queue);
    InstanceID IDOf(const std::string& path, int32_t localID) { return manager.InstanceIDForLocal(path, localID); }

    struct File {
        SerializedBytes bytes;
        std::vector<const uint8_t*> blocks;
    };
    std::deque<File> contents;
    PathNamePersistentManager manager;
};
