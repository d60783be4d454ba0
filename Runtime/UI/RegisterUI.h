#pragma once
/// Rect transforms, canvases, their renderers and groups, and their steps of the frame. After the cameras and sprites.
void RegisterUI();
