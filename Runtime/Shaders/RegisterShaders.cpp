#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/ShaderGlobals.h"

static void Shutdown() {
    RegisterGraphicsResources(kShaderResources, nullptr);
    gPlayerLoopCallbacks.releaseQueuedShaders = PlayerLoopCallbacks::Nothing;
    Material::ForgetDefaultMaterials();
    Shader::ShutdownShaderSystem();
}

void RegisterShaders() {
    AddClassRegistrationCallbacks(Shader::kClassID, ClassRegistry::AddClass<Shader>, ShadeWork::InitializeGlobals,
                                  Shader::LoadDefaultShaders, Shutdown);
    ClassRegistry::AddClass<Material>();
    gPlayerLoopCallbacks.releaseQueuedShaders = Shader::ReleaseQueuedShaderObjects;
    RegisterGraphicsResources(kShaderResources, Shader::ReloadAllShaders);
}
