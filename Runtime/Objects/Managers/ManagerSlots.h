#pragma once
#include "Runtime/Objects/ClassRegistry.h"
#include <string>

class GameManager;
class LoadedObjectQueue;

/// Each manager has a slot, which is named after its class.
enum class ManagerSlot : int {
    PlayerSettings,
    InputManager,
    TagManager,
    AudioManager,
    ScriptMapper,
    ScriptingManager,
    GraphicsSettings,
    TimeManager,
    DelayedCallManager,
    PhysicsManager,
    BuildSettings,
    QualitySettings,
    ResourceManager,
    NetworkManager,
    MasterServerInterface,
    NavMeshLayers,
    Physics2DSettings,
    SceneSettings, // first manager of a level; those above are global
    RenderSettings,
    HaloManager,
    LightmapSettings,
    NavMeshSettings,
    Count
};

GameManager* GetManagerInSlot(ManagerSlot slot); // null if the slot is empty
/// The managers' headers have shorter functions for this, such as GetTimeManager().
template <class T> T* GetManagerInSlot(ManagerSlot slot) { return static_cast<T*>(GetManagerInSlot(slot)); }
/// Destroys the manager that was in the slot before.
void SetManagerInSlot(ManagerSlot slot, GameManager* manager);

/// These load the global managers of a file, and return an error text or "". The early ones are needed before graphics
/// start, and must be in the file; others that it lacks are created with default settings.
std::string PreloadEarlyGlobalManagers(const char* path);
std::string PlayerLoadGlobalManagers(const char* path);

/// Wakes the managers of a loaded level and puts them into their slots; missing ones are created.
void SetUpLevelManagers(LoadedObjectQueue& queue);
void DestroyLevelManagers();
std::vector<InstanceID> CollectLevelManagerIDs();
