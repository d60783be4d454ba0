#pragma once
#include "Runtime/Objects/ClassRegistry.h"
#include <string>

/// Where objects that are not in memory come from. The serialized files install themselves here.
class ObjectLoader {
public:
    virtual ~ObjectLoader() {
        if (installed == this) installed = nullptr;
    }
    static inline ObjectLoader* installed = nullptr;

    virtual Object* Load(InstanceID id) = 0; // any thread; off the main thread the object stays out of the map for now
    virtual bool CanLoad(InstanceID) { return false; }
    virtual std::string GetPathOfObject(InstanceID) { return {}; } // its file, be that there or not; empty for none

    virtual void Forget(InstanceID id) = 0; // destroyed: it must not be loaded again
    virtual void Detach(InstanceID) {}      // the ID is no longer that of a stored object, which stays in its file
    virtual void UnloadUnusedFiles() {}     // what is needed again will be opened again

    struct StoredObject {
        InstanceID id;
        ClassID classID;
    };
    virtual std::vector<StoredObject> ListObjects(const char*) { return {}; } // of a file, by its path
    virtual void ReserveInstanceIDRanges() {} // the global managers are read: objects of levels start a new range
};
