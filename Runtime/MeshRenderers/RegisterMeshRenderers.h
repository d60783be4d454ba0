#pragma once

/// After the meshes and the cameras.
void RegisterMeshRenderers();
