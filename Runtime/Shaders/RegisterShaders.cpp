#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/ShaderGlobals.h"

static FilledSlots s_Slots;

static void Shutdown() {
    RegisterGraphicsResources(kShaderResources, nullptr);
    s_Slots.Clear();
    Material::ForgetDefaultMaterials();
    Shader::ShutdownShaderSystem();
}

void RegisterShaders() {
    AddClassRegistrationCallbacks(Shader::kClassID, ClassRegistry::AddClass<Shader>, ShadeWork::InitializeGlobals,
                                  Shader::LoadDefaultShaders, Shutdown);
    ClassRegistry::AddClass<Material>();
    s_Slots.Fill(gPlayerLoopCallbacks.releaseQueuedShaders, Shader::ReleaseQueuedShaderObjects);
    RegisterGraphicsResources(kShaderResources, Shader::ReloadAllShaders);
}
