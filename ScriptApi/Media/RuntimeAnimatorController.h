#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// The state machines of an Animator.
class RuntimeAnimatorController : public Object {
public:
    static void Describe(Description<RuntimeAnimatorController>& type) {
        type.Class<Object>("UlmarEngine.RuntimeAnimatorController");
    }
};

} // namespace UlmarEngine
