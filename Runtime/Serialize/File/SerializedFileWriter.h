#pragma once
#include "Runtime/Objects/Object.h"
#include "Runtime/Transfer/MemoryCache.h"
#include <string>
#include <unordered_map>

/// Makes the files that the player loads. First every object gets its place, then each file is written:
///     SerializedFileWriter files;
///     for (Object* asset : assets) files.Add("sharedassets0.assets", *asset);
///     for (Object* object : level) files.Add("level0", *object);
///     WriteBytesToFile(..., files.Write("level0"), ...);
/// References between the files become external ones; those to objects without a place are written as none.
class SerializedFileWriter {
public:
    void Add(const std::string& file, Object& object); // gives it the file's next local ID, from 1 on
    void AddAt(const std::string& file, int32_t localID, Object& object); // ascending IDs
    /// For references to an object in an existing file, such as one that comes with the player.
    void AddExisting(const std::string& file, int32_t localID, InstanceID object);

    /// Returns the file's bytes, or none, with a report, if it would be too big for its format. Type trees help other
    /// tools to look inside; the player refuses files that have them.
    enum Content { kObjects, kObjectsAndTypeTrees };
    SerializedBytes Write(const std::string& file, Content content = kObjects);

private:
    struct Place {
        const std::string* file;
        int32_t localID;
    };
    struct References;
    std::unordered_map<std::string, Vector<Object*>> m_Files;
    std::unordered_map<InstanceID, Place> m_Places;
};

/// One file of objects that refer only to each other.
SerializedBytes WriteSerializedFile(std::span<Object* const> objects);
