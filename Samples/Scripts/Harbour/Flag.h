#pragma once
#include "ScriptApi/Graphics/SkinnedMeshRenderer.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

/// Sends waves along the bones of a skinned flag. Its blend shape lets it droop between gusts.
class Flag : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Flag>& type);

    UlmarEngine::Ref<UlmarEngine::SkinnedMeshRenderer> cloth;
    float waveDegrees = 32;

private:
    void Start();
    void Update();

    UlmarEngine::List<UlmarEngine::Ref<UlmarEngine::Transform>> m_Bones;
};
