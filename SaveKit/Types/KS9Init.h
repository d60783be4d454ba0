#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::SaveKit {

/// Registers the kit's serialisers when it wakes, which replaces all earlier ones, and then removes its game object.
class KS9Init : public ScriptBehaviour {
public:
    static void Describe(Description<KS9Init>& type);
    static void Init();

private:
    void Awake() { Init(); }
    void Start();
};

} // namespace UlmarEngine::SaveKit
