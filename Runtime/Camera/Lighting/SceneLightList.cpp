#include "Runtime/Camera/Lighting/SceneLightList.h"
#include <memory>

static std::unique_ptr<SceneLightList> s_SceneLightList;

Vector<Light*> SceneLightList::GetLights(LightType type, int layer) {
    const uint32_t layerBit = 1u << (layer & 31);
    Vector<Light*> lights;
    ForEach([&](Light& light) {
        if (light.GetType() == type && light.GetCullingMask() & layerBit) lights.push_back(&light);
    });
    return lights;
}

SceneLightList& GetSceneLightList() { return *s_SceneLightList; }
void CreateSceneLightList() { s_SceneLightList = std::make_unique<SceneLightList>(); }
void DestroySceneLightList() { s_SceneLightList.reset(); }
