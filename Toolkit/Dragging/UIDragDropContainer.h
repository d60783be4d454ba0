#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Accepts the items that are dropped on its game object or on any below it.
class UIDragDropContainer : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragDropContainer>& type);

    Ref<Transform> reparentTarget; ///< the new parent of dropped items; by default this transform

protected:
    virtual void Start();
};

} // namespace UlmarEngine::Brix
