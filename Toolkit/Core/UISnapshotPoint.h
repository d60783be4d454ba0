#pragma once
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Tells editing tools from where to take a prefab's thumbnail. The game makes no use of it.
class UISnapshotPoint : public ScriptBehaviour {
public:
    static void Describe(Description<UISnapshotPoint>& type);

    bool isOrthographic = true;
    float nearClip = -100, farClip = 100;
    int fieldOfView = 35;
    float orthoSize = 30;
    Ref<Texture2D> thumbnail;

private:
    void Start();
};

} // namespace UlmarEngine::Brix
