#include "Runtime/ProceduralMaterials/RegisterProceduralTextures.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/ProceduralMaterials/ProceduralMaterial.h"
#include "Runtime/ProceduralMaterials/ProceduralTexture.h"
#include "Runtime/ProceduralMaterials/SubstanceSystem.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"

static void Install() {
    CreateSubstanceSystem();
    gPlayerLoopCallbacks.updateProceduralTextures = [] { GetSubstanceSystem()->Update(false); };
    gLoadingCallbacks.updateProceduralTextures = [](bool abandon) {
        if (!GetSubstanceSystem()->IsCurrentLoadFinished()) GetSubstanceSystem()->Update(abandon);
    };
    gLoadingCallbacks.beginLoading = [] { GetSubstanceSystem()->BeginLoad(); };
    gLoadingCallbacks.finishProceduralTextures = [](LoadProgress& progress) {
        GetSubstanceSystem()->WaitAndProcess(&progress);
    };
    Texture::reloadListeners.reloadProceduralMaterials = ProceduralMaterial::ReloadAll;
}

static void Uninstall() {
    Texture::reloadListeners.reloadProceduralMaterials = nullptr;
    const LoadingCallbacks nothing;
    gLoadingCallbacks.updateProceduralTextures = nothing.updateProceduralTextures;
    gLoadingCallbacks.beginLoading = nothing.beginLoading;
    gLoadingCallbacks.finishProceduralTextures = nothing.finishProceduralTextures;
    gPlayerLoopCallbacks.updateProceduralTextures = PlayerLoopCallbacks::Nothing;
    DestroySubstanceSystem();
}

void RegisterProceduralTextures() {
    AddClassRegistrationCallbacks(ProceduralMaterial::kClassID, ClassRegistry::AddClass<ProceduralMaterial>, nullptr,
                                  nullptr, Uninstall);
    ClassRegistry::AddClass<SubstanceArchive>();
    ClassRegistry::AddClass<ProceduralTexture>();
    Install();
}
