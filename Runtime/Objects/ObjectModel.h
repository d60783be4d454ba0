#pragma once
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/ClassRegistry.h"

/// The object model from start to end. Tests make one, with the areas that they need:
///     ObjectModel model({RegisterObjects, RegisterCameras});
/// An area's function registers its classes and message handlers. Nothing registers itself before main.
/// The player makes one too, and then calls the steps below where their turn comes.
class ObjectModel {
public:
    using Area = void (*)();
    enum Start { kWithInitCallbacks, kWithoutInitCallbacks };
    explicit ObjectModel(const std::vector<Area>& areas, Start start = kWithInitCallbacks);
    ~ObjectModel(); // destroys all objects, runs the shutdown callbacks, forgets the classes: the next starts afresh
};

namespace ClassRegistry {
void RunInitCallbacks();
void RunGraphicsInitCallbacks();
} // namespace ClassRegistry

/// Destroys every object: the scene first, then objects kept across levels, assets, managers. betweenScenesAndAssets
/// may drop caches that refer to assets.
void DestroyAllObjects(void (*betweenScenesAndAssets)() = nullptr);
