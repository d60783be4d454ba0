#pragma once
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include <string>

struct LoadProgress;

/// Functions of higher areas that loading calls. An area puts its functions here when it registers; the defaults
/// suffice without it. The table is reset when the object model ends.
struct LoadingCallbacks {
    // Set by the player, and called once a level's objects have been read into the queue.
    void (*integrateLoadedLevel)(int levelIndex, const std::string& levelPath,
                                 LoadedObjectQueue& queue) = // replaces the scene
        [](int, const std::string&, LoadedObjectQueue& queue) { AddToScene(queue); };
    void (*integrateAdditiveLevel)(const std::string& levelPath, LoadedObjectQueue& queue) =
        [](const std::string&, LoadedObjectQueue& queue) { AddToScene(queue); };
    void (*integrateMainData)(LoadedObjectQueue& queue) = AddToScene; // the first level

    /// Layout hash of an engine class in this player; 0 for a class that the build doesn't list.
    uint32_t (*getRuntimeClassHash)(ClassID id) = [](ClassID) { return uint32_t(0); };

    // Textures
    void (*flushPendingUploads)() = [] {};                        // uploads textures that were read in the background
    void (*updateProceduralTextures)(bool abandon) = [](bool) {}; // every frame; abandon: the player ends

    // For procedural textures; called on the loading thread
    void (*beginLoading)() = [] {};
    void (*finishProceduralTextures)(LoadProgress& progress) = [](LoadProgress&) {}; // waits until all are generated

    static void AddToScene(LoadedObjectQueue& queue);
};
extern LoadingCallbacks gLoadingCallbacks;
