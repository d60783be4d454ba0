#pragma once
/// Registers rect transforms, canvases, canvas renderers and groups, and their steps of a frame. Call it after cameras
/// and sprites are registered.
void RegisterUI();
