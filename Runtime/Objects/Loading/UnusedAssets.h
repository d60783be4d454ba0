#pragma once

/// Takes assets out of memory that nothing refers to: no object of the scene, no manager, no script, no asset that is
/// itself in use. Whoever comes to need one later loads it again. Then the files that are open for nothing are closed.
void UnloadUnusedAssets();
