#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Takes the items that are dropped on its game object or on any below it.
class UIDragDropContainer : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragDropContainer>& type);

    Ref<Transform> reparentTarget; ///< where they go; its own transform when null

protected:
    virtual void Start();
};

} // namespace UlmarEngine::Brix
