#include "Runtime/Camera/Lighting/RegisterLighting.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Lighting/SceneLightList.h"
#include "Runtime/Camera/Loops/Scratch.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Modules/ILightmaps.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Transfer/FormerFieldNames.h"

namespace {
class LightmapsModule final : public ILightmaps {
    static LightmapSettings& Get(Object& settings) { return static_cast<LightmapSettings&>(settings); }
    int GetMode(Object& settings) override { return Get(settings).GetLightmapsMode(); }
    int GetCount(Object& settings) override { return int(Get(settings).GetLightmaps().size()); }
    void Append(Object& settings, Object& loaded) override {
        Get(settings).AppendLightmaps(Get(loaded).GetLightmaps());
    }
    // One whose lightmap is beyond the limit is drawn without; AppendLightmaps reports that.
    void ShiftLightmapIndex(Object& object, int offset) override {
        auto& renderer = static_cast<Renderer&>(object);
        if (!renderer.IsLightmapped()) return;
        const int index = renderer.GetLightmapIndex() + offset;
        renderer.SetLightmapIndex(index < LightmapSettings::kMaxLightmaps ? index : -1);
    }
} s_Module;

void Uninstall() {
    GetGlobalHookList(GlobalHook::LevelWasLoaded).Unregister(RenderSettings::RefreshLightHalosAndFlares);
    SetILightmaps(nullptr);
    ReleaseScratchMemory();
    DestroySceneLightList();
}
} // namespace

void RegisterLighting() {
    ClassRegistry::AddClass<Light>();
    ClassRegistry::AddClass<LightProbes>();
    ClassRegistry::AddClass<LightmapSettings>();
    AddClassRegistrationCallbacks(RenderSettings::kClassID, ClassRegistry::AddClass<RenderSettings>,
                                  CreateSceneLightList, nullptr, Uninstall);
    AddClassMessageHandler<Light, &Light::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<Light, &Light::LayersChanged>(kOnLayersChanged);
    RegisterFormerFieldName("RenderSettings", "m_Ambient", "m_AmbientLight");
    SetILightmaps(&s_Module);
    GetGlobalHookList(GlobalHook::LevelWasLoaded).Register(RenderSettings::RefreshLightHalosAndFlares);
}
