#pragma once
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include <string>

struct LoadProgress;

/// What loading calls in areas above it. An area puts its functions here when it registers; what nobody fills does
/// nothing more than it must. The table is emptied when the object model ends.
struct LoadingCallbacks {
    // The player: a level's objects have been read and wait in the queue.
    void (*integrateLoadedLevel)(int levelIndex, const std::string& levelPath,
                                 LoadedObjectQueue& queue) = // replaces the scene
        [](int, const std::string&, LoadedObjectQueue& queue) { AddToScene(queue); };
    void (*integrateAdditiveLevel)(const std::string& levelPath, LoadedObjectQueue& queue) =
        [](const std::string&, LoadedObjectQueue& queue) { AddToScene(queue); };
    void (*integrateMainData)(LoadedObjectQueue& queue) = AddToScene; // the first level

    /// Of the stored form that this game's engine class has; 0 for a class that the build doesn't list.
    uint32_t (*getRuntimeClassHash)(ClassID id) = [](ClassID) { return uint32_t(0); };

    // Textures
    void (*flushPendingUploads)() = [] {};                        // of those that were read in the background
    void (*updateProceduralTextures)(bool abandon) = [](bool) {}; // in every frame; abandon: the player ends

    // Procedural textures again, on the loading thread
    void (*beginLoading)() = [] {};
    void (*finishProceduralTextures)(LoadProgress& progress) = [](LoadProgress&) {}; // waits until all are made

    static void AddToScene(LoadedObjectQueue& queue);
};
extern LoadingCallbacks gLoadingCallbacks;
