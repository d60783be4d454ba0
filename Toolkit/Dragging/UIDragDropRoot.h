#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Marks the transform that is the parent of items while they are dragged, so that they are drawn on top and not
/// clipped.
class UIDragDropRoot : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragDropRoot>& type);

    static inline Ref<Transform> root; ///< the transform of the root that was enabled last

private:
    void OnEnable();
    void OnDisable();
};

} // namespace UlmarEngine::Brix
