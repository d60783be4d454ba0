#include "Runtime/Player/LightmapMerging.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include <algorithm>

static const char* NameOfMode(int mode) {
    static constexpr const char* kNames[] = {"Single Lightmaps", "Dual Lightmaps", "Directional Lightmaps", "RNM"};
    return mode >= 0 && mode < 4 ? kNames[mode] : "unknown";
}

static void ShiftIndices(const LoadedObjectQueue& level, int offset) {
    for (int bucket = 0; bucket < LoadedObjectQueue::kBucketCount; ++bucket)
        for (const auto& entry : level.GetBucket(bucket)) {
            if (entry.object->IsDestroyed()) continue;
            if (auto* renderer = DynamicCast<Renderer>(entry.object)) renderer->ShiftLightmapIndex(offset);
            auto* script = DynamicCast<ScriptBehaviour>(entry.object);
            if (!script || !script->GetScriptClass() || script->GetScriptClass()->ShortName() != "Terrain") continue;
            const Script::Value argument = int32_t(offset);
            if (const Script::Method* shift = script->FindMethod("ShiftLightmapIndex"))
                script->CallMethod(*shift, &argument);
        }
}

static bool IsSameLightmap(const LightmapData& a, const LightmapData& b) {
    const InstanceID id = a.lightmap.GetInstanceID();
    return id && id == b.lightmap.GetInstanceID() &&
           a.indirectLightmap.GetInstanceID() == b.indirectLightmap.GetInstanceID();
}

static void Merge(LightmapSettings& current, const LightmapSettings& loaded, const LoadedObjectQueue& level) {
    if (loaded.GetLightmaps().empty()) return;
    const int mode = current.GetLightmapsMode(), loadedMode = loaded.GetLightmapsMode();
    if (mode != loadedMode)
        ReportWarning("The loaded level has a different lightmaps mode than the current one. Current: %s. Loaded: %s. "
                      "Will use: %s.",
                      NameOfMode(mode), NameOfMode(loadedMode), NameOfMode(mode));
    // In a streamed world, levels come and go any number of times. Their lightmaps are taken in once.
    const std::span<const LightmapData> present = current.GetLightmaps();
    const auto known = std::ranges::search(present, loaded.GetLightmaps(), IsSameLightmap);
    ShiftIndices(level, int(known.begin() - present.begin()));
    if (known.empty()) current.AppendLightmaps(loaded.GetLightmaps());
}

void MergeLightmaps(const LoadedObjectQueue& level) {
    for (const auto& entry : level.GetBucket(LoadedObjectQueue::kManagers)) {
        if (entry.classID != LightmapSettings::kClassID || entry.object->IsDestroyed()) continue;
        if (auto* current = static_cast<LightmapSettings*>(GetManagerInSlot(ManagerSlot::LightmapSettings)))
            Merge(*current, static_cast<LightmapSettings&>(*entry.object), level);
        DeleteSingleObject(entry.object);
    }
}
