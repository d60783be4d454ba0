#pragma once
#include "Runtime/Objects/ClassRegistry.h"

/// Finds objects by instance ID; never loads. Only the main thread changes the map and runs destructors, both under
/// the map's lock. So the main thread needs no lock to look up, and another thread holds a Lock for as long as it uses
/// the object that it found.
namespace InstanceIDMap {
Object* Find(InstanceID id);
struct Lock {
    Lock();
    ~Lock();
}; // may be nested
struct Unlock {
    Unlock();
    ~Unlock();
    int depth;
}; // releases all nested locks for its lifetime: for a destructor that waits for another thread

void DropLoadedInstanceIDs(std::span<InstanceID> ids); // sets the IDs of loaded objects to 0
void ReserveRunTimeInstanceIDs();                      // the next objects made at run time start below -10000
} // namespace InstanceIDMap

/// Every loaded object of the class and of those derived from it; sorted by instance ID when asked.
TempVector<Object*> FindObjectsOfClass(ClassID id, bool sorted = false);
TempVector<InstanceID> FindInstanceIDsOfClass(ClassID id, bool sorted = false); // for walks that may destroy objects
template <class T> TempVector<T*> FindObjectsOfClass(bool sorted = false) {
    TempVector<T*> found;
    for (Object* object : FindObjectsOfClass(T::kClassID, sorted)) found.push_back(static_cast<T*>(object));
    return found;
}
