#pragma once
#include "Runtime/Objects/ClassRegistry.h"
#include <string>

/// Loads objects that aren't in memory. Runtime/Serialize installs the implementation.
class ObjectLoader {
public:
    virtual ~ObjectLoader() {
        if (installed == this) installed = nullptr;
    }
    static inline ObjectLoader* installed = nullptr;

    virtual Object* Load(InstanceID id) = 0; // any thread; off the main thread the object isn't in the map yet
    virtual bool CanLoad(InstanceID) { return false; }
    virtual std::string GetPathOfObject(InstanceID) { return {}; } // of its file, which may not exist; "" if none

    virtual void Forget(InstanceID id) = 0; // the object was destroyed, and is never loaded again
    virtual void Detach(InstanceID) {}      // frees the ID; the stored object gets a new one
    virtual void UnloadUnusedFiles() {}     // they open again on demand

    struct StoredObject {
        InstanceID id;
        ClassID classID;
    };
    virtual std::vector<StoredObject> ListObjects(const char*) { return {}; } // takes the path of a file
    virtual void ReserveInstanceIDRanges() {} // called between global managers and levels
};
