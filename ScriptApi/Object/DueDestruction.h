#pragma once
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine {

/// True from Object::Destroy on, until the game object is gone, later in the frame.
bool IsDueToBeDestroyed(const GameObject& gameObject);

} // namespace UlmarEngine
