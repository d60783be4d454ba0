#pragma once

/// Unloads the assets that no object of the scene, manager, script or used asset refers to. A reference loads them
/// again on its next use. Then closes the files that are no longer needed.
void UnloadUnusedAssets();
