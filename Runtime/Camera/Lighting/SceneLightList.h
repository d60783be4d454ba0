#pragma once
#include "Runtime/Camera/Lighting/Light.h"

/// All lights that are enabled and active, in the order in which they became so. It outlives levels.
class SceneLightList : public Labeled<MemLabel::Manager> {
public:
    void Add(Light& light) { m_Lights.Add(light.m_SceneListNode); } // appends the light, or moves it to the end
    void Remove(Light& light) { light.m_SceneListNode.Leave(); }
    template <class F> void ForEach(F function) { m_Lights.ForEach(function); }
    Vector<Light*> GetLights(LightType type, int layer); // those that light the layer

private:
    MemberList<Light> m_Lights;
};

SceneLightList& GetSceneLightList(); // exists while the engine runs
void CreateSceneLightList();
void DestroySceneLightList();
