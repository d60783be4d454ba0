#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"

constinit LoadingCallbacks gLoadingCallbacks;

void LoadingCallbacks::AddToScene(LoadedObjectQueue& queue) {
    queue.RegisterAll();
    PersistentManager::AwakeQueuedObjects(queue);
}
