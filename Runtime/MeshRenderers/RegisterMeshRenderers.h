#pragma once

/// Call it after RegisterMeshes and RegisterCameras.
void RegisterMeshRenderers();
