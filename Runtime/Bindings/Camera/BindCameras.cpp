#include "Runtime/Bindings/Camera/BindCameras.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Light.h"
#include "ScriptApi/Graphics/Renderer.h"

void BindCameras() {
    Script::RegisterTypes<UlmarEngine::Camera, UlmarEngine::Renderer, UlmarEngine::Light>();
    BindNatives(BindCameraNatives);
    BindNatives(BindRendererNatives);
    BindNatives(BindLightNatives);
    BindNatives(BindGUILayerNatives);
    AddRenderingMethodCallers();
}
