#pragma once

/// Cameras, renderers and their scene, lights, the render loops, and their part of the frame. It needs the settings,
/// textures, shaders and meshes.
void RegisterCameras();
