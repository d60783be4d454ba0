/*
 * Registers a selection of the graphics classes in three groups, one template call for each; a
 * class that is missing from these lists isn't registered here.
 */
#include "ScriptApi/Graphics/RegisterGraphicsTypes.h"
#include "ScriptApi/Graphics/Display.h"
#include "ScriptApi/Graphics/GUILayer.h"
#include "ScriptApi/Graphics/Gradient.h"
#include "ScriptApi/Graphics/RenderTexture.h"
#include "ScriptApi/Graphics/Resolution.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Graphics/WebCamDevice.h"

void UlmarEngine::RegisterGraphicsTypes() {
    RegisterTypes<GUILayer, GUIElement, Display, Resolution, WebCamDevice>();
    RegisterTypes<Texture, Texture2D, RenderTexture>();
    RegisterTypes<Gradient>();
}
