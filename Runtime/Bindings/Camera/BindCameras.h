#pragma once

namespace Script {
class NativeBinder;
}

/// Cameras, renderers and lights for scripts, and the calls of OnRenderObject and OnRenderImage.
void BindCameras();

void BindCameraNatives(Script::NativeBinder& binder);
void BindRendererNatives(Script::NativeBinder& binder);
void AddRenderingMethodCallers();
void BindGUILayerNatives(Script::NativeBinder& binder);
