#pragma once

/// Gives scripts mesh filters and the renderers of meshes, skinned ones included.
void BindMeshRenderers();
