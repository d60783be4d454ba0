#pragma once
#include "Runtime/Objects/ClassRegistry.h"
#include <string>

class GameManager;
class LoadedObjectQueue;

/// Where the managers are found. A manager's class has the name of its slot.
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
    SceneSettings, // from here on: the level's
    RenderSettings,
    HaloManager,
    LightmapSettings,
    NavMeshSettings,
    Count
};

GameManager* GetManagerInSlot(ManagerSlot slot); // null while there is none
/// Each manager's header has a function that says it shorter: GetTimeManager().
template <class T> T* GetManagerInSlot(ManagerSlot slot) { return static_cast<T*>(GetManagerInSlot(slot)); }
/// The manager takes its place; one that was there before is destroyed.
void SetManagerInSlot(ManagerSlot slot, GameManager* manager);

/// The global managers in the file; managers that it lacks are made with their defaults. An error text, or "". The
/// early ones are needed before there are graphics, and must be there.
std::string PreloadEarlyGlobalManagers(const char* path);
std::string PlayerLoadGlobalManagers(const char* path);

/// Wakes the managers of a level that was read and gives them their slots; those that it lacks are made.
void SetUpLevelManagers(LoadedObjectQueue& queue);
void DestroyLevelManagers();
std::vector<InstanceID> CollectLevelManagerIDs();
