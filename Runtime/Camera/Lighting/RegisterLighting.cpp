#include "Runtime/Camera/Lighting/RegisterLighting.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Lighting/SceneLightList.h"
#include "Runtime/Camera/Loops/Scratch.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Transfer/FormerFieldNames.h"

static void Uninstall() {
    GetGlobalHookList(GlobalHook::LevelWasLoaded).Unregister(RenderSettings::RefreshLightHalosAndFlares);
    ReleaseScratchMemory();
    DestroySceneLightList();
}

void RegisterLighting() {
    ClassRegistry::AddClass<Light>();
    ClassRegistry::AddClass<LightProbes>();
    ClassRegistry::AddClass<LightmapSettings>();
    AddClassRegistrationCallbacks(RenderSettings::kClassID, ClassRegistry::AddClass<RenderSettings>,
                                  CreateSceneLightList, nullptr, Uninstall);
    AddClassMessageHandler<Light, &Light::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<Light, &Light::LayersChanged>(kOnLayersChanged);
    RegisterFormerFieldName("RenderSettings", "m_Ambient", "m_AmbientLight");
    GetGlobalHookList(GlobalHook::LevelWasLoaded).Register(RenderSettings::RefreshLightHalosAndFlares);
}
