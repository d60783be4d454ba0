#pragma once

/// Gives scripts meshes and bone weights.
void BindMeshes();
