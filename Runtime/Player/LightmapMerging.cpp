#include "Runtime/Player/LightmapMerging.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Modules/ILightmaps.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Scripting/ScriptBehaviour.h"

constexpr ClassID kRendererClassID = 25, kLightmapSettingsClassID = 157;

static const char* NameOfMode(int mode) {
    static constexpr const char* kNames[] = {"Single Lightmaps", "Dual Lightmaps", "Directional Lightmaps", "RNM"};
    return mode >= 0 && mode < 4 ? kNames[mode] : "unknown";
}

static void ShiftIndices(const LoadedObjectQueue& level, int offset) {
    for (int bucket = 0; bucket < LoadedObjectQueue::kBucketCount; ++bucket)
        for (const auto& entry : level.GetBucket(bucket)) {
            if (entry.object->IsDestroyed()) continue;
            if (ClassRegistry::IsDerivedFrom(entry.classID, kRendererClassID))
                GetILightmaps()->ShiftLightmapIndex(*entry.object, offset);
            auto* script = DynamicCast<ScriptBehaviour>(entry.object);
            if (!script || !script->GetScriptClass() || script->GetScriptClass()->ShortName() != "Terrain") continue;
            const Script::Value argument = int32_t(offset);
            if (const Script::Method* shift = script->FindMethod("ShiftLightmapIndex"))
                script->CallMethod(*shift, &argument);
        }
}

static void Merge(Object& current, Object& loaded, const LoadedObjectQueue& level) {
    ILightmaps& lightmaps = *GetILightmaps();
    if (!lightmaps.GetCount(loaded)) return;
    const int mode = lightmaps.GetMode(current), loadedMode = lightmaps.GetMode(loaded);
    if (mode != loadedMode)
        ReportWarning("The loaded level has a different lightmaps mode than the current one. Current: %s. Loaded: %s. "
                      "Will use: %s.",
                      NameOfMode(mode), NameOfMode(loadedMode), NameOfMode(mode));
    ShiftIndices(level, lightmaps.GetCount(current));
    lightmaps.Append(current, loaded);
}

void MergeLightmaps(const LoadedObjectQueue& level) {
    for (const auto& entry : level.GetBucket(LoadedObjectQueue::kManagers)) {
        if (entry.classID != kLightmapSettingsClassID || entry.object->IsDestroyed()) continue;
        GameManager* current = GetManagerInSlot(ManagerSlot::LightmapSettings);
        if (current && GetILightmaps()) Merge(*current, *entry.object, level);
        DeleteSingleObject(entry.object);
    }
}
