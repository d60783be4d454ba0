#include "Runtime/Bindings/Camera/BindCameras.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Light.h"
#include "ScriptApi/Graphics/Renderer.h"

namespace Api = UlmarEngine;

void BindCameras() {
    Script::RegisterTypes<Api::Camera, Api::Renderer, Api::Light>();
    BindNatives(BindCameraNatives);
    BindNatives(BindRendererNatives);
    BindNatives(BindLightNatives);
    BindNatives(BindGUILayerNatives);
    AddRenderingMethodCallers();
}
