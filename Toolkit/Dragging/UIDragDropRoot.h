#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Marks the transform below which items travel while they are carried, so that they are drawn on top and not clipped.
class UIDragDropRoot : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragDropRoot>& type);

    static inline Ref<Transform> root; ///< of the one that was enabled last

private:
    void OnEnable();
    void OnDisable();
};

} // namespace UlmarEngine::Brix
