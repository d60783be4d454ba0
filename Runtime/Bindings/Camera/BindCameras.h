#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts cameras, renderers and lights, and calls their OnRenderObject and OnRenderImage.
void BindCameras();

void BindCameraNatives(Script::NativeBinder& binder);
void BindRendererNatives(Script::NativeBinder& binder);
void BindLightNatives(Script::NativeBinder& binder);
void BindGUILayerNatives(Script::NativeBinder& binder);
void AddRenderingMethodCallers();
