#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// The states of an Animator and the ways between them.
class RuntimeAnimatorController : public Object {
public:
    static void Describe(Description<RuntimeAnimatorController>& type) {
        type.Class<Object>("UlmarEngine.RuntimeAnimatorController");
    }
};

} // namespace UlmarEngine
