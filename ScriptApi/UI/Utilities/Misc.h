#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine::UI {

/// Destroys objects that UI components created for themselves, in a player or an editor. Null is ignored.
struct Misc {
    static void Destroy(const Ref<Object>& object);          ///< also detaches a game object from its parent at once
    static void DestroyImmediate(const Ref<Object>& object); ///< immediate only in an editor; a player defers it
};

} // namespace UlmarEngine::UI
