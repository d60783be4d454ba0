#pragma once

/// Terrain assets, their collider, the tree component, and the manager that cameras ask. It needs textures, shaders,
/// meshes and cameras; without physics its colliders have no shapes.
void RegisterTerrain();
