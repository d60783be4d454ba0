#include "ScriptApi/Graphics/RegisterGraphicsTypes.h"
#include "ScriptApi/Graphics/Canvas.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/Graphics/CanvasRenderer.h"
#include "ScriptApi/Graphics/Display.h"
#include "ScriptApi/Graphics/GUILayer.h"
#include "ScriptApi/Graphics/Gradient.h"
#include "ScriptApi/Graphics/Resolution.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Graphics/WebCamDevice.h"

void UlmarEngine::RegisterGraphicsTypes() {
    RegisterTypes<GUILayer, GUIElement, Display, Resolution, WebCamDevice>();
    RegisterTypes<Texture, Texture2D, RenderTexture>();
    RegisterTypes<Canvas, CanvasGroup, CanvasRenderer, UIVertex>();
    RegisterTypes<Gradient>();
}
