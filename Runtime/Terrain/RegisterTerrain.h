#pragma once

/// Registers terrain assets, their collider and the tree component, and creates the terrain manager. It needs textures,
/// shaders, meshes and cameras; without physics its colliders have no shapes.
void RegisterTerrain();
