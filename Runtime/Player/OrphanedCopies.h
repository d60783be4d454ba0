#pragma once

/// Scripts and animations give a renderer its own copy of a material, and a mesh filter one of its mesh. Such a copy
/// outlives its owner, since others may have taken it over, and a level that spawns for hours would fill the memory
/// with them. So once there are many, this unloads those that nothing uses. Call it between frames.
void UnloadOrphanedCopies();
