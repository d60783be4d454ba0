#include "Runtime/ProceduralMaterials/RegisterProceduralTextures.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/ProceduralMaterials/ProceduralMaterial.h"
#include "Runtime/ProceduralMaterials/ProceduralTexture.h"
#include "Runtime/ProceduralMaterials/SubstanceSystem.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"

static FilledSlots s_Slots;

static void Install() {
    CreateSubstanceSystem();
    s_Slots.Fill(gPlayerLoopCallbacks.updateProceduralTextures, [] { GetSubstanceSystem()->Update(false); });
    s_Slots.Fill(gLoadingCallbacks.updateProceduralTextures, [](bool abandon) {
        if (!GetSubstanceSystem()->IsCurrentLoadFinished()) GetSubstanceSystem()->Update(abandon);
    });
    s_Slots.Fill(gLoadingCallbacks.beginLoading, [] { GetSubstanceSystem()->BeginLoad(); });
    s_Slots.Fill(gLoadingCallbacks.finishProceduralTextures,
                 [](LoadProgress& progress) { GetSubstanceSystem()->WaitAndProcess(&progress); });
    s_Slots.Fill(Texture::reloadListeners.reloadProceduralMaterials, ProceduralMaterial::ReloadAll);
}

static void Uninstall() {
    s_Slots.Clear();
    DestroySubstanceSystem();
}

void RegisterProceduralTextures() {
    AddClassRegistrationCallbacks(ProceduralMaterial::kClassID, ClassRegistry::AddClass<ProceduralMaterial>, nullptr,
                                  nullptr, Uninstall);
    ClassRegistry::AddClass<SubstanceArchive>();
    ClassRegistry::AddClass<ProceduralTexture>();
    Install();
}
