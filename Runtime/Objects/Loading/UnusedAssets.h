#pragma once
#include <span>

class Object;

/// Unloads the assets that no object of the scene, manager, script or used asset refers to. A reference loads them
/// again on its next use. Then closes the files that are no longer needed.
void UnloadUnusedAssets();

/// Unloads those of the assets that nothing refers to, in the same sense.
void UnloadIfUnused(std::span<Object* const> assets);
