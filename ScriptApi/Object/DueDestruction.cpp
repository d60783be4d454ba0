/*
 * Asks the engine whether a game object is marked for destruction but still there.
 */
#include "ScriptApi/Object/DueDestruction.h"

namespace UlmarEngine {

static Native<bool(const GameObject*)> isDueToBeDestroyed{"UlmarEngine.GameObject::IsDueToBeDestroyed"};

bool IsDueToBeDestroyed(const GameObject& gameObject) { return isDueToBeDestroyed(&gameObject); }

} // namespace UlmarEngine
