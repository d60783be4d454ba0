#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine::UI {

/// Destroys what the user interface made for itself, in the way that suits a player or an editor. Null is ignored.
struct Misc {
    static void Destroy(const Ref<Object>& object);          ///< a game object leaves its parent at once
    static void DestroyImmediate(const Ref<Object>& object); ///< a player still defers it
};

} // namespace UlmarEngine::UI
